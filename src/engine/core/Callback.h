#pragma once
#include <atomic>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/TryOrLog.h"

namespace Engine {

// Base class of the function objects that Callbacks store. All copies of a Callback share one function object.
class Closure {
public:
    virtual ~Closure() = default;
    static void AddReference(Closure* closure) noexcept;
    static void Release(Closure* closure) noexcept;

private:
    std::atomic<int> _references = 1;
};

// The part of Callback that is the same for all signatures.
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
        if (_closure) Closure::Release(_closure);
    }
    // Returns false if the callback is empty or its owner was destroyed. A callback without an owner refers to entry 0 of
    // RefTable, whose generation is always 0.
    bool IsLive() const { return _call && RefTable[_refIndex].Generation.load(std::memory_order_relaxed) == _refGeneration; }
    explicit operator bool() const { return _call != nullptr; }
    bool IsEqual(const AnyCallback& other) const;

private:
    template <class Signature> friend class Callback;
    void Swap(AnyCallback& other) noexcept;
    void SetOwner(const RefTarget* owner);

    void (*_call)() = nullptr;  // cast to its real type, R (*)(const AnyCallback&, A...), before each call
    void* _object = nullptr;    // the object whose member function is called, or the function object in _closure
    alignas(void*) unsigned char _memberFunction[2 * sizeof(void*)] = {};  // the bytes of the pointer to member function
    std::uint32_t _refIndex = 0, _refGeneration = 0;                       // identify the owner, as in a Ref; 0 without an owner
    Closure* _closure = nullptr;
};

// Calls a member function of an object, or a closure. A closure may have an owner. If the callback is empty, or if the object or the owner
// was destroyed, calls do nothing and return R().
template <class Signature> class Callback;
template <class R, class... A> class Callback<R(A...)> : public AnyCallback {
    template <class F> static constexpr bool IsClosure = std::is_invocable_r_v<R, F&, A...> && !std::is_member_pointer_v<F>;

    template <class F> struct ClosureOf final : Closure {
        explicit ClosureOf(F function) : Function(std::move(function)) {}
        F Function;
    };

public:
    Callback() = default;

    // Two callbacks with the same object and the same member function are equal.
    template <class T, class C>
    requires std::derived_from<T, C> Callback(T* object, R (C::*memberFunction)(A...)) {
        BindMemberFunction(object, static_cast<C*>(object), memberFunction);
    }
    template <class T, class C>
    requires std::derived_from<T, C> Callback(T* object, R (C::*memberFunction)(A...) const) {
        BindMemberFunction(object, static_cast<const C*>(object), memberFunction);
    }

    // A callback with a closure is equal only to its copies. Two callbacks that are created from the same lambda are not equal.
    template <class F>
    requires IsClosure<F> Callback(const RefTarget* owner, F closure) {
        SetOwner(owner);
        BindClosure(std::move(closure));
    }
    template <class F>
    requires(IsClosure<F> && !std::same_as<F, Callback>) Callback(F closure) { BindClosure(std::move(closure)); }

    R operator()(A... arguments) const { return Call(*this, std::forward<A>(arguments)...); }
    bool operator==(const Callback& other) const { return IsEqual(other); }

    static R Call(const AnyCallback& callback, A... arguments) {  // the callback must have this signature
        if (!callback.IsLive()) return R();
        return reinterpret_cast<R (*)(const AnyCallback&, A...)>(callback._call)(callback, std::forward<A>(arguments)...);
    }

private:
    void SetCall(R (*call)(const AnyCallback&, A...)) { _call = reinterpret_cast<void (*)()>(call); }
    template <class C, class MemberFunction> void BindMemberFunction(const RefTarget* owner, C* object, MemberFunction memberFunction) {
        static_assert(sizeof memberFunction <= sizeof _memberFunction);
        SetOwner(owner);
        _object = const_cast<void*>(static_cast<const void*>(object));
        std::memcpy(_memberFunction, &memberFunction, sizeof memberFunction);
        SetCall([](const AnyCallback& callback, A... arguments) -> R {
            MemberFunction function;
            std::memcpy(&function, callback._memberFunction, sizeof function);
            return (static_cast<C*>(callback._object)->*function)(std::forward<A>(arguments)...);
        });
    }
    template <class F> void BindClosure(F closure) {
        auto* shared = new ClosureOf<F>(std::move(closure));
        _closure = shared;
        _object = &shared->Function;
        SetCall([](const AnyCallback& callback, A... arguments) -> R {
            return static_cast<R>((*static_cast<F*>(callback._object))(std::forward<A>(arguments)...));
        });
    }
};

// The part of CallbackList that is the same for all signatures.
class AnyCallbackList {
public:
    AnyCallbackList() = default;
    AnyCallbackList(const AnyCallbackList&) = delete;
    AnyCallbackList& operator=(const AnyCallbackList&) = delete;
    ~AnyCallbackList() { Clear(); }
    void Clear() {
        if (List* list = std::exchange(_list, nullptr)) Release(list);
    }
    bool IsEmpty() const { return !_list || _list->Entries.empty(); }

protected:
    struct List {
        int References = 1;  // held by the AnyCallbackList and by each call that is iterating over the entries
        std::vector<AnyCallback> Entries;
    };
    struct ReleaseOnReturn {
        List* Target;
        ~ReleaseOnReturn() { Release(Target); }
    };
    void AddEntry(AnyCallback entry);
    bool RemoveEntry(const AnyCallback& entry);
    bool ContainsEntry(const AnyCallback& entry) const;
    static void Release(List* list);

    List* _list = nullptr;

private:
    void MakeWritable();  // creates the list if it is null, and copies it if a call is iterating over it
};

// Callbacks that are called together. The same callback can be added several times. Callbacks may change the list while they are called;
// the change takes effect with the next call of the list.
template <class... A> class CallbackList : public AnyCallbackList {
public:
    using Entry = Callback<void(A...)>;

    void Add(Entry entry) { AddEntry(std::move(entry)); }
    // Removes a callback that equals `entry`. If the list contains several, removes only the one that was added last. Returns false if the
    // list contains no such callback.
    bool Remove(const Entry& entry) { return RemoveEntry(entry); }
    bool Contains(const Entry& entry) const { return ContainsEntry(entry); }
    void operator()(A... arguments) const {
        if (!_list) return;
        List* list = _list;
        ++list->References;  // a callback may change or destroy this CallbackList
        const ReleaseOnReturn release{list};
        for (const AnyCallback& entry : list->Entries) Entry::Call(entry, arguments...);
    }
    void CallAndClear(A... arguments) {  // empties the list first; callbacks that are added during the call stay
        List* list = std::exchange(_list, nullptr);
        if (!list) return;
        const ReleaseOnReturn release{list};
        for (const AnyCallback& entry : list->Entries) Entry::Call(entry, arguments...);
    }
    void TryCallAndClear(A... arguments) {  // like CallAndClear(), but logs exceptions and calls the remaining callbacks
        List* list = std::exchange(_list, nullptr);
        if (!list) return;
        const ReleaseOnReturn release{list};
        for (const AnyCallback& entry : list->Entries) TryOrLog([&] { Entry::Call(entry, arguments...); });
    }
};

}  // namespace Engine
