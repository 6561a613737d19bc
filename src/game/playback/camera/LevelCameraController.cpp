#include "game/playback/camera/LevelCameraController.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/characters/HostageCharacterController.h"
#include "game/playback/waypoints/LevelSegment.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar {

void LevelCameraController::Describe(TypeBuilder<LevelCameraController>& type) {
    type.Base<Component>()
        .Field<&LevelCameraController::cameraTargetGroup>("cameraTargetGroup")
        .Field<&LevelCameraController::_BossView>("_BossView")
        .Field<&LevelCameraController::_BossGroup>("_BossGroup")
        .Field<&LevelCameraController::_bossEntranceDelay>("bossEntranceDelay")
        .Field<&LevelCameraController::_bossEntranceSeconds>("bossEntranceSeconds")
        .Field<&LevelCameraController::_bossEntranceZoom>("bossEntranceCloseness")
        .Field<&LevelCameraController::_bossDeathSeconds>("bossEndSeconds")
        .Field<&LevelCameraController::_fallenBossRadius>("fallenBossRadius")
        .Field<&LevelCameraController::enemyWeight>("enemyWeight")
        .Field<&LevelCameraController::enemyRadius>("enemyRadius")
        .Field<&LevelCameraController::enemyFadeInDuration>("enemyFadeInDuration")
        .Field<&LevelCameraController::enemyFadeOutDuration>("enemyFadeOutDuration")
        .Field<&LevelCameraController::pointOfInterestWeight>("pointOfInterestWeight")
        .Field<&LevelCameraController::pointOfInterestRadius>("pointOfInterestRadius");
}
void LevelCameraController::OnStart() {
    auto& events = KelmarGame::EventAggregator();
    events.Register<Events::EventLevelSegmentEntered>({this, &LevelCameraController::OnLevelSegmentEntered});
    events.Register<Events::EventEnemyKilled>({this, &LevelCameraController::OnEnemyKilled});
    events.Register<Events::EventAllEnemiesInLevelSegmentKilled>({this, &LevelCameraController::OnAllEnemiesInSegmentKilled});
    events.Register<Events::EventLevelFailed>({this, &LevelCameraController::OnLevelFailed});
    events.Register<Events::EventBossFightStarted>({this, &LevelCameraController::OnBossFightStarted});
    auto& manager = Orvik::Core::AGame::RequiredService<Gameplay::GameplayManager>();
    manager.SignalNewLevelLoaded.AddListener({this, &LevelCameraController::OnNewLevelLoaded});
    manager.SignalBossSpawned.AddListener({this, &LevelCameraController::OnBossSpawned});
    manager.SignalBossDied.AddListener({this, &LevelCameraController::OnBossDied});
    manager.SignalBossFinished.AddListener({this, &LevelCameraController::OnBossFinished});
    manager.SignalHostageDown.AddListener({this, &LevelCameraController::OnHostageDown});
}
void LevelCameraController::OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& event) {
    if (Gameplay::GameState::Current() == &Gameplay::GameState::Failed()) return;
    FlushFocusedTransforms();
    const Ref<Level::Waypoint> endWaypoint = event.Segment->EndWaypoint;
    if (endWaypoint && endWaypoint->IsAimingSequenceEnabled()) FocusOnTargets(endWaypoint->AimingSequence());
}
void LevelCameraController::FocusOnTargets(const Level::AimingSequence& aimingSequence) {
    for (const Ref<BaseNonPlayerCharacterController>& character : aimingSequence.LinkedEnemies()) {
        if (!character) continue;
        const bool isBoss = character->IsBoss();  // a boss stays in view when the next segment begins
        AddFocusedTransform({.Transform = &character->GetTransform(), .AutoRemoveOnSegmentEnd = !isBoss}, enemyWeight, enemyRadius);
    }
    for (const Ref<Transform>& point : aimingSequence.PointsOfInterest()) {
        if (!point) continue;
        AddFocusedTransform({.Transform = point, .AutoRemoveOnSegmentEnd = true}, pointOfInterestWeight, pointOfInterestRadius);
    }
}
void LevelCameraController::AddFocusedTransform(const FocusedTransform& target, float weight, float radius) {
    const auto isTarget = [&](const FocusedTransform& focused) { return focused.Transform == target.Transform; };
    const bool isAlreadyFocused = std::ranges::any_of(_focusedTransforms, isTarget);
    if (isAlreadyFocused) return;
    _focusedTransforms.push_back(target);
    cameraTargetGroup->Add(target.Transform, weight, radius, enemyFadeInDuration);
}
void LevelCameraController::OnEnemyKilled(const Events::EventEnemyKilled& event) {
    if (event.Enemy->IsBoss()) return;
    const Ref<Transform> enemy = &event.Enemy->GetTransform();
    cameraTargetGroup->Remove(enemy, enemyFadeOutDuration);
    std::erase_if(_focusedTransforms, [&](const FocusedTransform& focused) { return focused.Transform == enemy; });
}
void LevelCameraController::FlushFocusedTransforms() {
    std::erase_if(_focusedTransforms, [this](const FocusedTransform& focused) {
        const bool shouldRemove = !focused.Transform || focused.AutoRemoveOnSegmentEnd;
        if (shouldRemove) cameraTargetGroup->Remove(focused.Transform, enemyFadeOutDuration);
        return shouldRemove;
    });
}
void LevelCameraController::OnNewLevelLoaded(Level::Waypoint&) {
    cameraTargetGroup->RemoveDestroyed();
    _focusedTransforms.clear();
    _bossViewRoutine.Stop();
    SetSoloTarget(nullptr);
    auto* view = GetSceneObject().FindUpwards<VirtualCamera>();
    if (!view) return;
    view->SetFitsWholeGroup(false);
    view->SkipNextBlend();
}
void LevelCameraController::OnLevelFailed(const Events::EventLevelFailed&) {
    if (auto* view = GetSceneObject().FindUpwards<VirtualCamera>()) view->SetFitsWholeGroup(true);
}
void LevelCameraController::OnBossSpawned(BossCharacterController& boss) { _boss = &boss.GetTransform(); }
void LevelCameraController::OnBossFightStarted(const Events::EventBossFightStarted&) {
    if (_BossView) _bossViewRoutine = StartRoutine(ShowBossEntrance());
}
// Reduces the zoom on screens wider than TallAspect, where the full zoom could cut off the boss's head.
static float LimitZoomToScreen(float zoom) {
    constexpr float TallAspect = 9 / 16.f;
    const Ref<Camera> camera = Camera::Main();
    const float aspect = camera ? camera->Aspect() : TallAspect;
    return zoom * std::min(TallAspect / aspect, 1.f);
}
Routine LevelCameraController::ShowBossEntrance() {
    co_await Seconds(_bossEntranceDelay);
    SetSoloTarget(_boss.Get());
    const float finalZoom = LimitZoomToScreen(_bossEntranceZoom);

    // Zoom in on the boss. Stop early as soon as an aiming sequence has added targets that the camera must show.
    for (float elapsed = 0; elapsed < _bossEntranceSeconds; elapsed += Time::Delta()) {
        const bool hasOtherTargets = !_focusedTransforms.empty();
        if (hasOtherTargets) break;
        _BossView->SetExtraZoom(finalZoom * Math::SmoothStep(0, 1, elapsed / _bossEntranceSeconds));
        co_await NextFrame{};
    }
    SetSoloTarget(nullptr);
}
void LevelCameraController::OnBossDied(BossCharacterController& boss) {
    if (Gameplay::GameState::Current() == &Gameplay::GameState::Failed()) return;  // after a failure, the camera does not turn to the boss
    _bossViewRoutine.Stop();
    _bossViewRoutine = StartRoutine(ShowBossDeath(&boss.GetTransform()));
}
Routine LevelCameraController::ShowBossDeath(Ref<Transform> boss) {
    constexpr float Radius = 3.7f;  // leaves enough space beside the boss for his fall
    SetSoloTarget(boss.Get(), Radius);
    co_await Seconds(_bossDeathSeconds);
    cameraTargetGroup->Add(boss, enemyWeight, _fallenBossRadius);
    SetSoloTarget(nullptr);
}
void LevelCameraController::OnBossFinished(BossCharacterController&) { SetSoloTarget(nullptr); }
void LevelCameraController::OnHostageDown(HostageCharacterController& hostage) {
    if (Gameplay::GameState::Current() == &Gameplay::GameState::Failed()) SetSoloTarget(&hostage.GetTransform());
}
void LevelCameraController::SetSoloTarget(Transform* character, float radius) {
    constexpr int LowPriority = -1, HighPriority = 50;
    constexpr float Weight = 1;
    if (!_BossView || !_BossGroup) return;
    VirtualCamera& soloView = *_BossView;
    TargetGroup& soloGroup = *_BossGroup;

    // Replace the previous character in the group that soloView frames.
    if (_soloTarget) soloGroup.Remove(_soloTarget);
    soloGroup.RemoveDestroyed();
    if (character) soloGroup.Add(character, Weight, radius);
    _soloTarget = character;

    // The camera uses the view with the highest priority. Without a character, it returns to its normal view.
    soloView.SetExtraZoom(0);
    soloView.SetPriority(character ? HighPriority : LowPriority);
}

void WaypointVirtualCameraActivator::Describe(TypeBuilder<WaypointVirtualCameraActivator>& type) {
    type.Base<Component>()
        .Field<&WaypointVirtualCameraActivator::parentWaypoint>("parentWaypoint")
        .Field<&WaypointVirtualCameraActivator::virtualCamera>("virtualCamera")
        .Field<&WaypointVirtualCameraActivator::cameraPriorityToSetOnWaypointPassed>("cameraPriorityToSetOnWaypointPassed");
}
void WaypointVirtualCameraActivator::OnWake() {
    parentWaypoint->SignalOnWaypointPassed.AddListener({this, &WaypointVirtualCameraActivator::OnWaypointPassed});
}
void WaypointVirtualCameraActivator::OnWaypointPassed() {
    if (virtualCamera) virtualCamera->SetPriority(cameraPriorityToSetOnWaypointPassed);
}

}  // namespace Kelmar
