#pragma once
#include <algorithm>
#include <atomic>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/Ref.h"

namespace Engine {

// Called inside a catch block: the error that a listener raised goes to the log.
void LogListenerError() noexcept;

// What a callback's copies share. Counted here and not by std::shared_ptr, whose code would be repeated at every callback.
class Closure {
public:
    virtual ~Closure() = default;
    static void Hold(Closure* closure) noexcept;
    static void Drop(Closure* closure) noexcept;

private:
    std::atomic<int> _holders = 1;
};

// An operation of an object, or a closure. Ends with its object or owner; a dead one does nothing and answers R().
template <class Signature> class Callback;
template <class R, class... A> class Callback<R(A...)> {
    template <class F> static constexpr bool IsClosure = std::is_invocable_r_v<R, F&, A...> && !std::is_member_pointer_v<F>;

    template <class F> struct ClosureOf final : Closure {
        explicit ClosureOf(F function) : Function(std::move(function)) {}
        F Function;
    };

public:
    Callback() = default;
    Callback(const Callback& other) { *this = other; }
    Callback(Callback&& other) noexcept { Swap(other); }
    Callback& operator=(const Callback& other) {
        Closure::Hold(other._closure);
        Closure::Drop(_closure);
        CopyFrom(other);
        return *this;
    }
    Callback& operator=(Callback&& other) noexcept {
        Swap(other);
        return *this;
    }
    ~Callback() { Closure::Drop(_closure); }

    template <class T, class C>
    requires std::derived_from<T, C> Callback(T* object, R (C::*operation)(A...)) {  // equal = same object and operation
        Take(object, static_cast<C*>(object), operation);
    }
    template <class T, class C>
    requires std::derived_from<T, C> Callback(T* object, R (C::*operation)(A...) const) {
        Take(object, static_cast<const C*>(object), operation);
    }
    template <class F>
    requires IsClosure<F> Callback(const Living* owner, F closure) {  // equal only to its copies
        BelongTo(owner);
        Close(std::move(closure));
    }
    template <class F>
    requires(IsClosure<F> && !std::same_as<F, Callback>) Callback(F closure) { Close(std::move(closure)); }

    R operator()(A... arguments) const {
        if (!IsLive()) return R();
        return _call(*this, std::forward<A>(arguments)...);
    }
    bool IsLive() const { return _call && Lives[_slot].Generation.load(std::memory_order_relaxed) == _generation; }
    explicit operator bool() const { return _call != nullptr; }
    bool operator==(const Callback& other) const {  // the life tells a new object from a dead one in the same place
        return _object == other._object && _slot == other._slot && _generation == other._generation &&
               std::memcmp(_operation, other._operation, sizeof _operation) == 0;
    }

private:
    template <class C, class Operation> void Take(const Living* life, C* object, Operation operation) {
        static_assert(sizeof operation <= sizeof _operation);
        BelongTo(life);
        _object = const_cast<void*>(static_cast<const void*>(object));
        std::memcpy(_operation, &operation, sizeof operation);
        _call = [](const Callback& self, A... arguments) -> R {
            Operation called;
            std::memcpy(&called, self._operation, sizeof called);
            return (static_cast<C*>(self._object)->*called)(std::forward<A>(arguments)...);
        };
    }
    template <class F> void Close(F closure) {
        auto* made = new ClosureOf<F>(std::move(closure));
        _closure = made;
        _object = &made->Function;
        _call = [](const Callback& self, A... arguments) -> R {
            return static_cast<R>((*static_cast<F*>(self._object))(std::forward<A>(arguments)...));
        };
    }
    void CopyFrom(const Callback& other) {
        _call = other._call;
        _object = other._object;
        std::memcpy(_operation, other._operation, sizeof _operation);
        _slot = other._slot;
        _generation = other._generation;
        _closure = other._closure;
    }
    void Swap(Callback& other) noexcept {
        std::swap(_call, other._call);
        std::swap(_object, other._object);
        std::swap(_operation, other._operation);
        std::swap(_slot, other._slot);
        std::swap(_generation, other._generation);
        std::swap(_closure, other._closure);
    }
    void BelongTo(const Living* life) {
        _slot = life->LifeSlot();
        _generation = life->LifeGeneration();
    }

    R (*_call)(const Callback&, A...) = nullptr;
    void* _object = nullptr;
    alignas(void*) unsigned char _operation[2 * sizeof(void*)] = {};
    std::uint32_t _slot = 0, _generation = 0;
    Closure* _closure = nullptr;
};

// An event with many listeners: duplicates are kept. A change during a call counts from the next call on.
template <class... A> class CallbackList {
public:
    using Entry = Callback<void(A...)>;

    CallbackList() = default;
    CallbackList(const CallbackList&) = delete;
    CallbackList& operator=(const CallbackList&) = delete;
    ~CallbackList() { Drop(_list); }

    void Add(Entry entry) {
        Own();
        auto& entries = _list->Entries;
        if (entries.size() == entries.capacity()) std::erase_if(entries, [](const Entry& each) { return !each.IsLive(); });
        entries.push_back(std::move(entry));
    }
    bool Remove(const Entry& entry) {  // the latest equal one
        if (!Contains(entry)) return false;
        Own();
        auto& entries = _list->Entries;
        entries.erase(std::next(std::find(entries.rbegin(), entries.rend(), entry)).base());
        return true;
    }
    void Clear() { Drop(std::exchange(_list, nullptr)); }
    bool Contains(const Entry& entry) const {
        return _list && std::find(_list->Entries.begin(), _list->Entries.end(), entry) != _list->Entries.end();
    }
    bool IsEmpty() const { return !_list || _list->Entries.empty(); }
    void operator()(A... arguments) const {
        if (!_list) return;
        ++_list->Holders;
        const Hold hold{_list};
        for (const Entry& entry : hold.Taken->Entries)
            if (entry.IsLive()) entry(arguments...);
    }
    void CallOnce(A... arguments) {  // takes all out first, so that one may add itself again
        const Hold hold{std::exchange(_list, nullptr)};
        if (!hold.Taken) return;
        for (const Entry& entry : hold.Taken->Entries)
            if (entry.IsLive()) entry(arguments...);
    }
    void CallOnceGuarded(A... arguments) {  // an error of one is logged, and the rest are called
        const Hold hold{std::exchange(_list, nullptr)};
        if (!hold.Taken) return;
        for (const Entry& entry : hold.Taken->Entries) {
            try {
                if (entry.IsLive()) entry(arguments...);
            } catch (...) {
                LogListenerError();
            }
        }
    }

private:
    struct List {
        int Holders = 1;
        std::vector<Entry> Entries;
    };
    struct Hold {
        List* Taken;
        ~Hold() { Drop(Taken); }
    };
    static void Drop(List* list) {
        if (list && --list->Holders == 0) delete list;
    }
    void Own() {  // the list is copied only while somebody walks it
        if (!_list) {
            _list = new List;
        } else if (_list->Holders > 1) {
            --_list->Holders;
            _list = new List{1, _list->Entries};
        }
    }

    List* _list = nullptr;
};

}  // namespace Engine
