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

// Generates levels in the form in which they are saved. The level's index in its flow is the random seed, so the same index always results
// in the same level, unless the content has changed.
class WorldInstanceBuilder {
public:
    using LevelType = Definitions::World::LevelType;
    using WorldFlowDefinition = Definitions::World::WorldFlowDefinition;
    using LevelRecord = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;

    explicit WorldInstanceBuilder(Definitions::World::LevelSectionProvider& levelSectionProvider) : _provider(levelSectionProvider) {}

    LevelRecord GenerateLevelInstance(const std::shared_ptr<LevelType>& levelType, int flowLevelIndex) const;
    // Generates a normal level if the authored type is missing or fails to generate one.
    LevelRecord GenerateLevelInstance(const WorldFlowDefinition& worldDef, int worldLevelIndex, int flowLevelIndex) const;
    std::vector<LevelRecord> GenerateLevelsFromDefinition(const WorldFlowDefinition& worldDef, int startLevelIndex) const;
    // Replaces saved levels that no longer match the authored world or its sections. Returns true if this changed any level.
    bool FixLevelsIfInvalid(const WorldFlowDefinition& definition, std::vector<LevelRecord>& levels, int startLevelIndex) const;

private:
    bool IsUpToDate(const Definitions::World::SaveDataTypes::LevelInstanceSO& level, const LevelType& type) const;

    Definitions::World::LevelSectionProvider& _provider;
};

}  // namespace Kelmar::Worlds
