#pragma once
#include <concepts>

namespace Orvik::DataStructures {

// Like ==, but a floating-point NaN equals NaN.
template <class T> bool IsSame(const T& a, const T& b) {
    if constexpr (std::floating_point<T>)
        return a == b || (a != a && b != b);
    else
        return a == b;
}

}  // namespace Orvik::DataStructures
