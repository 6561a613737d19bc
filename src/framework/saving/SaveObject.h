#pragma once
#include <algorithm>
#include <atomic>
#include <mutex>

#include "engine/core/BaseSignal.h"
#include "engine/core/TypeBuilder.h"
#include "framework/saving/DirtyFlag.h"

// What the player has reached, as plain data that knows nothing of files. Each save object belongs to one storage
// (framework/saving/DataStorage.h), which makes it, gives it its defaults, fills it and writes it:
//
//     class WalletSO : public Dirty::AJsonSaveObjectDirty {
//         static void Describe(Engine::TypeBuilder<WalletSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&WalletSO::_gold>("g"); }
//         void WriteDefaults() override { _gold = 0; }
//         void Add(int gold) { _gold += gold; SetDirty(Dirty::DirtyFlag::OnEndOfFrame); }
//     };
namespace Orvik::Saving {

// For OnLoaded: brings counts from a damaged file into a range in which they can be used and raised without care.
template <class... N> void MakeCounts(N&... counts) { ((counts = std::clamp<N>(counts, 0, 1'000'000'000)), ...); }

// For WriteDefaults: each saved member that can be copied becomes as in the other object, say a new one.
template <class T> void TakeSavedMembers(T& into, const T& from) {
    void *to = &into, *source = const_cast<T*>(&from);
    for (const Engine::Placed<Engine::SavedField>& field : Engine::TypeOf<T>().LayoutOf(to).Saved)
        if (const auto assign = field.Info->Value().Assign; assign && field.Info->Address)
            assign(field.AddressIn(to), field.AddressIn(source));
}

class ISavableObject;
using SavedCallback = Engine::Callback<void(ISavableObject&)>;  // on the worker thread that saved or loaded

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
    virtual void WriteDefaults() = 0;
};

class ASaveObject : public Engine::Living, public virtual ISaveObject {
public:
    static void Describe(Engine::TypeBuilder<ASaveObject>&) {}

    void AddSaveListener(Engine::Callback<void()> listener) override { _saveEvent.Add(std::move(listener)); }
    void RemoveSaveListener(const Engine::Callback<void()>& listener) override { _saveEvent.Remove(listener); }
    void AddAsyncSaveListener(Engine::Callback<void(SavedCallback)> listener) override { _asyncSaveEvent.Add(std::move(listener)); }
    void RemoveAsyncSaveListener(const Engine::Callback<void(SavedCallback)>& listener) override { _asyncSaveEvent.Remove(listener); }
    bool Save() override;  // asks its storage; answers whether one listens, not whether it wrote
    bool SaveAsync(SavedCallback callback) override;

    virtual void OnInitialized() {}  // once, made and loaded or defaulted
    virtual void OnLoaded() {}       // after each load

    std::recursive_mutex Lock;  // held while the object is written or filled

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
    void SetDirty(Dirty::DirtyFlag flag) override;  // a lower or equal one changes nothing
    void ClearDirty() override;
    bool IsDirty() const override { return DirtyFlag() != Dirty::DirtyFlag::NoChange; }
    virtual void SetDirtyFlag(Dirty::DirtyFlag flag) = 0;

private:
    Engine::SharedCallbackList<ISaveObjectDirty&, Dirty::DirtyFlag> _onDirtyChangeEvent;  // a worker's write calls it, too
};

class AJsonSaveObjectDirty : public ASaveObjectDirty {  // every save object's base
public:
    static void Describe(Engine::TypeBuilder<AJsonSaveObjectDirty>& type) { type.Base<ASaveObjectDirty>(); }
    Dirty::DirtyFlag DirtyFlag() const override { return _dirtyFlag; }
    void SetDirtyFlag(Dirty::DirtyFlag flag) override { _dirtyFlag = flag; }

private:
    std::atomic<Dirty::DirtyFlag> _dirtyFlag = Dirty::DirtyFlag::NoChange;  // a worker's write clears it
};

}  // namespace Dirty
}  // namespace Orvik::Saving
