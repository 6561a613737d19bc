#include "game/utils/ChecksumBuilder.h"

#include "engine/core/Math.h"
#include "engine/platform/Cipher.h"

namespace Kelmar::Utils {

ChecksumBuilder& ChecksumBuilder::AddValue(std::string_view text) {
    _joinedValues += text;
    return *this;
}
ChecksumBuilder& ChecksumBuilder::AddValue(float value) {
    const int thousandths = Engine::Math::RoundToInt(value * 1000.0f);
    return AddValue(thousandths);
}

std::string ChecksumBuilder::Hash() const { return Engine::Md5(_joinedValues); }

}  // namespace Kelmar::Utils
