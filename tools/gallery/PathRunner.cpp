#include "tools/gallery/PathRunner.h"

#include "engine/core/TypeBuilder.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Entities::TimeScale::TimeScaleManager;

void PathRunner::Describe(TypeBuilder<PathRunner>& type) {
    type.Base<Component>().Field<&PathRunner::_Hero>("_Hero").Field<&PathRunner::_Start>("_Start");
}
PathRunner::PathRunner() = default;
PathRunner::~PathRunner() = default;

void PathRunner::OnStart() { _playback = std::make_unique<Kelmar::Level::LevelSequencePlayback>(*_Hero, *_Start); }
void PathRunner::OnFrame() { _playback->TryUpdate(TimeScaleManager::DeltaTime()); }
