#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"
#include "framework/saving/DirtyFlag.h"

// The saved states of items. Each setter requests a save.
namespace Kelmar::Items::_Common {

class IItemStateData {
public:
    virtual ~IItemStateData() = default;
    virtual Engine::Signal<>& SignalOwnedStateChanged() = 0;
    virtual bool IsOwned() const = 0;  // true if the item is owned permanently or temporarily
    virtual void SetIsOwned(bool owned) = 0;
    virtual bool IsTempOwned() const = 0;
    virtual void SetIsTempOwned(bool owned) = 0;
};

class ItemStateData : public Engine::RefTarget, public virtual IItemStateData {
public:
    static void Describe(Engine::TypeBuilder<ItemStateData>& type);
    Engine::Signal<>& SignalOwnedStateChanged() override { return _signalOwnedStateChanged; }
    bool IsOwned() const override { return _isOwned || _isTempOwned; }
    void SetIsOwned(bool owned) override;
    bool IsTempOwned() const override { return _isTempOwned; }
    void SetIsTempOwned(bool owned) override;
    void InvokeSave() { SaveCallback(); }

    Engine::Callback<void()> SaveCallback;

private:
    Engine::Signal<> _signalOwnedStateChanged;
    bool _isOwned = false, _isTempOwned = false;
};

class IItemStates {
public:
    virtual ~IItemStates() = default;
    virtual Engine::Signal<Orvik::Saving::Dirty::DirtyFlag>& SignalRequestSave() = 0;
    virtual void InitializeSaveCallbacks() = 0;
};

// The states of all items of one kind. The key of a state is the asset name of the item's definition.
template <class T> class ItemStates : public Engine::RefTarget, public virtual IItemStates {
public:
    static void Describe(Engine::TypeBuilder<ItemStates>& type) {
        type.template Name<T>("Kelmar.Items._Common.ItemStates").template Json<&ItemStates::_itemStates>("it");
    }
    Engine::Signal<Orvik::Saving::Dirty::DirtyFlag>& SignalRequestSave() override { return _signalRequestSave; }
    void InitializeSaveCallbacks() override {
        if (!_itemStates) return;
        for (auto& entry : *_itemStates)
            if (entry.Value) SetSaveCallback(*entry.Value);
    }
    T& GetItemStateData(const std::string& definitionName) {  // creates the state if the item has none yet
        if (!_itemStates) _itemStates.emplace();
        std::shared_ptr<T>& state = (*_itemStates)[definitionName];
        if (!state) state = std::make_shared<T>();
        SetSaveCallback(*state);
        return *state;
    }
    void DispatchSaveRequestSignal() { _signalRequestSave.Dispatch(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame); }

private:
    void SetSaveCallback(T& state) { state.SaveCallback = {this, &ItemStates::DispatchSaveRequestSignal}; }

    std::optional<Engine::OrderedMap<std::string, std::shared_ptr<T>>> _itemStates;
    Engine::Signal<Orvik::Saving::Dirty::DirtyFlag> _signalRequestSave;
};

}  // namespace Kelmar::Items::_Common
