#pragma once
#include <atomic>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/Guarded.h"

namespace Engine {

// What a callback's copies share. Counted here and not by std::shared_ptr, whose code would be repeated at every callback.
class Closure {
public:
    virtual ~Closure() = default;
    static void Hold(Closure* closure) noexcept;
    static void Drop(Closure* closure) noexcept;

private:
    std::atomic<int> _holders = 1;
};

// What all callbacks are made of, whatever they take. Whoever copies, compares and lists them needs no more, and does it in one source.
class AnyCallback {
public:
    AnyCallback() = default;
    AnyCallback(const AnyCallback& other);
    AnyCallback(AnyCallback&& other) noexcept { Swap(other); }
    AnyCallback& operator=(const AnyCallback& other);
    AnyCallback& operator=(AnyCallback&& other) noexcept {
        Swap(other);
        return *this;
    }
    ~AnyCallback() {
        if (_closure) Closure::Drop(_closure);
    }
    bool IsLive() const { return _call && Lives[_slot].Generation.load(std::memory_order_relaxed) == _generation; }
    explicit operator bool() const { return _call != nullptr; }
    bool IsEqual(const AnyCallback& other) const;  // the life tells a new object from a dead one in the same place

private:
    template <class Signature> friend class Callback;
    void Swap(AnyCallback& other) noexcept;
    void BelongTo(const Living* life);

    void (*_call)() = nullptr;  // R (*)(const AnyCallback&, A...), as the callback knows it
    void* _object = nullptr;
    alignas(void*) unsigned char _operation[2 * sizeof(void*)] = {};
    std::uint32_t _slot = 0, _generation = 0;
    Closure* _closure = nullptr;
};

// An operation of an object, or a closure. Ends with its object or owner; a dead one does nothing and answers R().
template <class Signature> class Callback;
template <class R, class... A> class Callback<R(A...)> : public AnyCallback {
    template <class F> static constexpr bool IsClosure = std::is_invocable_r_v<R, F&, A...> && !std::is_member_pointer_v<F>;

    template <class F> struct ClosureOf final : Closure {
        explicit ClosureOf(F function) : Function(std::move(function)) {}
        F Function;
    };

public:
    Callback() = default;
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

    R operator()(A... arguments) const { return Call(*this, std::forward<A>(arguments)...); }
    bool operator==(const Callback& other) const { return IsEqual(other); }

    static R Call(const AnyCallback& callback, A... arguments) {  // one that was made with this signature
        if (!callback.IsLive()) return R();
        return reinterpret_cast<R (*)(const AnyCallback&, A...)>(callback._call)(callback, std::forward<A>(arguments)...);
    }

private:
    void CallBy(R (*call)(const AnyCallback&, A...)) { _call = reinterpret_cast<void (*)()>(call); }
    template <class C, class Operation> void Take(const Living* life, C* object, Operation operation) {
        static_assert(sizeof operation <= sizeof _operation);
        BelongTo(life);
        _object = const_cast<void*>(static_cast<const void*>(object));
        std::memcpy(_operation, &operation, sizeof operation);
        CallBy([](const AnyCallback& self, A... arguments) -> R {
            Operation called;
            std::memcpy(&called, self._operation, sizeof called);
            return (static_cast<C*>(self._object)->*called)(std::forward<A>(arguments)...);
        });
    }
    template <class F> void Close(F closure) {
        auto* made = new ClosureOf<F>(std::move(closure));
        _closure = made;
        _object = &made->Function;
        CallBy([](const AnyCallback& self, A... arguments) -> R {
            return static_cast<R>((*static_cast<F*>(self._object))(std::forward<A>(arguments)...));
        });
    }
};

// The entries of an event, whatever it takes; only the calls differ.
class AnyCallbackList {
public:
    AnyCallbackList() = default;
    AnyCallbackList(const AnyCallbackList&) = delete;
    AnyCallbackList& operator=(const AnyCallbackList&) = delete;
    ~AnyCallbackList() { Clear(); }
    void Clear() {
        if (_list) Drop(std::exchange(_list, nullptr));
    }
    bool IsEmpty() const { return !_list || _list->Entries.empty(); }

protected:
    struct List {
        int Holders = 1;
        std::vector<AnyCallback> Entries;
    };
    struct Hold {
        List* Taken;
        ~Hold() { Drop(Taken); }
    };
    void AddEntry(AnyCallback entry);
    bool RemoveEntry(const AnyCallback& entry);
    bool ContainsEntry(const AnyCallback& entry) const;
    static void Drop(List* list);

    List* _list = nullptr;

private:
    void Own();  // the list is copied only while somebody walks it
};

// An event with many listeners: duplicates are kept. A change during a call counts from the next call on.
template <class... A> class CallbackList : public AnyCallbackList {
public:
    using Entry = Callback<void(A...)>;

    void Add(Entry entry) { AddEntry(std::move(entry)); }
    bool Remove(const Entry& entry) { return RemoveEntry(entry); }  // the latest equal one
    bool Contains(const Entry& entry) const { return ContainsEntry(entry); }
    void operator()(A... arguments) const {
        if (!_list) return;
        ++_list->Holders;
        const Hold hold{_list};
        for (const AnyCallback& entry : hold.Taken->Entries) Entry::Call(entry, arguments...);
    }
    void CallOnce(A... arguments) {  // takes all out first, so that one may add itself again
        if (!_list) return;
        const Hold hold{std::exchange(_list, nullptr)};
        for (const AnyCallback& entry : hold.Taken->Entries) Entry::Call(entry, arguments...);
    }
    void CallOnceGuarded(A... arguments) {  // an error of one is logged, and the rest are called
        if (!_list) return;
        const Hold hold{std::exchange(_list, nullptr)};
        for (const AnyCallback& entry : hold.Taken->Entries) Guarded([&] { Entry::Call(entry, arguments...); });
    }
};

}  // namespace Engine
