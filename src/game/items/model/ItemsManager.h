#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/data/Variables.h"
#include "game/items/model/Items.h"

namespace Kelmar::Items::_Common {

// The common interface of all items managers, for code that works with any kind of item.
class IItemDefinitionsManager {
public:
    virtual ~IItemDefinitionsManager() = default;
    virtual AItemDefinition* ActiveItemDefinition() const = 0;
    virtual void SetActiveItemDefinition(AItemDefinition* definition) = 0;  // ignores items of other kinds
    virtual Orvik::DataStructures::Variables::AVariable& ActiveItemDefinitionVariable() const = 0;
    virtual std::vector<AItemDefinition*> ItemDefinitions() const = 0;
    virtual bool TryGetItemDefinitionByID(std::string_view saveID, AItemDefinition*& definition) const = 0;
};

// Manages all items of one kind, such as weapons, and saves which item is active.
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
        std::vector<Engine::Ref<TDef>> matches;
        for (const Engine::Ref<TDef>& definition : GetAllItemDefinitions())
            if (definition && condition(*definition)) matches.push_back(definition);
        return matches;
    }

    AItemDefinition* ActiveItemDefinition() const override { return ActiveItem().Get(); }
    void SetActiveItemDefinition(AItemDefinition* definition) override {
        auto* typedDefinition = Engine::Cast<TDef>(definition);
        if (definition && !typedDefinition) return;  // the definition belongs to another kind of item
        SetActiveItem(typedDefinition);
    }
    Variable& ActiveItemDefinitionVariable() const override { return ActiveItemVariable(); }
    std::vector<AItemDefinition*> ItemDefinitions() const override {
        std::vector<AItemDefinition*> definitions;
        for (const Engine::Ref<TDef>& definition : GetAllItemDefinitions()) definitions.push_back(definition.Get());
        return definitions;
    }
    bool TryGetItemDefinitionByID(std::string_view saveID, AItemDefinition*& definition) const override {
        TDef* typedDefinition = nullptr;
        itemDefinitionTranslator->TryGetDefinition(saveID, typedDefinition);
        definition = typedDefinition;
        return definition != nullptr;
    }

protected:
    virtual void CreateItems() = 0;
    virtual IItemStateData& GetItemState(const TDef& definition) = 0;

    Engine::Routine ServiceLoadingRoutine() override {
        while (!Data::SaveData::IsLoaded()) co_await Engine::NextFrame();
        CreateItems();

        const Engine::Ref<TDef> defaultItem = itemDefinitionTranslator->DefaultItem();
        if (defaultItem && !_IsDefaultItemTemporary) {
            IItemStateData& state = GetItemState(*defaultItem);
            if (!state.IsOwned()) state.SetIsOwned(true);
        }

        const Engine::Ref<TDef> savedItem = FindSavedActiveItem();
        SetActiveItem(savedItem ? savedItem : defaultItem);
        activeItemVariable->RegisterAutoUpdate({this, &AItemsManager::OnActiveItemChanged});
    }
    void OnDestroy() override {
        Orvik::Core::ALoadableServiceManager<AItemsManager>::OnDestroy();
        if (activeItemVariable) activeItemVariable->UnregisterAutoUpdate({this, &AItemsManager::OnActiveItemChanged});
    }

private:
    Engine::Ref<TDef> FindSavedActiveItem() const {  // returns null if there is no such item
        std::string name;
        Data::SaveData::ItemsData().TryGetActiveItem(Engine::TypeOf<TDef>(), name);
        const auto matches = GetItemsByCondition([&](const TDef& definition) { return definition.Name() == name; });
        if (!matches.empty()) return matches.front();

        // The asset may have been renamed. Look for a definition that has the saved name as its save ID.
        TDef* renamedDefinition = nullptr;
        itemDefinitionTranslator->TryGetDefinition(name, renamedDefinition);
        return renamedDefinition;
    }
    void OnActiveItemChanged(Variable* variable, const Engine::Ref<TDef>& /*oldValue*/) {
        const Engine::Ref<TDef> activeItem = variable->Value();
        const auto name = activeItem ? std::optional(activeItem->Name()) : std::nullopt;
        Data::SaveData::ItemsData().SetActiveItem(Engine::TypeOf<TDef>(), name);
    }

    Engine::Ref<AItemDefinitionsTranslator<TDef>> itemDefinitionTranslator;
    Engine::Ref<Variable> activeItemVariable;
    bool _IsDefaultItemTemporary = false;  // if true, the player can start with the default item without owning it
};

template <class TItem> class ItemsManager : public AItemsManager<typename TItem::DefinitionType> {
public:
    using Definition = typename TItem::DefinitionType;
    static void Describe(Engine::TypeBuilder<ItemsManager>& type) {
        type.template Name<TItem>("Kelmar.Items._Common.ItemsManager").template Base<AItemsManager<Definition>>();
    }
    std::vector<TItem*> GetAllItems() const { return ItemsCache<TItem>::GetAllItems(); }

protected:
    void CreateItems() override { ItemsCache<TItem>::Initialize(this->GetAllItemDefinitions()); }
    IItemStateData& GetItemState(const Definition& definition) override {
        return Data::SaveData::ItemsData().GetItemStateData<typename TItem::StateType>(definition.Name());
    }
};

}  // namespace Kelmar::Items::_Common
