#include "game/flow/LevelTypes.h"

using namespace Engine;

namespace Kelmar::Definitions::World {

std::int32_t StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return static_cast<std::int32_t>(hash | 1);
}

void LevelType::Describe(TypeBuilder<LevelType>& type) { type.JsonOut<&LevelType::LevelColor>("s"); }
std::int32_t LevelType::GetChecksum() const { return StableHash(Type::Of(typeid(*this))->Name()); }

void LevelTypeNormal::Describe(TypeBuilder<LevelTypeNormal>& type) { type.Base<LevelType>().JsonName("NormalLvl"); }
void LevelTypePredefinedNormal::Describe(TypeBuilder<LevelTypePredefinedNormal>& type) {
    type.Base<LevelTypeNormal>().JsonName("PredefLvl");
}
void LevelTypeBonus::Describe(TypeBuilder<LevelTypeBonus>& type) { type.Base<LevelType>().JsonName("BonusLvl"); }
void LevelTypeBoss::Describe(TypeBuilder<LevelTypeBoss>& type) { type.Base<LevelType>().JsonName("BossLvl"); }
void LevelTypeSecret::Describe(TypeBuilder<LevelTypeSecret>& type) { type.Base<LevelType>().JsonName("SecretLvl"); }

}  // namespace Kelmar::Definitions::World
