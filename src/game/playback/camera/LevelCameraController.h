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
class Waypoint;
}

namespace Kelmar {
class BossCharacterController;
class HostageCharacterController;

// Keeps everyone who matters in the picture. The enemies and points of interest of the current segment join the hero in the camera's
// target group, and leave it when they die or the segment ends; a boss stays until the next level. A second virtual camera shows a boss
// alone when his fight starts and when he dies, and a hostage whose death has lost the level. When an enemy shoots the hero, the camera
// shows both, however far apart they are.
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

    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& evt);
    void OnEnemyKilled(const Events::EventEnemyKilled& evt);
    void OnAllEnemiesInSegmentKilled(const Events::EventAllEnemiesInLevelSegmentKilled&) { FlushFocusedTransforms(); }
    void OnLevelFailed(const Events::EventLevelFailed&);
    void OnNewLevelLoaded(Level::Waypoint& waypoint);
    void AddFocusedTransform(Engine::Transform& transform, bool autoRemove, float weight, float radius);
    void FlushFocusedTransforms();

    void OnBossSpawned(BossCharacterController& boss);
    void OnBossFightStarted(const Events::EventBossFightStarted&);
    void OnBossDied(BossCharacterController& boss);
    void OnBossFinished(BossCharacterController& boss);
    void OnHostageDown(HostageCharacterController& hostage);
    Engine::Routine ShowBossEntrance();
    Engine::Routine ShowBossDeath(Engine::Ref<Engine::Transform> boss);
    void SetSoloTarget(Engine::Transform* character);  // null: back to the hero

    Engine::Ref<Engine::TargetGroup> cameraTargetGroup, _BossGroup;
    Engine::Ref<Engine::VirtualCamera> _BossView;                  // optional; shows a boss or a hostage alone
    float _bossEntranceDelay = 0.5f, _bossEntranceSeconds = 1.6f;  // delay after the start of the fight; duration
    float _bossEntranceZoom = 0.4f;  // zoom at the end of the entrance: 0.4 shows 40 % less; reduced on wide screens
    float _bossDeathSeconds = 3.3f;  // how long a dying boss is shown alone: the explosions and their smoke
    float _fallenBossRadius = 2.4f;  // his height, so that the camera shows all of him
    Engine::Ref<Engine::Transform> _boss, _soloTarget;
    Engine::RoutineHandle _bossViewRoutine;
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
