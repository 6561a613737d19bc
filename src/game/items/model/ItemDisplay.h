#pragma once
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/view/ModularDisplay.h"
#include "game/items/model/ItemsManager.h"

namespace Kelmar::Items::_Common {

// Base of displays that show one item.
class AItemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AItemDisplay>& type) { type.Base<Component>(); }
    virtual const Engine::Type& GetItemType() const = 0;     // the class of the item's definition
    virtual void LinkItem(IItem* item) = 0;                  // hides the display if the item is null or of another kind
    virtual void LinkItem(AItemDefinition& definition) = 0;  // shows the item that has this definition; ignores items of other kinds
};

template <class TItem> class ItemDisplay : public AItemDisplay {
public:
    static void Describe(Engine::TypeBuilder<ItemDisplay>& type) {
        type.template Name<TItem>("Kelmar.Items._Common.ItemDisplay").template Base<AItemDisplay>();
    }
    const Engine::Type& GetItemType() const override { return Engine::TypeOf<typename TItem::DefinitionType>(); }
    TItem* LinkedItem() const { return _linkedItem.Get(); }
    void LinkItem(IItem* item) override {
        UnlinkItem();
        _linkedItem = dynamic_cast<TItem*>(item);
        GetSceneObject().SetActive(static_cast<bool>(_linkedItem));
        if (_linkedItem) OnItemLinked(*_linkedItem);
    }
    void LinkItem(AItemDefinition& definition) override {
        auto* typedDefinition = Engine::Cast<typename TItem::DefinitionType>(&definition);
        if (TItem* item = ItemsCache<TItem>::Find(typedDefinition)) LinkItem(item);
    }
    void UnlinkItem() {
        if (TItem* item = _linkedItem.Get()) OnItemWillUnlink(*item);
        _linkedItem = {};
    }

protected:
    virtual void OnItemLinked(TItem&) {}
    virtual void OnItemWillUnlink(TItem&) {}
    void OnDestroy() override { UnlinkItem(); }

private:
    Engine::Ref<TItem> _linkedItem;
};

// Shows the active item of one kind, such as the weapon that the hero holds.
template <class TItem> class ActiveItemApplier : public Engine::Component {
public:
    using Manager = AItemsManager<typename TItem::DefinitionType>;
    static void Describe(Engine::TypeBuilder<ActiveItemApplier>& type) {
        type.template Name<TItem>("Kelmar.Items._Common.ActiveItemApplier")
            .template Base<Component>()
            .template Field<&ActiveItemApplier::_ItemDisplay>("_ItemDisplay")
            .template Field<&ActiveItemApplier::_ModularDisplay>("_ModularDisplay");
    }

protected:
    void OnStart() override { Orvik::Core::AGame::WhenService<Manager>().Then({this, &ActiveItemApplier::OnManagerAvailable}); }
    void OnDestroy() override {
        if (auto* manager = Orvik::Core::AGame::Service<Manager>())
            manager->ActiveItemVariable().UnregisterAutoUpdate({this, &ActiveItemApplier::ApplyItem});
    }

private:
    void OnManagerAvailable(Engine::Ref<Manager> manager) {
        manager->ActiveItemVariable().RegisterAutoUpdate({this, &ActiveItemApplier::ApplyItem});
    }
    void ApplyItem(typename Manager::Variable* variable, const Engine::Ref<typename TItem::DefinitionType>& /*oldValue*/) {
        TItem* item = ItemsCache<TItem>::Find(variable->Value());
        if (!item) return;
        if (_ItemDisplay) _ItemDisplay->LinkItem(item);
        if (_ModularDisplay) _ModularDisplay->LinkData(item);
    }

    Engine::Ref<ItemDisplay<TItem>> _ItemDisplay;
    Engine::Ref<Orvik::View::AModularDisplay<Engine::Ref<TItem>>> _ModularDisplay;
};

}  // namespace Kelmar::Items::_Common
