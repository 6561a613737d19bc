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

// Keeps everybody who matters in the picture: whom the present stretch of the path is about joins the hero in the camera's group and
// leaves it when he is dead or when the stretch is over. A boss stays until the next level; a view of its own shows him while the hero is
// still on his way, and when he ends. It also shows a hostage who was hit, and whoever shoots the hero, however far away he stands.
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
    void Focus(Engine::Transform& transform, bool autoRemove, float weight, float radius);
    void FlushFocusedTransforms();

    void OnBossSpawned(BossCharacterController& boss);
    void OnBossFightStarted(const Events::EventBossFightStarted&);
    void OnBossDied(BossCharacterController& boss);
    void OnBossFinished(BossCharacterController& boss);
    void OnHostageDown(HostageCharacterController& hostage);
    Engine::Routine ShowEntrance();
    Engine::Routine ShowEnd(Engine::Ref<Engine::Transform> boss);
    void ShowAlone(Engine::Transform* character);  // none: back to the hero

    Engine::Ref<Engine::TargetGroup> cameraTargetGroup, _BossGroup;
    Engine::Ref<Engine::VirtualCamera> _BossView;                  // none: a boss is always seen from where the hero is seen
    float _bossEntranceDelay = 0.5f, _bossEntranceSeconds = 1.6f;  // after the fight's start
    float _bossEntranceCloseness = 0.4f;  // how much of the view's width the camera comes nearer meanwhile; less on wide screens
    float _bossEndSeconds = 3.3f;         // the blasts and their smoke; then the hero is seen, too
    float _fallenBossRadius = 2.4f;       // from his feet to his crown
    Engine::Ref<Engine::Transform> _boss, _shownAlone;
    Engine::RoutineHandle _bossViewRoutine;
    float enemyWeight = 1, enemyRadius = 1, enemyFadeInDuration = 0.3f, enemyFadeOutDuration = 0.3f;
    float pointOfInterestWeight = 1, pointOfInterestRadius = 1;
    std::vector<FocusedTransform> _focusedTransforms;
};

class WaypointVirtualCameraActivator : public Engine::Component {  // another view once the hero has passed the waypoint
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
