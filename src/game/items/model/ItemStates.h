#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Signal.h"
#include "engine/core/TypeBuilder.h"
#include "framework/saving/DirtyFlag.h"

// The saved states of items, e.g. whether the player owns them. They are part of ItemsDataSO. Every setter requests a save.
namespace Kelmar::Items::_Common {

class IItemStateData {
public:
    virtual ~IItemStateData() = default;
    virtual Engine::Signal<>& SignalOwnedStateChanged() = 0;
    virtual bool IsOwned() const = 0;  // permanently or temporarily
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

// The states of all items of one kind, by the asset names of their definitions.
template <class T> class ItemStates : public Engine::RefTarget, public virtual IItemStates {
public:
    static void Describe(Engine::TypeBuilder<ItemStates>& type) {
        type.template Name<T>("Kelmar.Items._Common.ItemStates").template Json<&ItemStates::_itemStates>("it");
    }
    Engine::Signal<Orvik::Saving::Dirty::DirtyFlag>& SignalRequestSave() override { return _signalRequestSave; }
    void InitializeSaveCallbacks() override {
        if (!_itemStates) return;
        for (auto& entry : *_itemStates)
            if (entry.Value) Connect(*entry.Value);
    }
    T& GetItemStateData(const std::string& itemId) {  // creates the state if there is none yet
        if (!_itemStates) _itemStates.emplace();
        std::shared_ptr<T>& state = (*_itemStates)[itemId];
        if (!state) state = std::make_shared<T>();
        Connect(*state);
        return *state;
    }
    void DispatchSaveRequestSignal() { _signalRequestSave.Dispatch(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame); }

private:
    void Connect(T& state) { state.SaveCallback = {this, &ItemStates::DispatchSaveRequestSignal}; }

    std::optional<Engine::OrderedMap<std::string, std::shared_ptr<T>>> _itemStates;
    Engine::Signal<Orvik::Saving::Dirty::DirtyFlag> _signalRequestSave;
};

}  // namespace Kelmar::Items::_Common
