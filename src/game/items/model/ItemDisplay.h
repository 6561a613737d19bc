#pragma once
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/view/ModularDisplay.h"
#include "game/items/model/ItemsManager.h"

namespace Kelmar::Items::_Common {

class AItemDisplay : public Engine::Component {  // shows one item; its scene object is only active while an item is linked
public:
    static void Describe(Engine::TypeBuilder<AItemDisplay>& type) { type.Base<Component>(); }
    virtual const Engine::Type& GetItemType() const = 0;     // the definition class, e.g. WeaponDefinition
    virtual void LinkItem(IItem* item) = 0;                  // null or an item of another kind hides the display
    virtual void LinkItem(AItemDefinition& definition) = 0;  // ignores a definition of another kind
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
        if (TItem* item = ItemsCache<TItem>::Find(Engine::Cast<typename TItem::DefinitionType>(&definition))) LinkItem(item);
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

template <class TItem> class ActiveItemApplier : public Engine::Component {  // keeps its displays linked to the active item of one kind
public:
    using Manager = AItemsManager<typename TItem::DefinitionType>;
    static void Describe(Engine::TypeBuilder<ActiveItemApplier>& type) {
        type.template Name<TItem>("Kelmar.Items._Common.ActiveItemApplier")
            .template Base<Component>()
            .template Field<&ActiveItemApplier::_ItemDisplay>("_ItemDisplay")
            .template Field<&ActiveItemApplier::_ModularDisplay>("_ModularDisplay");
    }

protected:
    void OnStart() override { Orvik::Core::AGame::WhenService<Manager>().Then({this, &ActiveItemApplier::OnManager}); }
    void OnDestroy() override {
        if (auto* manager = Orvik::Core::AGame::Service<Manager>())
            manager->ActiveItemVariable().UnregisterAutoUpdate({this, &ActiveItemApplier::ApplyItem});
    }

private:
    void OnManager(Engine::Ref<Manager> manager) {
        manager->ActiveItemVariable().RegisterAutoUpdate({this, &ActiveItemApplier::ApplyItem});
    }
    void ApplyItem(typename Manager::Variable* variable, const Engine::Ref<typename TItem::DefinitionType>& /*oldValue*/) {
        TItem* item = ItemsCache<TItem>::Find(variable->Value());
        if (_ItemDisplay && item) _ItemDisplay->LinkItem(item);
        if (_ModularDisplay && item) _ModularDisplay->LinkData(item);
    }

    Engine::Ref<ItemDisplay<TItem>> _ItemDisplay;
    Engine::Ref<Orvik::View::AModularDisplay<Engine::Ref<TItem>>> _ModularDisplay;
};

}  // namespace Kelmar::Items::_Common
