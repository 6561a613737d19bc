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

// A built level until it is destroyed. Its path is cut into chains: each checkpoint begins one, and so does the level's end. The intro
// belongs to none.
class RuntimeLevelInstance {
public:
    using Identifier = std::shared_ptr<const Identification::ILevelIdentifier>;
    using Record = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;
    using LevelStateSO = Definitions::World::SaveDataTypes::LevelStateSO;
    using WaypointStateSO = Definitions::World::SaveDataTypes::WaypointStateSO;
    using SpawnedObjects = std::vector<Engine::Ref<Engine::SceneObject>>;

    RuntimeLevelInstance(Identifier identifier, Record levelInstanceSO, Engine::Ref<Engine::Transform> levelParent,
                         SpawnedObjects spawnedObjects, Engine::Ref<Waypoint> startingWaypoint, std::vector<WaypointChain> waypointChains);
    ~RuntimeLevelInstance();

    const Identifier& LevelIdentifier() const { return _levelIdentifier; }
    const Record& LevelInstanceSO() const { return _levelInstanceSO; }
    Engine::Ref<Engine::Transform> LevelParent() const { return _levelParent; }
    const SpawnedObjects& Sections() const { return _spawnedObjects; }  // all of them, in the order of the path
    Engine::Ref<Waypoint> StartingWaypoint() const { return _startingWaypoint; }
    bool IsValid() const;  // false once a section is gone, as when its scene was left
    void Destroy();        // at once; the object itself stays readable

    const std::vector<WaypointChain>& WaypointChains() const { return _waypointChains; }
    const WaypointChain& CurrentWaypointChain() const;
    int WaypointCount() const { return static_cast<int>(_waypointToIndex.size()); }  // without the intro's
    int CheckpointCount() const;
    int LastPassedCheckpointIndex() const { return _lastPassedCheckpointIndex; }                          // of its chain
    Engine::Ref<Waypoint> LastPassedCheckpointWaypoint() const { return _lastPassedCheckpointWaypoint; }  // where a run begins
    int GetCheckpointIndexByWaypoint(const Waypoint& waypoint) const;
    void OnCheckpointPassed(const Waypoint& checkpointWaypoint);  // runs go on beginning where they did
    void GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const;

    // What the last checkpoint saves. It is restored only into the same level; else, or without one, the hero stands at the beginning.
    std::shared_ptr<LevelStateSO> GetStateSO() const;
    void ApplyLevelStateSO(const std::shared_ptr<LevelStateSO>& state, Characters::Hero::HeroCharacterController& hero);
    static WaypointStateSO GetWaypointStateSO(Waypoint& waypoint);
    static void ApplyWaypointStateSO(Waypoint& waypoint, const WaypointStateSO& state);  // bosses live again

    int GetNumEnemiesKilled() const;
    // Found in the level and paid at its end. Once they are cleared, nothing more is collected.
    void CollectCurrency(const Orvik::CurrencySystem::CurrencyAmountInt& amount);
    std::shared_ptr<Orvik::Rewards::Interface::IRewardInstance> GetCollectedCurrenciesAsReward() const;  // none: cleared
    void ClearCollectedCurrencies() { _collectedCurrencies.reset(); }

private:
    const Identifier _levelIdentifier;
    const Record _levelInstanceSO;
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
