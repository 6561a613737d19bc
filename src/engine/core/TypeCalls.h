#pragma once
#include <optional>
#include <string>

#include "engine/core/Value.h"

// To call a member function with an argument that is stored in a Value.
namespace Engine {

std::optional<double> NumberIn(const Value& value);  // of any number type or bool; nullopt for other values

template <class A> A ArgumentFrom(const Value& value) {
    if constexpr (std::is_same_v<A, std::string>) {
        return value.Get<std::string>();
    } else if constexpr (std::is_same_v<A, bool>) {
        return NumberIn(value).value_or(0) != 0;
    } else {
        static_assert(std::is_arithmetic_v<A>, "an operation called by name takes int, float, bool or text");
        return static_cast<A>(NumberIn(value).value_or(0));
    }
}

template <auto Operation> struct CallOf;
template <class T, class R, R (T::*Operation)()> struct CallOf<Operation> {
    template <class O> static void Run(O& object, const Value&) { (object.*Operation)(); }
};
template <class T, class R, class A, R (T::*Operation)(A)> struct CallOf<Operation> {
    template <class O> static void Run(O& object, const Value& argument) {
        (object.*Operation)(ArgumentFrom<std::remove_cvref_t<A>>(argument));
    }
};
template <class T, class R, R (T::*Operation)() const> struct CallOf<Operation> {
    template <class O> static void Run(O& object, const Value&) { (object.*Operation)(); }
};

}  // namespace Engine
