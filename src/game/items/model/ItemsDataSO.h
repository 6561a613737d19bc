#pragma once
#include <array>
#include <memory>

#include "framework/saving/SaveObject.h"
#include "game/items/kinds/OutfitStateData.h"
#include "game/items/kinds/WeaponStateData.h"

namespace Kelmar::Items::_Common {

// The save object "itemsData": the states of all weapons, outfits and colours, the active item of each kind, the levels of incremental
// prices and of the weapons dealer's offer slots, and whether the best prize of the lucky draw was ever won on the first roll. The state of
// an item is created when it is first read.
class ItemsDataSO : public Orvik::Saving::Dirty::AJsonSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<ItemsDataSO>& type);

    void WriteDefaults() override;
    void OnLoaded() override;

    std::array<IItemStates*, 3> GetItemStates() const { return {_outfits.get(), _weapons.get(), _colors.get()}; }
    template <class T> ItemStates<T>* GetItemStates() const {  // null if no kind of item has states of type T
        for (IItemStates* states : GetItemStates())
            if (auto* typed = dynamic_cast<ItemStates<T>*>(states)) return typed;
        return nullptr;
    }
    template <class T> T& GetItemStateData(const std::string& itemId) const { return GetItemStates<T>()->GetItemStateData(itemId); }

    // Returns false if SetActiveItem was never called for the type. `itemId` is empty if there is no active item.
    bool TryGetActiveItem(const Engine::Type& definitionType, std::string& itemId) const;
    void SetActiveItem(const Engine::Type& definitionType, std::optional<std::string> itemId);

    int GetIncrementalPriceLevel(const std::string& uniqueId) const;
    void LevelUpIncrementalPrice(const std::string& uniqueId);
    int GetVendorOfferSlotLevel(const std::string& uniqueId) const;
    void SetVendorOfferSlotLevel(const std::string& uniqueId, int level);
    bool LuckyDrawHasWonOnFirstRoll() const { return _luckyDrawHasWonOnFirstRoll; }
    void SetLuckyDrawHasWonOnFirstRoll(bool hasWon);

private:
    Engine::OrderedMap<std::string, std::optional<std::string>> _activeItems;  // asset names, by definition class
    std::unique_ptr<ItemStates<Outfits::OutfitStateData>> _outfits;
    std::unique_ptr<ItemStates<Weapons::WeaponStateData>> _weapons;
    std::unique_ptr<ItemStates<Colors::ColorStateData>> _colors;
    Engine::OrderedMap<std::string, int> _incrementalPriceLevels, _weaponsVendorOfferSlotLevels;
    bool _luckyDrawHasWonOnFirstRoll = false;
};

}  // namespace Kelmar::Items::_Common
