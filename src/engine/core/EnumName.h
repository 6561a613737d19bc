#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace Engine {

// The name of one value of an enumeration. If a described field has the type of the enumeration, or if code needs the names, define a
// function next to the enumeration that lists them:
//
//     inline std::array<EnumName, 2> EnumNames(Side) { return {{{"Left", 0}, {"Right", 1}}}; }
struct EnumName {
    std::string_view Name;
    std::int64_t Value;
};

}  // namespace Engine
