#include "game/flow/levels/RuntimeLevelInstance.h"

#include <algorithm>
#include <unordered_set>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointChain.h"

using namespace Engine;

namespace Kelmar::Level {
namespace {

// Returns the enemies and hostages in the waypoint's aiming sequence. Returns an empty list if this sequence is disabled.
std::span<const Ref<BaseNonPlayerCharacterController>> TargetsOf(Waypoint& waypoint) {
    if (!waypoint.IsAimingSequenceEnabled()) return {};
    return waypoint.AimingSequence().LinkedEnemies();
}

}  // namespace

RuntimeLevelInstance::RuntimeLevelInstance(Identifier identifier, LevelRecord levelRecord, Ref<Transform> levelParent,
                                           SpawnedObjects spawnedObjects, Ref<Waypoint> startingWaypoint,
                                           std::vector<WaypointChain> waypointChains)
    : _levelIdentifier(std::move(identifier)),
      _levelInstanceSO(std::move(levelRecord)),
      _levelParent(levelParent),
      _spawnedObjects(std::move(spawnedObjects)),
      _startingWaypoint(startingWaypoint),
      _waypointChains(std::move(waypointChains)),
      _lastPassedCheckpointWaypoint(startingWaypoint) {
    for (std::size_t chainIndex = 0; chainIndex < _waypointChains.size(); ++chainIndex) {
        for (const Ref<Waypoint>& waypoint : _waypointChains[chainIndex].Waypoints) {
            _waypointToIndex.emplace(waypoint.Get(), WaypointCount());
            _waypointToChainIndex.emplace(waypoint.Get(), static_cast<int>(chainIndex));
        }
    }
}
RuntimeLevelInstance::~RuntimeLevelInstance() = default;

bool RuntimeLevelInstance::IsValid() const {
    return !_spawnedObjects.empty() &&
           std::all_of(_spawnedObjects.begin(), _spawnedObjects.end(), [](const auto& object) { return bool(object); });
}
void RuntimeLevelInstance::Destroy() {
    for (auto object = _spawnedObjects.rbegin(); object != _spawnedObjects.rend(); ++object) DestroyNow(*object);
    _spawnedObjects.clear();
    if (_levelParent) DestroyNow(Ref(&_levelParent->GetSceneObject()));
}

int RuntimeLevelInstance::CheckpointCount() const { return static_cast<int>(_waypointChains.size()) - 1; }
const WaypointChain& RuntimeLevelInstance::CurrentWaypointChain() const {
    return _waypointChains[static_cast<std::size_t>(std::clamp(_lastPassedCheckpointIndex, 0, CheckpointCount()))];
}
int RuntimeLevelInstance::GetCheckpointIndexByWaypoint(const Waypoint& waypoint) const {
    const auto found = _waypointToChainIndex.find(&waypoint);
    return found == _waypointToChainIndex.end() ? 0 : found->second;
}
const WaypointChain* RuntimeLevelInstance::OnCheckpointPassed(const Waypoint& checkpointWaypoint) {
    const WaypointChain& previousChain = CurrentWaypointChain();
    _lastPassedCheckpointIndex = GetCheckpointIndexByWaypoint(checkpointWaypoint);
    const bool isChainCompleted = &CurrentWaypointChain() != &previousChain;
    return isChainCompleted ? &previousChain : nullptr;
}
void RuntimeLevelInstance::GetCheckpointProgress(int& lastPassedCheckpointIndex, int& numCheckpointsInLevel) const {
    lastPassedCheckpointIndex = _lastPassedCheckpointIndex;
    numCheckpointsInLevel = CheckpointCount();
}

// Saves WaypointCount() waypoints, beginning with the intro. WaypointCount() does not count the intro, so the last waypoints of the path
// are not saved.
std::shared_ptr<RuntimeLevelInstance::LevelStateSO> RuntimeLevelInstance::GetStateSO() const {
    std::vector<WaypointStateSO> states;
    Ref<Waypoint> waypoint = _startingWaypoint;
    while (waypoint && static_cast<int>(states.size()) < WaypointCount()) {
        states.push_back(GetWaypointStateSO(*waypoint));
        waypoint = waypoint->NextWaypoint();
    }
    const auto currencies = _collectedCurrencies ? _collectedCurrencies : std::make_shared<LevelStateSO::Currencies>();
    return std::make_shared<LevelStateSO>(_lastPassedCheckpointIndex, std::move(states), currencies, _levelInstanceSO->GetChecksum());
}
RuntimeLevelInstance::WaypointStateSO RuntimeLevelInstance::GetWaypointStateSO(Waypoint& waypoint) {
    WaypointStateSO::KilledStates killed;
    for (const auto& target : TargetsOf(waypoint)) killed.push_back(!target || target->IsMarkedForDeath());
    return killed.empty() ? WaypointStateSO() : WaypointStateSO(std::move(killed));
}

void RuntimeLevelInstance::ApplyLevelStateSO(const std::shared_ptr<LevelStateSO>& state, Characters::Hero::HeroCharacterController& hero) {
    const bool isStateOfThisLevel = state && state->LevelChecksum() == _levelInstanceSO->GetChecksum();
    if (isStateOfThisLevel) RestoreState(*state);
    hero.GetTransform().SetPosition(_lastPassedCheckpointWaypoint->GetTransform().Position());
}
void RuntimeLevelInstance::RestoreState(const LevelStateSO& state) {
    _collectedCurrencies = std::make_shared<LevelStateSO::Currencies>(state.CollectedCurrencies());

    // Restore the characters at each waypoint. The states are saved in the order of the path.
    Ref<Waypoint> waypoint = _startingWaypoint;
    for (const WaypointStateSO& waypointState : state.WaypointStates()) {
        if (!waypoint) break;
        ApplyWaypointStateSO(*waypoint, waypointState);
        waypoint = waypoint->NextWaypoint();
    }

    // The hero starts at the beginning of the chain that he had reached.
    _lastPassedCheckpointIndex = std::clamp(state.ReachedCheckpointIndex(), 0, CheckpointCount());
    const WaypointChain& reachedChain = _waypointChains[static_cast<std::size_t>(_lastPassedCheckpointIndex)];
    _lastPassedCheckpointWaypoint = reachedChain.Waypoints.front();
}
static void RemoveKilledTarget(BaseNonPlayerCharacterController& target) {
    // Deactivate the target first, so that Die() shows no effects and drops no weapon.
    target.MarkForDeath();
    target.GetSceneObject().SetActive(false);
    target.Die();
}
void RuntimeLevelInstance::ApplyWaypointStateSO(Waypoint& waypoint, const WaypointStateSO& state) {
    if (!state.EnemyKilledStates()) return;

    // The list contains a flag for each target of the waypoint. An update of the game may have changed the number of
    // targets, so ignore flags without a target and targets without a flag.
    const WaypointStateSO::KilledStates& killedFlags = *state.EnemyKilledStates();
    const auto targets = TargetsOf(waypoint);
    for (std::size_t i = 0; i < std::min(targets.size(), killedFlags.size()); ++i) {
        const Ref<BaseNonPlayerCharacterController>& target = targets[i];
        if (!killedFlags[i] || !target) continue;
        if (target->IsBoss()) continue;  // the player has to defeat a boss again
        RemoveKilledTarget(*target);
    }
}

int RuntimeLevelInstance::GetNumEnemiesKilled() const {
    std::unordered_set<const EnemyCharacterController*> killedEnemies;  // a set, because an enemy can be the target of several waypoints
    for (const WaypointChain& chain : _waypointChains) {
        for (const Ref<Waypoint>& waypoint : chain.Waypoints) {
            for (const auto& target : TargetsOf(*waypoint)) {
                const auto* enemy = Cast<EnemyCharacterController>(target.Get());
                if (enemy && !enemy->IsAlive()) killedEnemies.insert(enemy);
            }
        }
    }
    return static_cast<int>(killedEnemies.size());
}

void RuntimeLevelInstance::CollectCurrency(const Orvik::CurrencySystem::CurrencyAmountInt& amount) {
    if (!_collectedCurrencies) return;
    const auto existing = std::find_if(_collectedCurrencies->begin(), _collectedCurrencies->end(), [&](const auto& collected) {
        return collected.CurrencyDefinition() == amount.CurrencyDefinition();
    });
    if (existing == _collectedCurrencies->end())
        _collectedCurrencies->push_back(amount);
    else
        *existing = existing->Add(amount);
}
std::shared_ptr<Orvik::Rewards::IRewardInstance> RuntimeLevelInstance::GetCollectedCurrenciesAsReward() const {
    if (!_collectedCurrencies) return nullptr;
    const auto reward = std::make_shared<Orvik::Rewards::MultiRewardInstance>();
    if (!Orvik::Core::AGame::IsServiceRegistered<Orvik::CurrencySystem::Global::ICurrencyManager>()) return reward;
    for (const auto& amount : *_collectedCurrencies)
        reward->AddReward(std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance>(amount));
    return reward;
}

}  // namespace Kelmar::Level
