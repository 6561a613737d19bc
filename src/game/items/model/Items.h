#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Resettable.h"
#include "framework/saving/game/SaveData.h"
#include "game/items/model/ItemDefinitions.h"
#include "game/items/model/ItemsDataSO.h"

namespace Kelmar::Items::_Common {

// Gives access to the definition and the saved state of an item.
class IItem {
public:
    virtual ~IItem() = default;
    virtual AItemDefinition& GetDefinition() const = 0;
    virtual IItemStateData& StateData() const = 0;
    bool IsOwned() const { return StateData().IsOwned(); }
};
template <class TDef, class TData> class Item : public Engine::RefTarget, public virtual IItem {
public:
    using DefinitionType = TDef;
    using StateType = TData;

    Item(TDef& definition, TData& stateData) : _definition(definition), _stateData(stateData) {}
    TDef& Definition() const { return _definition; }
    AItemDefinition& GetDefinition() const override { return _definition; }
    TData& StateData() const override { return _stateData; }

private:
    TDef& _definition;
    TData& _stateData;
};

// Contains all items of one kind, such as all weapons. The cache is empty until the saves have been loaded.
//
//     if (WeaponItem* pistol = ItemsCache<WeaponItem>::Find(definition)) pistol->SetActiveSkin(golden);
template <class TItem> class ItemsCache {
public:
    using Definition = typename TItem::DefinitionType;

    // Throws a DuplicateKeyError if two definitions have the same save id.
    static void Initialize(const std::vector<Engine::Ref<Definition>>& definitions) {
        for (const Engine::Ref<Definition>& definition : definitions) {
            std::unique_ptr<TItem>& item = (*ItemsById())[definition->SaveID()];
            if (item) throw Engine::DuplicateKeyError("two items have the save id '" + definition->SaveID() + "'");
            auto& stateData = Data::SaveData::ItemsData().GetItemStateData<typename TItem::StateType>(definition->Name());
            item = std::make_unique<TItem>(*definition, stateData);
        }
    }
    static TItem* Find(Engine::Ref<Definition> definition) {
        if (!definition) return nullptr;
        const std::unique_ptr<TItem>* item = ItemsById()->Find(definition->SaveID());
        return item ? item->get() : nullptr;
    }
    static std::vector<TItem*> GetAllItems() {  // in the order in which Initialize() got the definitions
        std::vector<TItem*> items;
        for (const auto& entry : *ItemsById()) items.push_back(entry.Value.get());
        return items;
    }

private:
    using Items = Engine::OrderedMap<std::string, std::unique_ptr<TItem>>;
    static Engine::Resettable<Items>& ItemsById() {
        static constinit Engine::Resettable<Items> items;
        return items;
    }
};

}  // namespace Kelmar::Items::_Common
