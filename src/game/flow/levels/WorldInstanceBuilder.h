#pragma once
#include <memory>
#include <vector>

namespace Kelmar::Definitions::World {
class LevelSectionProvider;
class LevelType;
class WorldFlowDefinition;
}  // namespace Kelmar::Definitions::World
namespace Kelmar::Definitions::World::SaveDataTypes {
class LevelInstanceSO;
}

namespace Kelmar::Worlds {

// Generates levels by choosing their sections. The random seed is the index of the level in its flow.
class WorldInstanceBuilder {
public:
    using LevelType = Definitions::World::LevelType;
    using WorldFlowDefinition = Definitions::World::WorldFlowDefinition;
    using LevelRecord = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;

    explicit WorldInstanceBuilder(Definitions::World::LevelSectionProvider& levelSectionProvider)
        : _levelSectionProvider(levelSectionProvider) {}

    LevelRecord GenerateLevelInstance(const std::shared_ptr<LevelType>& levelType, int flowLevelIndex) const;
    // If the level has no type, or if its type throws a LevelTypeGenerationFailException, a LevelTypeNormal is used instead.
    LevelRecord GenerateLevelInstance(const WorldFlowDefinition& worldDef, int worldLevelIndex, int flowLevelIndex) const;
    std::vector<LevelRecord> GenerateLevelsFromDefinition(const WorldFlowDefinition& worldDef, int startLevelIndex) const;
    // Replaces saved levels that no longer match the definition of the world, or whose sections no longer exist. Returns true if any level
    // has changed.
    bool FixLevelsIfInvalid(const WorldFlowDefinition& definition, std::vector<LevelRecord>& levels, int startLevelIndex) const;

private:
    bool CanReuseLevel(const Definitions::World::SaveDataTypes::LevelInstanceSO& level, const LevelType& type) const;

    Definitions::World::LevelSectionProvider& _levelSectionProvider;
};

}  // namespace Kelmar::Worlds
