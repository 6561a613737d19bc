#pragma once
#include <optional>
#include <string>

#include "engine/core/Value.h"

// Helpers for TypeBuilder::Callable(). They call a member function with an argument from a Value.
namespace Engine {

std::optional<double> NumberIn(const Value& value);  // converts a bool, int, int64_t, float or double; returns nullopt for other values

template <class A> A ArgumentFrom(const Value& value) {
    if constexpr (std::is_same_v<A, std::string>) {
        return value.Get<std::string>();
    } else if constexpr (std::is_same_v<A, bool>) {
        return NumberIn(value).value_or(0) != 0;
    } else {
        static_assert(std::is_arithmetic_v<A>, "a function that is called by name takes int, float, bool or text");
        return static_cast<A>(NumberIn(value).value_or(0));
    }
}

// Run() calls a member function on an object. The argument is only used if the function has a parameter.
template <auto Function> struct MemberFunctionCall;
template <class T, class R, R (T::*Function)()> struct MemberFunctionCall<Function> {
    template <class O> static void Run(O& object, const Value&) { (object.*Function)(); }
};
template <class T, class R, R (T::*Function)() const> struct MemberFunctionCall<Function> {
    template <class O> static void Run(O& object, const Value&) { (object.*Function)(); }
};
template <class T, class R, class A, R (T::*Function)(A)> struct MemberFunctionCall<Function> {
    template <class O> static void Run(O& object, const Value& argument) {
        (object.*Function)(ArgumentFrom<std::remove_cvref_t<A>>(argument));
    }
};

}  // namespace Engine
