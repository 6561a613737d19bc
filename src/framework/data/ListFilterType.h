#pragma once
#include <algorithm>
#include <array>
#include <vector>

#include "engine/core/EnumName.h"
#include "engine/core/Error.h"

namespace Orvik::Utils {

enum class ListFilterType : int { Blacklist = 0, Whitelist = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(ListFilterType) { return {{{"Blacklist", 0}, {"Whitelist", 1}}}; }

// Returns true if a whitelist contains the item or a blacklist does not contain it.
template <class T> bool Accepts(ListFilterType filterType, const std::vector<T>& list, const T& item) {
    if (filterType != ListFilterType::Blacklist && filterType != ListFilterType::Whitelist)
        throw Engine::ArgumentRangeError("filterType", static_cast<int>(filterType));
    const bool isListed = std::find(list.begin(), list.end(), item) != list.end();
    return filterType == ListFilterType::Whitelist ? isListed : !isListed;
}

}  // namespace Orvik::Utils
