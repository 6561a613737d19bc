#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/data/Variables.h"
#include "game/items/model/Items.h"

namespace Kelmar::Items::_Common {

// Common interface of the items managers, for code that handles items of any kind.
class IItemDefinitionsManager {
public:
    virtual ~IItemDefinitionsManager() = default;
    virtual AItemDefinition* ActiveItemDefinition() const = 0;
    virtual void SetActiveItemDefinition(AItemDefinition* definition) = 0;  // ignores a definition of another kind
    virtual Orvik::DataStructures::Variables::AVariable& ActiveItemDefinitionVariable() const = 0;
    virtual std::vector<AItemDefinition*> ItemDefinitions() const = 0;
    virtual bool TryGetItemDefinitionByID(std::string_view saveID, AItemDefinition*& definition) const = 0;
};

// The service for one kind of item. When the saves have been loaded, it creates the items, gives the default item to the player and
// restores the active item. Every change of the active item is saved, and can be observed through ActiveItemVariable().
template <class TDef> class AItemsManager : public Orvik::Core::ALoadableServiceManager<AItemsManager<TDef>>,
                                            public virtual IItemDefinitionsManager {
public:
    using Variable = Orvik::DataStructures::Variables::AVariableOf<Engine::Ref<TDef>>;

    static void Describe(Engine::TypeBuilder<AItemsManager>& type) {
        type.template Name<TDef>("Kelmar.Items._Common.AItemsManager")
            .template Base<Orvik::Core::ALoadableServiceManager<AItemsManager>>()
            .template Field<&AItemsManager::itemDefinitionTranslator>("itemDefinitionTranslator")
            .template Field<&AItemsManager::activeItemVariable>("activeItemVariable")
            .template Field<&AItemsManager::_IsDefaultItemTemporary>("_IsDefaultItemTemporary");
    }

    Engine::Ref<TDef> ActiveItem() const { return activeItemVariable->Value(); }
    void SetActiveItem(Engine::Ref<TDef> definition) { activeItemVariable->SetValue(definition); }
    Variable& ActiveItemVariable() const { return *activeItemVariable; }
    const std::vector<Engine::Ref<TDef>>& GetAllItemDefinitions() const { return itemDefinitionTranslator->Definitions(); }
    template <class Condition> std::vector<Engine::Ref<TDef>> GetItemsByCondition(Condition condition) const {
        std::vector<Engine::Ref<TDef>> found;
        for (const Engine::Ref<TDef>& definition : GetAllItemDefinitions())
            if (definition && condition(*definition)) found.push_back(definition);
        return found;
    }

    AItemDefinition* ActiveItemDefinition() const override { return ActiveItem().Get(); }
    void SetActiveItemDefinition(AItemDefinition* definition) override {
        auto* typed = Engine::Cast<TDef>(definition);
        if (typed || !definition) SetActiveItem(typed);
    }
    Variable& ActiveItemDefinitionVariable() const override { return ActiveItemVariable(); }
    std::vector<AItemDefinition*> ItemDefinitions() const override {
        std::vector<AItemDefinition*> all;
        for (const Engine::Ref<TDef>& definition : GetAllItemDefinitions()) all.push_back(definition.Get());
        return all;
    }
    bool TryGetItemDefinitionByID(std::string_view saveID, AItemDefinition*& definition) const override {
        TDef* found = nullptr;
        itemDefinitionTranslator->TryGetDefinition(saveID, found);
        definition = found;
        return found;
    }

protected:
    virtual void MakeItems() = 0;
    virtual IItemStateData& StateOf(const TDef& definition) = 0;

    Engine::Routine ServiceLoadingRoutine() override {
        while (!Data::SaveData::IsLoaded()) co_await Engine::NextFrame();
        MakeItems();
        const Engine::Ref<TDef> defaultItem = itemDefinitionTranslator->DefaultItem();
        if (defaultItem && !_IsDefaultItemTemporary && !StateOf(*defaultItem).IsOwned()) StateOf(*defaultItem).SetIsOwned(true);
        const Engine::Ref<TDef> saved = SavedActiveItem();
        SetActiveItem(saved ? saved : defaultItem);
        activeItemVariable->RegisterAutoUpdate({this, &AItemsManager::OnActiveItemChanged});
    }
    void OnDestroy() override {
        Orvik::Core::ALoadableServiceManager<AItemsManager>::OnDestroy();
        if (activeItemVariable) activeItemVariable->UnregisterAutoUpdate({this, &AItemsManager::OnActiveItemChanged});
    }

private:
    Engine::Ref<TDef> SavedActiveItem() const {
        std::string name;
        Data::SaveData::ItemsData().TryGetActiveItem(Engine::TypeOf<TDef>(), name);
        const auto matches = GetItemsByCondition([&](const TDef& definition) { return definition.Name() == name; });
        if (!matches.empty()) return matches.front();
        TDef* found = nullptr;  // if the asset has been renamed, its old name may still be its save id
        itemDefinitionTranslator->TryGetDefinition(name, found);
        return found;
    }
    void OnActiveItemChanged(Variable* variable, const Engine::Ref<TDef>& /*oldValue*/) {
        const Engine::Ref<TDef> active = variable->Value();
        Data::SaveData::ItemsData().SetActiveItem(Engine::TypeOf<TDef>(), active ? std::optional(active->Name()) : std::nullopt);
    }

    Engine::Ref<AItemDefinitionsTranslator<TDef>> itemDefinitionTranslator;
    Engine::Ref<Variable> activeItemVariable;
    bool _IsDefaultItemTemporary = false;
};

template <class TItem> class ItemsManager : public AItemsManager<typename TItem::DefinitionType> {
public:
    using Definition = typename TItem::DefinitionType;
    static void Describe(Engine::TypeBuilder<ItemsManager>& type) {
        type.template Name<TItem>("Kelmar.Items._Common.ItemsManager").template Base<AItemsManager<Definition>>();
    }
    std::vector<TItem*> GetAllItems() const { return ItemsCache<TItem>::GetAllItems(); }

protected:
    void MakeItems() override { ItemsCache<TItem>::Initialize(this->GetAllItemDefinitions()); }
    IItemStateData& StateOf(const Definition& definition) override {
        return Data::SaveData::ItemsData().GetItemStateData<typename TItem::StateType>(definition.Name());
    }
};

}  // namespace Kelmar::Items::_Common
