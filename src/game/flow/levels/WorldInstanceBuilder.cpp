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
    return std::make_shared<SaveDataTypes::LevelInstanceSO>(levelType, levelType->GenerateSections(_levelSectionProvider));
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
    for (int worldLevelIndex = 0; worldLevelIndex < worldDef.LevelCount(); ++worldLevelIndex)
        levels.push_back(GenerateLevelInstance(worldDef, worldLevelIndex, startLevelIndex + worldLevelIndex));
    return levels;
}

static bool HaveSameTypeAndSections(const SaveDataTypes::LevelInstanceSO& a, const SaveDataTypes::LevelInstanceSO& b) {
    constexpr auto sectionName = &SaveDataTypes::LevelSectionSO::SectionName;
    return a.TypeChecksum == b.TypeChecksum && std::ranges::equal(a.Sections, b.Sections, {}, sectionName, sectionName);
}
bool WorldInstanceBuilder::FixLevelsIfInvalid(const WorldFlowDefinition& definition, std::vector<LevelRecord>& levels,
                                              int startLevelIndex) const {
    const auto levelCount = static_cast<std::size_t>(definition.LevelCount());
    bool isChanged = levels.size() != levelCount;
    levels.resize(levelCount);
    for (std::size_t i = 0; i < levelCount; ++i) {
        const std::shared_ptr<LevelType>& type = definition.Flow()[i];
        const bool canReuseLevel = levels[i] && type && CanReuseLevel(*levels[i], *type);
        if (canReuseLevel) continue;

        const int worldLevelIndex = static_cast<int>(i);
        LevelRecord newLevel = GenerateLevelInstance(definition, worldLevelIndex, startLevelIndex + worldLevelIndex);
        // A new level with the same type and sections does not count as a change, so that the player keeps his checkpoint.
        const bool isSameLevel = levels[i] && HaveSameTypeAndSections(*levels[i], *newLevel);
        if (!isSameLevel) isChanged = true;
        levels[i] = std::move(newLevel);
    }
    return isChanged;
}
bool WorldInstanceBuilder::CanReuseLevel(const SaveDataTypes::LevelInstanceSO& level, const LevelType& type) const {
    constexpr std::size_t MaxPlausibleSections = 50;  // a saved level with more sections is invalid
    if (!level.IsValid() || level.Sections.size() > MaxPlausibleSections) return false;
    if (level.TypeChecksum != type.GetChecksum()) return false;  // the level was generated for another type

    // A predefined level must still have the same sections.
    const auto* predefined = dynamic_cast<const LevelTypePredefinedNormal*>(&type);
    if (predefined && !predefined->IsMatchWith(level)) return false;

    // An update of the game may have removed sections.
    const auto sectionExists = [&](const SaveDataTypes::LevelSectionSO& section) {
        return _levelSectionProvider.GetSectionTemplate(section.SectionName) != nullptr;
    };
    return std::ranges::all_of(level.Sections, sectionExists);
}

}  // namespace Kelmar::Worlds
