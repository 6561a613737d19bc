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

// Generates levels as the saves keep them. The level's index in its flow is the seed: the same index and content, the same level.
class WorldInstanceBuilder {
public:
    using LevelType = Definitions::World::LevelType;
    using WorldFlowDefinition = Definitions::World::WorldFlowDefinition;
    using LevelInstance = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;

    explicit WorldInstanceBuilder(Definitions::World::LevelSectionProvider& levelSectionProvider) : _provider(levelSectionProvider) {}

    LevelInstance GenerateLevelInstance(const std::shared_ptr<LevelType>& levelType, int flowLevelIndex) const;
    // A type that cannot generate gives a normal level.
    LevelInstance GenerateLevelInstance(const WorldFlowDefinition& worldDef, int worldLevelIndex, int flowLevelIndex) const;
    std::vector<LevelInstance> GenerateLevelsFromDefinition(const WorldFlowDefinition& worldDef, int startLevelIndex) const;
    // Generates anew what the authored world or its sections no longer allow. True: something changed.
    bool FixLevelsIfInvalid(const WorldFlowDefinition& definition, std::vector<LevelInstance>& levels, int startLevelIndex) const;

private:
    bool Fits(const Definitions::World::SaveDataTypes::LevelInstanceSO& level, const LevelType& type) const;

    Definitions::World::LevelSectionProvider& _provider;
};

}  // namespace Kelmar::Worlds
