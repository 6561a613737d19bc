#pragma once
#include <atomic>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/TryOrLog.h"

namespace Engine {

// The function object of a Callback, shared by its copies. It counts its references itself, because std::shared_ptr would generate its code
// again for every type of function object.
class Closure {
public:
    virtual ~Closure() = default;
    static void AddReference(Closure* closure) noexcept;
    static void Release(Closure* closure) noexcept;

private:
    std::atomic<int> _references = 1;
};

// The part of Callback that does not depend on its signature. It is not a template, so that the code that copies, compares and stores
// callbacks is compiled only once.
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
    bool IsLive() const { return _call && RefTable[_slot].Generation.load(std::memory_order_relaxed) == _generation; }
    explicit operator bool() const { return _call != nullptr; }
    bool IsEqual(const AnyCallback& other) const;  // a new object at the address of a destroyed one is not equal to it

private:
    template <class Signature> friend class Callback;
    void Swap(AnyCallback& other) noexcept;
    void SetOwner(const RefTarget* owner);

    void (*_call)() = nullptr;  // in fact R (*)(const AnyCallback&, A...); Callback casts it back
    void* _object = nullptr;
    alignas(void*) unsigned char _operation[2 * sizeof(void*)] = {};  // the bytes of the pointer to member function
    std::uint32_t _slot = 0, _generation = 0;                         // the life of the owner (see Ref.h); 0 without an owner
    Closure* _closure = nullptr;
};

// A member function of an object, or a closure that may have an owner. Once the object or owner is destroyed, a call does nothing and
// returns R().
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
    requires std::derived_from<T, C> Callback(T* object, R (C::*operation)(A...)) {  // equal if the object and the function are the same
        Bind(object, static_cast<C*>(object), operation);
    }
    template <class T, class C>
    requires std::derived_from<T, C> Callback(T* object, R (C::*operation)(A...) const) {
        Bind(object, static_cast<const C*>(object), operation);
    }
    template <class F>
    requires IsClosure<F> Callback(const RefTarget* owner, F closure) {  // equal only to its copies
        SetOwner(owner);
        BindClosure(std::move(closure));
    }
    template <class F>
    requires(IsClosure<F> && !std::same_as<F, Callback>) Callback(F closure) { BindClosure(std::move(closure)); }

    R operator()(A... arguments) const { return Call(*this, std::forward<A>(arguments)...); }
    bool operator==(const Callback& other) const { return IsEqual(other); }

    static R Call(const AnyCallback& callback, A... arguments) {  // the callback must have been made with this signature
        if (!callback.IsLive()) return R();
        return reinterpret_cast<R (*)(const AnyCallback&, A...)>(callback._call)(callback, std::forward<A>(arguments)...);
    }

private:
    void SetCall(R (*call)(const AnyCallback&, A...)) { _call = reinterpret_cast<void (*)()>(call); }
    template <class C, class Operation> void Bind(const RefTarget* owner, C* object, Operation operation) {
        static_assert(sizeof operation <= sizeof _operation);
        SetOwner(owner);
        _object = const_cast<void*>(static_cast<const void*>(object));
        std::memcpy(_operation, &operation, sizeof operation);
        SetCall([](const AnyCallback& self, A... arguments) -> R {
            Operation function;
            std::memcpy(&function, self._operation, sizeof function);
            return (static_cast<C*>(self._object)->*function)(std::forward<A>(arguments)...);
        });
    }
    template <class F> void BindClosure(F closure) {
        auto* shared = new ClosureOf<F>(std::move(closure));
        _closure = shared;
        _object = &shared->Function;
        SetCall([](const AnyCallback& self, A... arguments) -> R {
            return static_cast<R>((*static_cast<F*>(self._object))(std::forward<A>(arguments)...));
        });
    }
};

// The part of CallbackList that does not depend on its signature.
class AnyCallbackList {
public:
    AnyCallbackList() = default;
    AnyCallbackList(const AnyCallbackList&) = delete;
    AnyCallbackList& operator=(const AnyCallbackList&) = delete;
    ~AnyCallbackList() { Clear(); }
    void Clear() {
        if (_list) Release(std::exchange(_list, nullptr));
    }
    bool IsEmpty() const { return !_list || _list->Entries.empty(); }

protected:
    struct List {
        int References = 1;
        std::vector<AnyCallback> Entries;
    };
    struct Reference {
        List* Target;
        ~Reference() { Release(Target); }
    };
    void AddEntry(AnyCallback entry);
    bool RemoveEntry(const AnyCallback& entry);
    bool ContainsEntry(const AnyCallback& entry) const;
    static void Release(List* list);

    List* _list = nullptr;

private:
    void MakeWritable();  // creates the list, or copies it if a call is iterating over it
};

// Callbacks that are called together. Duplicates are kept. A change of the list during a call takes effect with the next call.
template <class... A> class CallbackList : public AnyCallbackList {
public:
    using Entry = Callback<void(A...)>;

    void Add(Entry entry) { AddEntry(std::move(entry)); }
    bool Remove(const Entry& entry) { return RemoveEntry(entry); }  // removes the latest equal entry, if there is one
    bool Contains(const Entry& entry) const { return ContainsEntry(entry); }
    void operator()(A... arguments) const {
        if (!_list) return;
        ++_list->References;
        const Reference reference{_list};
        for (const AnyCallback& entry : reference.Target->Entries) Entry::Call(entry, arguments...);
    }
    void CallAndClear(A... arguments) {  // empties the list first, so that a callback may add itself again
        if (!_list) return;
        const Reference reference{std::exchange(_list, nullptr)};
        for (const AnyCallback& entry : reference.Target->Entries) Entry::Call(entry, arguments...);
    }
    void TryCallAndClear(A... arguments) {  // like CallAndClear(), but logs an exception and calls the remaining callbacks
        if (!_list) return;
        const Reference reference{std::exchange(_list, nullptr)};
        for (const AnyCallback& entry : reference.Target->Entries) TryOrLog([&] { Entry::Call(entry, arguments...); });
    }
};

}  // namespace Engine
