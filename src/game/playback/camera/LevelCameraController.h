#pragma once
#include <vector>

#include "engine/core/Routine.h"
#include "engine/scene/Component.h"
#include "game/flow/events/GameplayEvents.h"

namespace Engine {
class TargetGroup;
class VirtualCamera;
}  // namespace Engine
namespace Kelmar::Level {
class AimingSequence;
class Waypoint;
}  // namespace Kelmar::Level

namespace Kelmar {
class BossCharacterController;
class HostageCharacterController;

// Selects what the camera shows during a level, by changing the target group of the level's virtual camera. A second virtual camera can
// show a single boss or hostage.
class LevelCameraController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelCameraController>& type);

protected:
    void OnStart() override;

private:
    struct FocusedTransform {
        Engine::Ref<Engine::Transform> Transform;
        bool AutoRemoveOnSegmentEnd;
    };

    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& event);
    void OnEnemyKilled(const Events::EventEnemyKilled& event);
    void OnAllEnemiesInSegmentKilled(const Events::EventAllEnemiesInLevelSegmentKilled&) { FlushFocusedTransforms(); }
    void OnLevelFailed(const Events::EventLevelFailed&);
    void OnNewLevelLoaded(Level::Waypoint& waypoint);
    void FocusOnTargets(const Level::AimingSequence& aimingSequence);
    void AddFocusedTransform(const FocusedTransform& target, float weight, float radius);
    void FlushFocusedTransforms();

    void OnBossSpawned(BossCharacterController& boss);
    void OnBossFightStarted(const Events::EventBossFightStarted&);
    void OnBossDied(BossCharacterController& boss);
    void OnBossFinished(BossCharacterController& boss);
    void OnHostageDown(HostageCharacterController& hostage);
    Engine::Routine ShowBossEntrance();
    Engine::Routine ShowBossDeath(Engine::Ref<Engine::Transform> boss);
    void SetSoloTarget(Engine::Transform* character, float radius = 2);  // shows this character alone; null returns to the level's camera

    Engine::Ref<Engine::TargetGroup> cameraTargetGroup;
    Engine::Ref<Engine::TargetGroup> _BossGroup;   // optional; contains the character that _BossView shows
    Engine::Ref<Engine::VirtualCamera> _BossView;  // optional; shows a boss or a hostage alone
    float _bossEntranceDelay = 0.5f;               // seconds between the start of the fight and the boss's entrance
    float _bossEntranceSeconds = 1.6f;             // maximum time for which the entrance shows the boss alone
    float _bossEntranceZoom = 0.3f;                // strongest zoom of the entrance: 0.3 shows 30 % less; weaker on wide screens
    float _bossDeathSeconds = 3.3f;                // how long a dying boss is shown alone
    float _fallenBossRadius = 2.4f;                // radius of a dead boss in the target group; at least his height, because he lies flat
    Engine::Ref<Engine::Transform> _boss, _soloTarget;
    Engine::RoutineHandle _bossViewRoutine;  // shows the boss's entrance or death
    float enemyWeight = 1, enemyRadius = 1, enemyFadeInDuration = 0.3f, enemyFadeOutDuration = 0.3f;
    float pointOfInterestWeight = 1, pointOfInterestRadius = 1;
    std::vector<FocusedTransform> _focusedTransforms;
};

// Changes the priority of a virtual camera when the hero has passed a waypoint.
class WaypointVirtualCameraActivator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WaypointVirtualCameraActivator>& type);

protected:
    void OnWake() override;

private:
    void OnWaypointPassed();

    Engine::Ref<Level::Waypoint> parentWaypoint;
    Engine::Ref<Engine::VirtualCamera> virtualCamera;
    int cameraPriorityToSetOnWaypointPassed = 100;
};

}  // namespace Kelmar
