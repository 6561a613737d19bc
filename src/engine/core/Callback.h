#pragma once
#include <concepts>
#include <type_traits>
#include <utility>

namespace Engine {
class Living;

// An operation of an object, or a closure. Ends with its object or owner; a dead one does nothing and answers R().
template <class Signature> class Callback;
template <class R, class... A> class Callback<R(A...)> {
    template <class F> static constexpr bool IsClosure = std::is_invocable_r_v<R, F&, A...> && !std::is_member_pointer_v<F>;

public:
    Callback() = default;
    template <class T, class C> requires std::derived_from<T, C>
    Callback(T* object, R (C::*operation)(A...));           // equal = same object and operation
    template <class T, class C> requires std::derived_from<T, C>
    Callback(T* object, R (C::*operation)(A...) const);
    template <class F> requires IsClosure<F>                // equal only to its copies
    Callback(const Living* owner, F closure) : Callback(owner, static_cast<Closure*>(new ClosureOf<F>(std::move(closure)))) {}
    template <class F> requires(IsClosure<F> && !std::same_as<F, Callback>)
    Callback(F closure) : Callback(nullptr, std::move(closure)) {}

    R operator()(A... arguments) const;
    bool IsLive() const;
    explicit operator bool() const;
    bool operator==(const Callback& other) const;

private:
    struct Closure {
        virtual ~Closure() = default;
        virtual R Call(A... arguments) = 0;
    };
    template <class F> struct ClosureOf final : Closure {
        explicit ClosureOf(F closure) : Function(std::move(closure)) {}
        R Call(A... arguments) override { return static_cast<R>(Function(std::forward<A>(arguments)...)); }
        F Function;
    };
    Callback(const Living* owner, Closure* closure);        // shared by the copies
};

// An event with many listeners: duplicates are kept.
template <class... A> class CallbackList {
public:
    void Add(Callback<void(A...)> callback);
    bool Remove(const Callback<void(A...)>& callback);      // the latest equal one
    void Clear();
    void operator()(A... arguments) const;
};

}  // namespace Engine
