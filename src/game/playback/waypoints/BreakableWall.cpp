#include "game/playback/waypoints/BreakableWall.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Type.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "framework/ui/states/Toggles.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Gameplay::GameState;

namespace Kelmar::Level {

static constexpr bool BrokenState = true;  // the state of the toggle that shows the broken wall

void BreakableWall::Describe(TypeBuilder<BreakableWall>& type) {
    type.Base<Component>().Field<&BreakableWall::_Wall>("_Wall").Field<&BreakableWall::_Waypoint>("_Waypoint");
}
void BreakableWall::OnStart() {
    _Waypoint->SignalOnWaypointPassed.AddListener({this, &BreakableWall::OnWaypointPassed});
    if (!_Wall || !WasPassedBeforeStart()) return;
    _Wall->SetState(BrokenState);
    // Remove the particles of falling bricks that SetState() has started.
    std::vector<ParticleSystem*> particleSystems;
    _Wall->GetSceneObject().GetAllInTree(particleSystems);
    for (ParticleSystem* particleSystem : particleSystems) particleSystem->SetParticles({});
}
bool BreakableWall::WasPassedBeforeStart() const {
    const auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    const RuntimeLevelInstance* level = gameplay ? gameplay->CurrentLevelInstance() : nullptr;
    const Waypoint* waypoint = level ? level->LastPassedCheckpointWaypoint().Get() : nullptr;
    while (waypoint && waypoint != _Waypoint.Get()) waypoint = waypoint->PreviousWaypoint();
    return waypoint != nullptr;
}
void BreakableWall::OnWaypointPassed() {
    const bool isPlaying = GameState::Current() == &GameState::Playing();
    if (_Wall && isPlaying) Break(_Wall.Get(), _Wall->GetTransform().Position());
}
void BreakableWall::Break(Orvik::StateControls::Toggle::ToggleState* wall, Vec3 position) {
    if (wall) wall->SetState(BrokenState);
    if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
    AudioManager::Play("wallbreak", {.Position = SoundPosition::At(position)});
}

}  // namespace Kelmar::Level
