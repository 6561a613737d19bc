#pragma once
#include <algorithm>
#include <iterator>
#include <mutex>
#include <vector>

#include "engine/core/Signal.h"
#include "engine/core/Type.h"
#include "engine/core/Value.h"

namespace Engine {

// A list of callbacks that several threads may use at the same time. Callbacks may change the list while they are called.
template <class... A> class SharedCallbackList {
public:
    using Entry = Callback<void(A...)>;

    void Add(Entry entry) { Insert(std::move(entry), Duplicates::Keep); }
    // Does nothing if the list contains an equal callback.
    void AddUnique(Entry entry) { Insert(std::move(entry), Duplicates::Skip); }
    // Removes the callback that equals `entry`. If there are several, removes the one that was added last.
    void Remove(const Entry& entry) {
        Entry removed;  // destroyed after the lock is released; the destructor may use this list
        const std::lock_guard lock(_lock);
        const auto found = std::find(_entries.rbegin(), _entries.rend(), entry);
        if (found == _entries.rend()) return;
        removed = std::move(*found);
        _entries.erase(std::next(found).base());
    }
    void Set(std::vector<Entry> entries) {
        const std::lock_guard lock(_lock);
        _entries.swap(entries);
    }
    void Clear() { Set({}); }
    bool IsEmpty() const {
        const std::lock_guard lock(_lock);
        return _entries.empty();
    }
    std::vector<Entry> All() const {
        const std::lock_guard lock(_lock);
        return _entries;
    }
    void operator()(A... arguments) const {
        for (const Entry& entry : All()) entry(arguments...);
    }

private:
    enum class Duplicates { Keep, Skip };
    void Insert(Entry entry, Duplicates duplicates) {
        std::vector<Entry> expired;  // destroyed after the lock is released; the destructor may use this list
        const std::lock_guard lock(_lock);
        if (duplicates == Duplicates::Skip && std::find(_entries.begin(), _entries.end(), entry) != _entries.end()) return;

        // Before the list would have to grow, remove callbacks that are empty or whose owner was destroyed.
        if (_entries.size() == _entries.capacity()) {
            const auto firstExpired =
                std::stable_partition(_entries.begin(), _entries.end(), [](const Entry& existing) { return existing.IsLive(); });
            expired.assign(std::move_iterator(firstExpired), std::move_iterator(_entries.end()));
            _entries.erase(firstExpired, _entries.end());
        }
        _entries.push_back(std::move(entry));
    }

    mutable std::mutex _lock;
    std::vector<Entry> _entries;
};

// A signal whose listeners receive the arguments as Values. The listeners of GetBaseSignal(signal) are called after those of `signal`.
//
//     GetBaseSignal(notifications.SignalArrived).AddListener([](BaseSignal&, const BaseSignal::Arguments& arguments) { ... });
class BaseSignal : public RefTarget {
public:
    using Arguments = std::vector<Value>;
    using BaseCallback = Callback<void(BaseSignal&, const Arguments&)>;

    BaseSignal() = default;
    BaseSignal(const BaseSignal&) = delete;
    BaseSignal& operator=(const BaseSignal&) = delete;
    virtual ~BaseSignal() = default;
    virtual void Dispatch(const Arguments& arguments);  // calls the listeners of this BaseSignal, but not those of a Signal
    void AddListener(BaseCallback callback) { BaseListener.AddUnique(std::move(callback)); }
    void AddOnce(BaseCallback callback) { OnceBaseListener.AddUnique(std::move(callback)); }
    void RemoveListener(const BaseCallback& callback) { BaseListener.Remove(callback); }
    virtual void RemoveAllListeners();
    virtual std::vector<const void*> GetTypes() const { return {}; }  // the TypeKey() of each argument; empty if the types are not known

    // To add the same callback several times, call Add() of these lists. AddListener() and AddOnce() skip duplicates.
    SharedCallbackList<BaseSignal&, const Arguments&> BaseListener, OnceBaseListener;
};

// Converts an argument of a Signal to a Value. Engine objects are not copied: the Value refers to them. Returns null if a Value cannot hold
// this type.
template <class T> Value ArgumentValue(const T& argument) {
    if constexpr (std::derived_from<T, Object>)
        return Value(&argument);
    else if constexpr (std::constructible_from<Value, const T&>)
        return Value(argument);
    else
        return Value();
}

template <class... A> class BaseSignalOf final : public BaseSignal, public Signal<A...>::Extension {
public:
    explicit BaseSignalOf(Signal<A...>& signal) : _signal(&signal) {}
    std::vector<const void*> GetTypes() const override { return {TypeKey<std::remove_cvref_t<A>>()...}; }
    void DispatchSignal() requires(sizeof...(A) == 0) {  // calls the listeners of the Signal and of this BaseSignal
        if (_signal) _signal->Dispatch();
    }

private:
    void OnDispatch(const std::remove_reference_t<A>&... arguments) override { Dispatch(Arguments{ArgumentValue(arguments)...}); }
    void OnRemoveAllListeners() override { RemoveAllListeners(); }
    void OnSignalDestroyed() override { _signal = nullptr; }
    Signal<A...>* _signal;
};

template <class... A> BaseSignalOf<A...>& GetBaseSignal(Signal<A...>& signal) {
    auto& extension = signal.ExtensionSlot();
    if (!extension) extension = std::make_unique<BaseSignalOf<A...>>(signal);
    return static_cast<BaseSignalOf<A...>&>(*extension);
}

}  // namespace Engine
