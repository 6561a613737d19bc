#pragma once
#include <string>
#include <string_view>

#include "engine/core/MathTypes.h"

namespace Kelmar::Utils {

// A fingerprint of authored values. Numbers count to three places, so that a copy of a copy has the same one; nothing stands between two
// values: 1 and 23 are as good as 12 and 3.
class ChecksumBuilder {
public:
    ChecksumBuilder& AddValue(std::string_view text);
    ChecksumBuilder& AddValue(int value) { return AddValue(std::to_string(value)); }
    ChecksumBuilder& AddValue(float value);
    ChecksumBuilder& AddValue(Engine::Vec2 value) { return AddValue(value.x).AddValue(value.y); }
    ChecksumBuilder& AddValue(Engine::Vec3 value) { return AddValue(value.x).AddValue(value.y).AddValue(value.z); }
    std::string Hash() const;  // MD5, 32 upper-case digits

private:
    std::string _texts;
};

}  // namespace Kelmar::Utils
