#pragma once
#include <string>
#include <string_view>

#include "engine/core/MathTypes.h"

namespace Kelmar::Utils {

// Computes a checksum of several values. Floats are rounded to three decimals. There is no separator between the values, so 1 and 23 give
// the same checksum as 12 and 3.
class ChecksumBuilder {
public:
    ChecksumBuilder& AddValue(std::string_view text);
    ChecksumBuilder& AddValue(int value) { return AddValue(std::to_string(value)); }
    ChecksumBuilder& AddValue(float value);
    ChecksumBuilder& AddValue(Engine::Vec2 value) { return AddValue(value.x).AddValue(value.y); }
    ChecksumBuilder& AddValue(Engine::Vec3 value) { return AddValue(value.x).AddValue(value.y).AddValue(value.z); }
    std::string Hash() const;  // returns the MD5 hash as 32 upper-case hexadecimal digits

private:
    std::string _joinedValues;
};

}  // namespace Kelmar::Utils
