#pragma once
#include <array>
#include <memory>

#include "framework/saving/SaveObject.h"
#include "game/items/kinds/OutfitStateData.h"
#include "game/items/kinds/WeaponStateData.h"

namespace Kelmar::Items::_Common {

// The saved data of weapons, outfits and colours, of incremental prices, and of the vendors.
class ItemsDataSO : public Orvik::Saving::Dirty::AJsonSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<ItemsDataSO>& type);

    void WriteDefaults() override;
    void OnLoaded() override;

    std::array<IItemStates*, 3> GetItemStates() const { return {_outfits.get(), _weapons.get(), _colors.get()}; }
    template <class T> ItemStates<T>* GetItemStates() const {  // null if T is not the state of an outfit, a weapon or a colour
        for (IItemStates* states : GetItemStates())
            if (auto* typedStates = dynamic_cast<ItemStates<T>*>(states)) return typedStates;
        return nullptr;
    }
    // Creates the state if the item has none yet.
    template <class T> T& GetItemStateData(const std::string& definitionName) const {
        return GetItemStates<T>()->GetItemStateData(definitionName);
    }

    // The asset name of the active weapon, outfit or colour. The name is empty if no item is active.
    bool TryGetActiveItem(const Engine::Type& definitionType, std::string& definitionName) const;
    void SetActiveItem(const Engine::Type& definitionType, std::optional<std::string> definitionName);

    int GetIncrementalPriceLevel(const std::string& uniqueId) const;
    void LevelUpIncrementalPrice(const std::string& uniqueId);
    int GetVendorOfferSlotLevel(const std::string& uniqueId) const;
    void SetVendorOfferSlotLevel(const std::string& uniqueId, int level);
    bool LuckyDrawHasWonOnFirstRoll() const { return _luckyDrawHasWonOnFirstRoll; }
    void SetLuckyDrawHasWonOnFirstRoll(bool hasWon);

private:
    // For each kind of item, maps the class of the definitions to the name of the active definition.
    Engine::OrderedMap<std::string, std::optional<std::string>> _activeItems;
    std::unique_ptr<ItemStates<Outfits::OutfitStateData>> _outfits;
    std::unique_ptr<ItemStates<Weapons::WeaponStateData>> _weapons;
    std::unique_ptr<ItemStates<Colors::ColorStateData>> _colors;
    Engine::OrderedMap<std::string, int> _incrementalPriceLevels, _weaponsVendorOfferSlotLevels;
    bool _luckyDrawHasWonOnFirstRoll = false;
};

}  // namespace Kelmar::Items::_Common
