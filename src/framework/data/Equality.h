#pragma once
#include <concepts>

namespace Orvik::DataStructures {

// Whether writing a value changes anything: as ==, but "no number" equals itself.
template <class T> bool IsSame(const T& a, const T& b) {
    if constexpr (std::floating_point<T>)
        return a == b || (a != a && b != b);
    else
        return a == b;
}

}  // namespace Orvik::DataStructures
