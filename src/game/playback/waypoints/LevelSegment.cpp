#include "game/playback/waypoints/LevelSegment.h"

#include <algorithm>

#include "framework/core/game/KelmarGame.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/playback/waypoints/Waypoint.h"

namespace Kelmar::Level {
namespace {

template <class Event> void TriggerEvent(LevelSegment& segment) {
    auto* bus = Orvik::Core::AGame::Service<Orvik::Core::Events::EventAggregator>();
    if (bus) bus->Trigger(Event{.Segment = &segment});  // PointOfFailurePreprocessor also works without a game, and then there is no bus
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
    TriggerEvent<Events::EventLevelSegmentEntered>(*this);
    EndWaypoint->OnEnterSegment();
}
void LevelSegment::OnExit() {
    TriggerEvent<Events::EventLevelSegmentWillExit>(*this);
    EndWaypoint->OnExitSegment();
}
void LevelSegment::OnAllEnemiesKilled() {
    TriggerEvent<Events::EventAllEnemiesInLevelSegmentKilled>(*this);
    EndWaypoint->OnAllEnemiesInSegmentKilled();
}

}  // namespace Kelmar::Level
