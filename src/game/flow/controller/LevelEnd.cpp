#include "game/flow/controller/LevelEnd.h"

#include "engine/audio/AudioManager.h"
#include "engine/motion/TransformTweens.h"
#include "engine/render/ParticleSystem.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Gameplay::GameState;

namespace Kelmar::Level {

void LevelEnd::Describe(TypeBuilder<LevelEnd>& type) {
    type.Base<Component>()
        .Field<&LevelEnd::EndReachedWaypoint>("EndReachedWaypoint")
        .Field<&LevelEnd::ShowSuccessWindowWaypoint>("ShowSuccessWindowWaypoint")
        .Field<&LevelEnd::_IsVendor>("_IsVendor")
        .Field<&LevelEnd::FinishLine>("FinishLine")
        .Field<&LevelEnd::finishSparks>("finishSparks");
}
Gameplay::GameplayManager* LevelEnd::GameplayManager() { return Orvik::Core::AGame::Service<Gameplay::GameplayManager>(); }
void LevelEnd::OnStart() {
    EndReachedWaypoint->SignalOnWaypointPassed.AddListener({this, &LevelEnd::OnEndReached});
    ShowSuccessWindowWaypoint->SignalOnWaypointPassed.AddListener({this, &LevelEnd::ShowSuccessWindow});
}

void LevelEnd::OnEndReached() {
    if (GameState::Current() != &GameState::Playing()) return;

    // The level is won. The success window opens later, when the hero passes ShowSuccessWindowWaypoint.
    GameState::Won().HasVendor = _IsVendor;
    GameState::SetState(GameState::Won());
    _successContext = GameplayManager()->OnLevelEndReached();
    PlayFinishEffects();
}
void LevelEnd::PlayFinishEffects() {
    if (finishSparks) finishSparks->Play();
    if (!FinishLine) return;

    // Turn the finish line once, and then stop the sparks.
    constexpr Vec3 fullTurn(0, -360, 0);  // in degrees
    constexpr float turnSeconds = 0.5f;
    Tweens::RotateBy(*FinishLine, fullTurn, turnSeconds).SetEase(Ease::OutCubic).OnComplete({this, &LevelEnd::StopSparks});
    AudioManager::Play("new_outfit");
}
void LevelEnd::StopSparks() {
    if (finishSparks) finishSparks->Stop();
}
void LevelEnd::ShowSuccessWindow() {
    if (!_successContext) return;
    GameplayManager()->OpenLevelSuccessWindow(std::move(_successContext));
}

}  // namespace Kelmar::Level
