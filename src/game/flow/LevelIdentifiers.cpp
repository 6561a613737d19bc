#include "game/flow/LevelIdentifiers.h"

#include "engine/core/Text.h"

using namespace Engine;

namespace Kelmar::Level::Identification {

void LevelIdentifierDefault::Describe(TypeBuilder<LevelIdentifierDefault>& type) {
    type.Base<ILevelIdentifier>()
        .JsonName("lvlid")
        .Json<&LevelIdentifierDefault::_levelIndex>("lvl")
        .Json<&LevelIdentifierDefault::_worldIndex>("wrld");
}
std::string LevelIdentifierDefault::ToText() const {
    return Text::Format("Level W{0} L{1}", {std::int64_t(WorldNumber()), std::int64_t(LevelNumber())});
}

void LevelIdentifierSecret::Describe(TypeBuilder<LevelIdentifierSecret>& type) {
    type.Base<ILevelIdentifier>().JsonName("lvlid_secret").Json<&LevelIdentifierSecret::_secretLevelIndex>("lvl");
}
std::string LevelIdentifierSecret::ToText() const { return Text::Format("SecretLevel{0}", {std::int64_t(SecretLevelNumber())}); }

}  // namespace Kelmar::Level::Identification
