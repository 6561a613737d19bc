#include "game/playback/waypoints/LevelSegment.h"

#include <algorithm>

#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/playback/waypoints/Waypoint.h"

namespace Kelmar::Level {
namespace {

template <class Event> void Tell(LevelSegment& segment) {  // when a section is authored there is nobody to tell
    if (auto* bus = Orvik::Core::AGame::Service<Orvik::Core::Events::EventAggregator>()) bus->Trigger(Event{.Segment = &segment});
}

}  // namespace

LevelSegment::LevelSegment(Engine::Ref<Waypoint> startWaypoint, Engine::Ref<Waypoint> endWaypoint, float startTime,
                           const LevelSegmentPhaseDurations& phaseDurations)
    : StartWaypoint(startWaypoint),
      EndWaypoint(endWaypoint),
      StartTime(startTime),
      EndTime(startTime + phaseDurations.TotalDuration()),
      Duration(phaseDurations.TotalDuration()),
      PhaseDurations(phaseDurations) {
    if (EndWaypoint) std::ranges::sort(EndWaypoint->RotationFlipControlPoints());
}

void LevelSegment::OnEnter() {
    Tell<Events::EventLevelSegmentEntered>(*this);
    EndWaypoint->OnEnterSegment();
}
void LevelSegment::OnExit() {
    Tell<Events::EventLevelSegmentWillExit>(*this);
    EndWaypoint->OnExitSegment();
}
void LevelSegment::OnAllEnemiesKilled() {
    Tell<Events::EventAllEnemiesInLevelSegmentKilled>(*this);
    EndWaypoint->OnAllEnemiesInSegmentKilled();
}

}  // namespace Kelmar::Level
