#pragma once
#include <array>
#include <memory>

#include "framework/saving/SaveObject.h"
#include "game/items/kinds/OutfitStateData.h"
#include "game/items/kinds/WeaponStateData.h"

namespace Kelmar::Items::_Common {

// The save object "itemsData": the state of every weapon, outfit and colour, which of them are in use, and what prices, the
// dealer and the lucky draw remember. A state that nobody asked for yet is made when it is first read.
class ItemsDataSO : public Orvik::Saving::Dirty::AJsonSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<ItemsDataSO>& type);

    void WriteDefaults() override;
    void OnLoaded() override;

    std::array<IItemStates*, 3> GetItemStates() const { return {_outfits.get(), _weapons.get(), _colors.get()}; }
    template <class T> ItemStates<T>* GetItemStates() const {  // none: there is no such kind
        for (IItemStates* states : GetItemStates())
            if (auto* typed = dynamic_cast<ItemStates<T>*>(states)) return typed;
        return nullptr;
    }
    template <class T> T& GetItemStateData(const std::string& itemId) const { return GetItemStates<T>()->GetItemStateData(itemId); }

    bool TryGetActiveItem(const Engine::Type& definitionType, std::string& itemId) const;  // an item that was set to none is ""
    void SetActiveItem(const Engine::Type& definitionType, std::optional<std::string> itemId);

    int GetIncrementalPriceLevel(const std::string& uniqueId) const;
    void LevelUpIncrementalPrice(const std::string& uniqueId);
    int GetVendorOfferSlotLevel(const std::string& uniqueId) const;
    void SetVendorOfferSlotLevel(const std::string& uniqueId, int level);
    bool LuckyDrawHasWonOnFirstRoll() const { return _luckyDrawHasWonOnFirstRoll; }
    void SetLuckyDrawHasWonOnFirstRoll(bool hasWon);

private:
    Engine::OrderedMap<std::string, std::optional<std::string>> _activeItems;  // by the definitions' class names
    std::unique_ptr<ItemStates<Outfits::OutfitStateData>> _outfits;
    std::unique_ptr<ItemStates<Weapons::WeaponStateData>> _weapons;
    std::unique_ptr<ItemStates<Colors::ColorStateData>> _colors;
    Engine::OrderedMap<std::string, int> _incrementalPriceLevels, _weaponsVendorOfferSlotLevels;
    bool _luckyDrawHasWonOnFirstRoll = false;
};

}  // namespace Kelmar::Items::_Common
