#include "game/flow/controller/CheckpointController.h"

#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/ui/states/Toggles.h"
#include "game/flow/states/GameState.h"
#include "game/playback/waypoints/BreakableWall.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Gameplay::GameState;

namespace Kelmar::Level::Chechpoints {

void CheckpointController::Describe(TypeBuilder<CheckpointController>& type) {
    type.Base<Component>()
        .Field<&CheckpointController::usedStateToggle>("usedStateToggle")
        .Field<&CheckpointController::triggerWaypoint>("triggerWaypoint");
}
void CheckpointController::OnStart() {
    if (triggerWaypoint) triggerWaypoint->SignalOnWaypointPassed.AddListener({this, &CheckpointController::OnCheckpointPassed});
}
void CheckpointController::OnCheckpointPassed() {
    if (GameState::Current() != &GameState::Playing()) return;
    KelmarGame::EventAggregator().Trigger(EventCheckpointPassed{.CheckpointWaypoint = triggerWaypoint});
    BreakableWall::Break(usedStateToggle.Get(), GetTransform().Position());
}

}  // namespace Kelmar::Level::Chechpoints
