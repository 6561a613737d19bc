#pragma once
#include <algorithm>
#include <atomic>
#include <mutex>

#include "engine/core/BaseSignal.h"
#include "engine/core/TypeBuilder.h"
#include "framework/saving/DirtyFlag.h"

// Save objects hold the player's progress as plain data. Each belongs to one data storage (framework/saving/DataStorage.h), which creates
// it, resets it to its defaults, loads it from a file and saves it:
//
//     class WalletSO : public Dirty::AJsonSaveObjectDirty {
//         static void Describe(Engine::TypeBuilder<WalletSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&WalletSO::_gold>("g"); }
//         void WriteDefaults() override { _gold = 0; }
//         void Add(int gold) { _gold += gold; SetDirty(Dirty::DirtyFlag::OnEndOfFrame); }
//     };
namespace Orvik::Saving {

// Call this in OnLoaded for all saved counters: a manipulated file may contain negative numbers or ones that overflow when they increase.
template <class... N> void ClampCounts(N&... counts) { ((counts = std::clamp<N>(counts, 0, 1'000'000'000)), ...); }

// Copies all saved members that can be copied. In WriteDefaults, a new object as the source resets them to their initial values.
template <class T> void CopySavedMembers(T& target, const T& source) {
    void *targetAddress = &target, *sourceAddress = const_cast<T*>(&source);
    for (const Engine::LayoutEntry<Engine::SavedField>& field : Engine::TypeOf<T>().LayoutOf(targetAddress).Saved)
        if (const auto assign = field.Info->Value().Assign; assign && field.Info->Address)
            assign(field.AddressIn(targetAddress), field.AddressIn(sourceAddress));
}

class ISavableObject;
using SavedCallback = Engine::Callback<void(ISavableObject&)>;  // called on a worker thread, after SaveAsync or LoadAsync

class ISavableObject {
public:
    virtual ~ISavableObject() = default;
    virtual bool Save() = 0;
    virtual bool SaveAsync(SavedCallback callback) = 0;
};

class ISaveObject : public virtual ISavableObject {
public:
    virtual void AddSaveListener(Engine::Callback<void()> listener) = 0;
    virtual void RemoveSaveListener(const Engine::Callback<void()>& listener) = 0;
    virtual void AddAsyncSaveListener(Engine::Callback<void(SavedCallback)> listener) = 0;
    virtual void RemoveAsyncSaveListener(const Engine::Callback<void(SavedCallback)>& listener) = 0;
    virtual void WriteDefaults() = 0;  // resets the saved members to their default values
};

class ASaveObject : public Engine::RefTarget, public virtual ISaveObject {
public:
    static void Describe(Engine::TypeBuilder<ASaveObject>&) {}

    void AddSaveListener(Engine::Callback<void()> listener) override { _saveEvent.Add(std::move(listener)); }
    void RemoveSaveListener(const Engine::Callback<void()>& listener) override { _saveEvent.Remove(listener); }
    void AddAsyncSaveListener(Engine::Callback<void(SavedCallback)> listener) override { _asyncSaveEvent.Add(std::move(listener)); }
    void RemoveAsyncSaveListener(const Engine::Callback<void(SavedCallback)>& listener) override { _asyncSaveEvent.Remove(listener); }
    bool Save() override;  // asks the storage to save; returns false only if there is no storage, not if writing fails
    bool SaveAsync(SavedCallback callback) override;

    virtual void OnInitialized() {}  // called once, when the storage has been created
    virtual void OnLoaded() {}       // called after each load, even if there was no file

    std::recursive_mutex Lock;  // locked while the storage serializes or fills the object

private:
    Engine::CallbackList<> _saveEvent;
    Engine::CallbackList<SavedCallback> _asyncSaveEvent;
};

namespace Dirty {

class ISaveObjectDirty : public virtual ISavableObject, public virtual IDirtyFlag {
public:
    using ChangeListener = Engine::Callback<void(ISaveObjectDirty& object, Dirty::DirtyFlag previous)>;
    virtual void AddDirtyFlagChangeListener(ChangeListener listener) = 0;
    virtual void RemoveDirtyFlagChangeListener(const ChangeListener& listener) = 0;
};

class ASaveObjectDirty : public ASaveObject, public virtual ISaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<ASaveObjectDirty>& type) { type.Base<ASaveObject>(); }

    void AddDirtyFlagChangeListener(ChangeListener listener) override { _onDirtyChangeEvent.Add(std::move(listener)); }
    void RemoveDirtyFlagChangeListener(const ChangeListener& listener) override { _onDirtyChangeEvent.Remove(listener); }
    void SetDirty(Dirty::DirtyFlag flag) override;  // raises the flag, but never lowers it
    void ClearDirty() override;
    bool IsDirty() const override { return DirtyFlag() != Dirty::DirtyFlag::NoChange; }
    virtual void SetDirtyFlag(Dirty::DirtyFlag flag) = 0;

private:
    Engine::SharedCallbackList<ISaveObjectDirty&, Dirty::DirtyFlag> _onDirtyChangeEvent;  // also called by SaveAsync on a worker thread
};

class AJsonSaveObjectDirty : public ASaveObjectDirty {  // the base class of the game's save objects
public:
    static void Describe(Engine::TypeBuilder<AJsonSaveObjectDirty>& type) { type.Base<ASaveObjectDirty>(); }
    Dirty::DirtyFlag DirtyFlag() const override { return _dirtyFlag; }
    void SetDirtyFlag(Dirty::DirtyFlag flag) override { _dirtyFlag = flag; }

private:
    std::atomic<Dirty::DirtyFlag> _dirtyFlag = Dirty::DirtyFlag::NoChange;  // cleared by SaveAsync on a worker thread
};

}  // namespace Dirty
}  // namespace Orvik::Saving
