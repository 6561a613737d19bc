#pragma once
#include <concepts>

namespace Orvik::DataStructures {

// Like ==, but NaN equals NaN, so that replacing NaN by NaN does not count as a change.
template <class T> bool IsSame(const T& a, const T& b) {
    if constexpr (std::floating_point<T>)
        return a == b || (a != a && b != b);
    else
        return a == b;
}

}  // namespace Orvik::DataStructures
