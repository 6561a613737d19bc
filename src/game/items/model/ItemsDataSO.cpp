#include "game/items/model/ItemsDataSO.h"

using namespace Engine;

namespace Kelmar::Items::_Common {
namespace {

constexpr auto OnEndOfFrame = Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame;
constexpr auto OnPause = Orvik::Saving::Dirty::DirtyFlag::OnPause;

template <class T> void CreateIfNull(std::unique_ptr<T>& states) {
    if (!states) states = std::make_unique<T>();
}
void ClampLevels(OrderedMap<std::string, int>& levels) {
    for (auto& [id, level] : levels) Orvik::Saving::ClampCounts(level);
}
int LevelOf(const OrderedMap<std::string, int>& levels, const std::string& id) {
    const int* level = levels.Find(id);
    return level ? *level : 0;
}

}  // namespace

void ItemsDataSO::Describe(TypeBuilder<ItemsDataSO>& type) {
    type.Base<AJsonSaveObjectDirty>()
        .Json<&ItemsDataSO::_activeItems>("act")
        .Json<&ItemsDataSO::_outfits>("outfits")
        .Json<&ItemsDataSO::_weapons>("weapons")
        .Json<&ItemsDataSO::_colors>("colors")
        .Json<&ItemsDataSO::_incrementalPriceLevels>("prc")
        .Json<&ItemsDataSO::_weaponsVendorOfferSlotLevels>("wvs")
        .Json<&ItemsDataSO::_luckyDrawHasWonOnFirstRoll>("lck");
}

void ItemsDataSO::WriteDefaults() {
    _activeItems.Clear();
    _outfits = std::make_unique<ItemStates<Outfits::OutfitStateData>>();
    _weapons = std::make_unique<ItemStates<Weapons::WeaponStateData>>();
    _colors = std::make_unique<ItemStates<Colors::ColorStateData>>();
    _incrementalPriceLevels.Clear();
    _weaponsVendorOfferSlotLevels.Clear();
    _luckyDrawHasWonOnFirstRoll = false;
}

void ItemsDataSO::OnLoaded() {
    AJsonSaveObjectDirty::OnLoaded();

    // Create the objects that the save does not contain.
    CreateIfNull(_outfits);
    CreateIfNull(_weapons);
    CreateIfNull(_colors);

    // A damaged save may contain negative or huge numbers.
    ClampLevels(_incrementalPriceLevels);
    ClampLevels(_weaponsVendorOfferSlotLevels);

    // Save the data again when the state of an item changes.
    for (IItemStates* states : GetItemStates()) {
        states->SignalRequestSave().AddListener({this, &ItemsDataSO::SetDirty});
        states->InitializeSaveCallbacks();
    }
}

bool ItemsDataSO::TryGetActiveItem(const Type& definitionType, std::string& definitionName) const {
    const std::optional<std::string>* savedName = _activeItems.Find(std::string(definitionType.ShortName()));
    definitionName = savedName ? savedName->value_or("") : "";
    return savedName != nullptr;
}
void ItemsDataSO::SetActiveItem(const Type& definitionType, std::optional<std::string> definitionName) {
    _activeItems[std::string(definitionType.ShortName())] = std::move(definitionName);
    SetDirty(OnEndOfFrame);
}

int ItemsDataSO::GetIncrementalPriceLevel(const std::string& uniqueId) const { return LevelOf(_incrementalPriceLevels, uniqueId); }
void ItemsDataSO::LevelUpIncrementalPrice(const std::string& uniqueId) {
    ++_incrementalPriceLevels[uniqueId];
    SetDirty(OnEndOfFrame);
}
int ItemsDataSO::GetVendorOfferSlotLevel(const std::string& uniqueId) const { return LevelOf(_weaponsVendorOfferSlotLevels, uniqueId); }
void ItemsDataSO::SetVendorOfferSlotLevel(const std::string& uniqueId, int level) {
    _weaponsVendorOfferSlotLevels[uniqueId] = level;
    SetDirty(OnEndOfFrame);
}
void ItemsDataSO::SetLuckyDrawHasWonOnFirstRoll(bool hasWon) {
    _luckyDrawHasWonOnFirstRoll = hasWon;
    SetDirty(OnPause);
}

}  // namespace Kelmar::Items::_Common
