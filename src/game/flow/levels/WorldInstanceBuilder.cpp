#include "game/flow/levels/WorldInstanceBuilder.h"

#include <algorithm>
#include <utility>

#include "engine/core/Log.h"
#include "game/flow/LevelRecords.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"

using namespace Kelmar::Definitions::World;

namespace Kelmar::Worlds {

WorldInstanceBuilder::LevelRecord WorldInstanceBuilder::GenerateLevelInstance(const std::shared_ptr<LevelType>& levelType,
                                                                              int flowLevelIndex) const {
    LevelSectionProvider::LevelGenerationRNG().InitState(flowLevelIndex);
    return std::make_shared<SaveDataTypes::LevelInstanceSO>(levelType, levelType->GenerateSections(_provider));
}
WorldInstanceBuilder::LevelRecord WorldInstanceBuilder::GenerateLevelInstance(const WorldFlowDefinition& worldDef, int worldLevelIndex,
                                                                              int flowLevelIndex) const {
    try {
        const std::shared_ptr<LevelType>& levelType = worldDef.Flow().at(static_cast<std::size_t>(worldLevelIndex));
        if (levelType) return GenerateLevelInstance(levelType, flowLevelIndex);
        Engine::Log::Error("Level " + std::to_string(worldLevelIndex + 1) + " of '" + worldDef.Name() + "' has no type", &worldDef);
        return GenerateLevelInstance(std::make_shared<LevelTypeNormal>(), flowLevelIndex);
    } catch (const LevelTypeGenerationFailException&) {
        return GenerateLevelInstance(std::make_shared<LevelTypeNormal>(), flowLevelIndex);
    }
}
std::vector<WorldInstanceBuilder::LevelRecord> WorldInstanceBuilder::GenerateLevelsFromDefinition(const WorldFlowDefinition& worldDef,
                                                                                                  int startLevelIndex) const {
    std::vector<LevelRecord> levels;
    for (int i = 0; i < worldDef.LevelCount(); ++i) levels.push_back(GenerateLevelInstance(worldDef, i, startLevelIndex + i));
    return levels;
}

static bool IsSame(const SaveDataTypes::LevelInstanceSO& one, const SaveDataTypes::LevelInstanceSO& other) {
    return one.TypeChecksum == other.TypeChecksum &&
           std::ranges::equal(one.Sections, other.Sections, {}, &SaveDataTypes::LevelSectionSO::SectionName,
                              &SaveDataTypes::LevelSectionSO::SectionName);
}
bool WorldInstanceBuilder::FixLevelsIfInvalid(const WorldFlowDefinition& definition, std::vector<LevelRecord>& levels,
                                              int startLevelIndex) const {
    const auto count = static_cast<std::size_t>(definition.LevelCount());
    bool isChanged = levels.size() != count;
    levels.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        if (levels[i] && definition.Flow()[i] && IsUpToDate(*levels[i], *definition.Flow()[i])) continue;
        const int worldLevelIndex = static_cast<int>(i);
        LevelRecord generated = GenerateLevelInstance(definition, worldLevelIndex, startLevelIndex + worldLevelIndex);
        // A type with a null section is never up to date, but results in the same level each time.
        isChanged |= !levels[i] || !IsSame(*levels[i], *generated);
        levels[i] = std::move(generated);
    }
    return isChanged;
}
bool WorldInstanceBuilder::IsUpToDate(const SaveDataTypes::LevelInstanceSO& level, const LevelType& type) const {
    constexpr std::size_t maxSections = 50;  // only a manipulated save has more
    if (level.Sections.size() > maxSections || !level.IsValid() || level.TypeChecksum != type.GetChecksum()) return false;
    const auto* predefined = dynamic_cast<const LevelTypePredefinedNormal*>(&type);
    if (predefined && !predefined->IsMatchWith(level)) return false;
    return std::all_of(level.Sections.begin(), level.Sections.end(),
                       [&](const auto& section) { return _provider.GetSectionTemplate(section.SectionName); });
}

}  // namespace Kelmar::Worlds
