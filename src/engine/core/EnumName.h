#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace Engine {

// inline std::array<EnumName, 2> EnumNames(Side) { return {{{"Left", 0}, {"Right", 1}}}; } stands beside each enumeration that
// content or code names.
struct EnumName {
    std::string_view Name;
    std::int64_t Value;
};

}  // namespace Engine
