#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace Engine {

// One value of an enumeration with its name. An enumeration whose names are used in content or code has a function beside it:
//
//     inline std::array<EnumName, 2> EnumNames(Side) { return {{{"Left", 0}, {"Right", 1}}}; }
struct EnumName {
    std::string_view Name;
    std::int64_t Value;
};

}  // namespace Engine
