#include "game/utils/ChecksumBuilder.h"

#include "engine/core/Math.h"
#include "engine/platform/Cipher.h"

namespace Kelmar::Utils {

ChecksumBuilder& ChecksumBuilder::AddValue(std::string_view text) {
    _texts += text;
    return *this;
}
ChecksumBuilder& ChecksumBuilder::AddValue(float value) { return AddValue(Engine::Math::RoundToInt(value * 1000.0f)); }

std::string ChecksumBuilder::Hash() const { return Engine::Md5(_texts); }

}  // namespace Kelmar::Utils
