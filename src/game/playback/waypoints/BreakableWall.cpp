#include "game/playback/waypoints/BreakableWall.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Type.h"
#include "engine/scene/Transform.h"
#include "framework/ui/states/Toggles.h"
#include "game/flow/states/GameState.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Gameplay::GameState;

namespace Kelmar::Level {

void BreakableWall::Describe(TypeBuilder<BreakableWall>& type) {
    type.Base<Component>().Field<&BreakableWall::_Wall>("_Wall").Field<&BreakableWall::_Waypoint>("_Waypoint");
}
void BreakableWall::OnStart() { _Waypoint->SignalOnWaypointPassed.AddListener({this, &BreakableWall::OnWaypointPassed}); }
void BreakableWall::OnWaypointPassed() {
    if (_Wall && GameState::Current() == &GameState::Playing()) Break(_Wall.Get(), _Wall->GetTransform().Position());
}
void BreakableWall::Break(Orvik::StateControls::Toggle::ToggleState* wall, Vec3 place) {
    if (wall) wall->SetState(true);
    if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
    AudioManager::Play("wallbreak", {.Place = SoundPlace::At(place)});
}

}  // namespace Kelmar::Level
