#pragma once
#include <algorithm>
#include <iterator>
#include <mutex>
#include <vector>

#include "engine/core/Signal.h"
#include "engine/core/Type.h"
#include "engine/core/Value.h"

namespace Engine {

// Callbacks to which several threads may add at once; duplicates are kept. A call goes to those that are there when it begins.
template <class... A> class SharedCallbackList {
public:
    using Entry = Callback<void(A...)>;

    void Add(Entry entry) { Put(std::move(entry), false); }
    void AddNew(Entry entry) { Put(std::move(entry), true); }  // unless an equal one is there
    void Remove(const Entry& entry) {                          // the latest equal one
        Entry removed;                                         // ends outside the lock: what a closure holds may come back here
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
    void Put(Entry entry, bool onlyNew) {
        std::vector<Entry> gone;  // those whose object was destroyed leave when the list would grow
        const std::lock_guard lock(_lock);
        if (onlyNew && std::find(_entries.begin(), _entries.end(), entry) != _entries.end()) return;
        if (_entries.size() == _entries.capacity()) {
            const auto dead = std::stable_partition(_entries.begin(), _entries.end(), [](const Entry& each) { return each.IsLive(); });
            gone.assign(std::move_iterator(dead), std::move_iterator(_entries.end()));
            _entries.erase(dead, _entries.end());
        }
        _entries.push_back(std::move(entry));
    }

    mutable std::mutex _lock;
    std::vector<Entry> _entries;
};

// What all signals share: listeners that hear of every dispatch with its arguments as values. They come after all others.
//
//     BaseOf(enemy.SignalKilled).AddListener([](BaseSignal&, const BaseSignal::Arguments& arguments) { ... });
class BaseSignal : public Living {
public:
    using Arguments = std::vector<Value>;
    using BaseCallback = Callback<void(BaseSignal&, const Arguments&)>;

    BaseSignal() = default;
    BaseSignal(const BaseSignal&) = delete;
    BaseSignal& operator=(const BaseSignal&) = delete;
    virtual ~BaseSignal() = default;
    virtual void Dispatch(const Arguments& arguments);  // to these listeners alone
    void AddListener(BaseCallback callback) { BaseListener.AddNew(std::move(callback)); }
    void AddOnce(BaseCallback callback) { OnceBaseListener.AddNew(std::move(callback)); }
    void RemoveListener(const BaseCallback& callback) { BaseListener.Remove(callback); }
    virtual void RemoveAllListeners();
    virtual std::vector<const void*> GetTypes() const { return {}; }  // TypeKey of each argument

    SharedCallbackList<BaseSignal&, const Arguments&> BaseListener, OnceBaseListener;  // whoever adds here may add one twice
};

// Objects travel as themselves, all else as a copy; what cannot be copied is none.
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
    void DispatchSignal() requires(sizeof...(A) == 0) {
        if (_signal) _signal->Dispatch();
    }

private:
    void OnDispatch(const std::remove_reference_t<A>&... arguments) override { Dispatch(Arguments{ArgumentValue(arguments)...}); }
    void OnRemoveAllListeners() override { RemoveAllListeners(); }
    void OnSignalEnds() override { _signal = nullptr; }
    Signal<A...>* _signal;
};

template <class... A> BaseSignalOf<A...>& BaseOf(Signal<A...>& signal) {
    auto& extension = signal.Extended();
    if (!extension) extension = std::make_unique<BaseSignalOf<A...>>(signal);
    return static_cast<BaseSignalOf<A...>&>(*extension);
}

}  // namespace Engine
