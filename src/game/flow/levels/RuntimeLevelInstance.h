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

// A level that has been built in the scene. The path after the intro is divided into chains of waypoints. Each checkpoint and the final
// section begin a new chain.
class RuntimeLevelInstance {
public:
    using Identifier = std::shared_ptr<const Identification::ILevelIdentifier>;
    using LevelRecord = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;
    using LevelStateSO = Definitions::World::SaveDataTypes::LevelStateSO;
    using WaypointStateSO = Definitions::World::SaveDataTypes::WaypointStateSO;
    using SpawnedObjects = std::vector<Engine::Ref<Engine::SceneObject>>;

    RuntimeLevelInstance(Identifier identifier, LevelRecord levelRecord, Engine::Ref<Engine::Transform> levelParent,
                         SpawnedObjects spawnedObjects, Engine::Ref<Waypoint> startingWaypoint, std::vector<WaypointChain> waypointChains);
    ~RuntimeLevelInstance();

    const Identifier& LevelIdentifier() const { return _levelIdentifier; }
    const LevelRecord& LevelInstanceSO() const { return _levelInstanceSO; }
    Engine::Ref<Engine::Transform> LevelParent() const { return _levelParent; }
    const SpawnedObjects& Sections() const { return _spawnedObjects; }  // with intro and checkpoints, in the order of the path
    Engine::Ref<Waypoint> StartingWaypoint() const { return _startingWaypoint; }
    bool IsValid() const;  // false if a section has been destroyed, for example with its scene
    void Destroy();        // destroys the level's scene objects immediately

    const std::vector<WaypointChain>& WaypointChains() const { return _waypointChains; }
    const WaypointChain& CurrentWaypointChain() const;
    int WaypointCount() const { return static_cast<int>(_waypointToIndex.size()); }  // does not count the intro
    int CheckpointCount() const;
    int LastPassedCheckpointIndex() const { return _lastPassedCheckpointIndex; }  // index in WaypointChains()
    // Returns the waypoint where the hero begins the run: at the saved checkpoint, or at the start of the level. Stays the same when he
    // passes further checkpoints.
    Engine::Ref<Waypoint> LastPassedCheckpointWaypoint() const { return _lastPassedCheckpointWaypoint; }
    int GetCheckpointIndexByWaypoint(const Waypoint& waypoint) const;
    // Updates LastPassedCheckpointIndex(). Returns the chain of waypoints that the hero has completed, or null if he began the run at this
    // checkpoint.
    const WaypointChain* OnCheckpointPassed(const Waypoint& checkpointWaypoint);
    void GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const;

    // GetStateSO() returns the state that is saved at a checkpoint. ApplyLevelStateSO() restores a saved state and moves the hero to the
    // saved checkpoint. If the state is null or belongs to another level, the hero is moved to the start of the level.
    std::shared_ptr<LevelStateSO> GetStateSO() const;
    void ApplyLevelStateSO(const std::shared_ptr<LevelStateSO>& state, Characters::Hero::HeroCharacterController& hero);
    static WaypointStateSO GetWaypointStateSO(Waypoint& waypoint);
    // Kills and hides the characters who were already dead when the state was saved. Bosses stay alive.
    static void ApplyWaypointStateSO(Waypoint& waypoint, const WaypointStateSO& state);

    int GetNumEnemiesKilled() const;
    // The player receives the collected currencies when he wins the level, and then ClearCollectedCurrencies() is called. After this call,
    // CollectCurrency() does nothing, and GetCollectedCurrenciesAsReward() returns null.
    void CollectCurrency(const Orvik::CurrencySystem::CurrencyAmountInt& amount);
    std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance> GetCollectedCurrenciesAsReward() const;
    void ClearCollectedCurrencies() { _collectedCurrencies.reset(); }

private:
    void RestoreState(const LevelStateSO& state);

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
