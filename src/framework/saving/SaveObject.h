#pragma once
#include <algorithm>
#include <atomic>
#include <mutex>

#include "engine/core/BaseSignal.h"
#include "engine/core/TypeBuilder.h"
#include "framework/saving/DirtyFlag.h"

// Save objects hold the player's progress as plain data:
//
//     class WalletSO : public Dirty::AJsonSaveObjectDirty {
//     public:
//         static void Describe(Engine::TypeBuilder<WalletSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&WalletSO::_gold>("g"); }
//         void WriteDefaults() override { _gold = 0; }
//         void Add(int gold) { _gold += gold; SetDirty(Dirty::DirtyFlag::OnEndOfFrame); }
//
//     private:
//         int _gold = 0;
//     };
//
// Each save object belongs to one data storage (framework/saving/DataStorage.h), which creates it, loads it from a file and saves it.
namespace Orvik::Saving {

// Limits counts to the range from 0 to one billion. Call this in OnLoaded() for all saved counts: a manipulated file may contain negative
// numbers, or numbers so large that they overflow when the game increases them.
template <class... N> void ClampCounts(N&... counts) {
    constexpr int maxCount = 1'000'000'000;
    ((counts = std::clamp<N>(counts, 0, maxCount)), ...);
}

// Copies the values of all saved members that can be copied. To reset a save object in WriteDefaults(), copy from a new object.
template <class T> void CopySavedMembers(T& target, const T& source) {
    void *targetAddress = &target, *sourceAddress = const_cast<T*>(&source);
    for (const Engine::LayoutEntry<Engine::SavedField>& field : Engine::TypeOf<T>().LayoutOf(targetAddress).SavedFields) {
        const bool isGetter = field.Info->IsGetter();
        const auto assign = field.Info->GetValueType().Assign;
        const bool isCopyable = assign != nullptr;
        if (isCopyable && !isGetter) assign(field.AddressIn(targetAddress), field.AddressIn(sourceAddress));
    }
}

class ISavableObject;
// Called when SaveAsync() or LoadAsync() is done, usually on a worker thread.
using SavedCallback = Engine::Callback<void(ISavableObject&)>;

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
    virtual void WriteDefaults() = 0;  // resets the saved members to default values; each save object decides which members it keeps
};

class ASaveObject : public Engine::RefTarget, public virtual ISaveObject {
public:
    static void Describe(Engine::TypeBuilder<ASaveObject>&) {}

    void AddSaveListener(Engine::Callback<void()> listener) override { _saveEvent.Add(std::move(listener)); }
    void RemoveSaveListener(const Engine::Callback<void()>& listener) override { _saveEvent.Remove(listener); }
    void AddAsyncSaveListener(Engine::Callback<void(SavedCallback)> listener) override { _asyncSaveEvent.Add(std::move(listener)); }
    void RemoveAsyncSaveListener(const Engine::Callback<void(SavedCallback)>& listener) override { _asyncSaveEvent.Remove(listener); }
    bool Save() override;  // asks the storage to save; returns false if there is no storage
    bool SaveAsync(SavedCallback callback) override;

    virtual void OnInitialized() {}  // called in the constructor of the storage
    virtual void OnLoaded() {}       // called at the end of the storage's Load(), even if there was no file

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
    void SetDirty(Dirty::DirtyFlag flag) override;  // ignores a flag that is less urgent than the current one
    void ClearDirty() override;
    bool IsDirty() const override { return DirtyFlag() != Dirty::DirtyFlag::NoChange; }
    virtual void SetDirtyFlag(Dirty::DirtyFlag flag) = 0;

private:
    Engine::SharedCallbackList<ISaveObjectDirty&, Dirty::DirtyFlag> _onDirtyChangeEvent;  // SaveAsync() calls this list on a worker thread
};

class AJsonSaveObjectDirty : public ASaveObjectDirty {  // the usual base class of save objects
public:
    static void Describe(Engine::TypeBuilder<AJsonSaveObjectDirty>& type) { type.Base<ASaveObjectDirty>(); }
    Dirty::DirtyFlag DirtyFlag() const override { return _dirtyFlag; }
    void SetDirtyFlag(Dirty::DirtyFlag flag) override { _dirtyFlag = flag; }

private:
    std::atomic<Dirty::DirtyFlag> _dirtyFlag = Dirty::DirtyFlag::NoChange;  // atomic, because SaveAsync() uses a worker thread
};

}  // namespace Dirty
}  // namespace Orvik::Saving
