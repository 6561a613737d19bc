#pragma once
#include <memory>
#include <unordered_map>
#include <vector>

#include "game/flow/LevelRecords.h"

namespace Engine {
class SceneObject;
class Transform;
}  // namespace Engine
namespace Orvik::Rewards::Interface {
class IRewardInstance;
}
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Level::Identification {
class ILevelIdentifier;
}

namespace Kelmar::Level {
class Waypoint;
class WaypointChain;

// A level that stands in the scene. Its waypoints are divided into chains: the first chain begins after the intro, each checkpoint begins
// another one, and so does the final section.
class RuntimeLevelInstance {
public:
    using Identifier = std::shared_ptr<const Identification::ILevelIdentifier>;
    using LevelRecord = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;
    using LevelStateSO = Definitions::World::SaveDataTypes::LevelStateSO;
    using WaypointStateSO = Definitions::World::SaveDataTypes::WaypointStateSO;
    using SpawnedObjects = std::vector<Engine::Ref<Engine::SceneObject>>;

    RuntimeLevelInstance(Identifier identifier, LevelRecord levelInstanceSO, Engine::Ref<Engine::Transform> levelParent,
                         SpawnedObjects spawnedObjects, Engine::Ref<Waypoint> startingWaypoint, std::vector<WaypointChain> waypointChains);
    ~RuntimeLevelInstance();

    const Identifier& LevelIdentifier() const { return _levelIdentifier; }
    const LevelRecord& LevelInstanceSO() const { return _levelInstanceSO; }
    Engine::Ref<Engine::Transform> LevelParent() const { return _levelParent; }
    const SpawnedObjects& Sections() const { return _spawnedObjects; }  // including intro and checkpoints, in the order of the path
    Engine::Ref<Waypoint> StartingWaypoint() const { return _startingWaypoint; }
    bool IsValid() const;  // false if a section has been destroyed, for example with its scene
    void Destroy();        // destroys the scene objects immediately; the getters still work

    const std::vector<WaypointChain>& WaypointChains() const { return _waypointChains; }
    const WaypointChain& CurrentWaypointChain() const;
    int WaypointCount() const { return static_cast<int>(_waypointToIndex.size()); }  // without those of the intro
    int CheckpointCount() const;
    int LastPassedCheckpointIndex() const { return _lastPassedCheckpointIndex; }                          // index in WaypointChains()
    Engine::Ref<Waypoint> LastPassedCheckpointWaypoint() const { return _lastPassedCheckpointWaypoint; }  // the next run begins there
    int GetCheckpointIndexByWaypoint(const Waypoint& waypoint) const;
    void OnCheckpointPassed(const Waypoint& checkpointWaypoint);  // does not change LastPassedCheckpointWaypoint()
    void GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const;

    // GetStateSO() returns what a checkpoint saves. ApplyLevelStateSO() restores it and places the hero at that checkpoint. If the state is
    // null or belongs to another level, the hero is placed at the beginning.
    std::shared_ptr<LevelStateSO> GetStateSO() const;
    void ApplyLevelStateSO(const std::shared_ptr<LevelStateSO>& state, Characters::Hero::HeroCharacterController& hero);
    static WaypointStateSO GetWaypointStateSO(Waypoint& waypoint);
    static void ApplyWaypointStateSO(Waypoint& waypoint, const WaypointStateSO& state);  // removes killed enemies, except bosses

    int GetNumEnemiesKilled() const;
    // Adds to the currencies that are paid at the end of the level. Does nothing after ClearCollectedCurrencies().
    void CollectCurrency(const Orvik::CurrencySystem::CurrencyAmountInt& amount);
    std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance> GetCollectedCurrenciesAsReward() const;  // null if cleared
    void ClearCollectedCurrencies() { _collectedCurrencies.reset(); }

private:
    const Identifier _levelIdentifier;
    const LevelRecord _levelInstanceSO;
    const Engine::Ref<Engine::Transform> _levelParent;
    SpawnedObjects _spawnedObjects;
    const Engine::Ref<Waypoint> _startingWaypoint;
    std::vector<WaypointChain> _waypointChains;
    std::unordered_map<const Waypoint*, int> _waypointToIndex, _waypointToChainIndex;
    int _lastPassedCheckpointIndex = 0;
    Engine::Ref<Waypoint> _lastPassedCheckpointWaypoint;
    std::shared_ptr<LevelStateSO::Currencies> _collectedCurrencies = std::make_shared<LevelStateSO::Currencies>();
};

}  // namespace Kelmar::Level
