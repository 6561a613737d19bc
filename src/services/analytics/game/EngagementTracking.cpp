#include "services/analytics/game/EngagementTracking.h"

#include <algorithm>

#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/sequencing/timers/TimerManager.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/game/EngagementTimeSO.h"

using namespace Engine;
using Orvik::Analytics::IAnalytics;
using Orvik::Core::AGame;

std::optional<std::int64_t> Orvik::Analytics::EngagementTracking::Engagement::Time() {
    const auto* tracker = AGame::Service<IEngagementTimeTracker>();
    return tracker ? tracker->TotalUserEngagement() : std::nullopt;
}

namespace Kelmar::Analytics {

// Stored every half minute: what seems longer is a clock that was set, or a device that slept.
constexpr std::int64_t LongestSpell = 60;

EngagementTimeSO& EngagementTimeTracker::Record() { return Data::SaveData::AppData().EngagementTimeSO(); }
std::int64_t EngagementTimeTracker::GetCurrentTimestamp() const {
    const auto* timers = AGame::Service<Orvik::Timer::ITimerManager>();
    const DateTime now = timers ? timers->GetCurrentUtcDateTime() : DateTime::UtcNow();
    return (now - DateTime::Of(1970, 1, 1)).Ticks / Orvik::Timer::TicksPerSecond;
}
std::int64_t EngagementTimeTracker::TrackingStartTimestamp() const { return Record().TrackingStartTimestamp(); }
std::optional<std::int64_t> EngagementTimeTracker::TotalUserEngagement() const {
    if (!_isInitialized) return {};
    return Record().RecordedTimeSeconds() + Spell();
}
std::int64_t EngagementTimeTracker::Spell() const {
    const std::int64_t start = TrackingStartTimestamp();
    return start > 0 ? std::clamp<std::int64_t>(GetCurrentTimestamp() - start, 0, LongestSpell) : 0;
}
void EngagementTimeTracker::OnStart() { Data::SaveData::DoWhenLoaded({this, &EngagementTimeTracker::Initialize}); }
void EngagementTimeTracker::Initialize() {
    _isInitialized = true;
    BeginTracking();
}
void EngagementTimeTracker::BeginTracking() {
    if (Record().RecordedTimeSeconds() <= 0)
        AGame::WhenService<IAnalytics>().Then({this, [](Ref<IAnalytics> analytics) { analytics->LogEvent("new_user"); }});
    Record().SetTrackingStartTimestamp(GetCurrentTimestamp());
    Data::SaveData::AppData().SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
    if (!_runningAutoSaveRoutine.IsRunning()) _runningAutoSaveRoutine = StartRoutine(AutoSave());
}
void EngagementTimeTracker::OnApplicationPause(bool isPaused) {
    if (!_isInitialized) return;
    if (isPaused)
        Commit(false);
    else
        BeginTracking();
}
void EngagementTimeTracker::Commit(bool goOn) {
    Record().SetRecordedTimeSeconds(Record().RecordedTimeSeconds() + Spell());
    Record().SetTrackingStartTimestamp(goOn ? GetCurrentTimestamp() : -1);
    Data::SaveData::AppData().SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
    if (!goOn) _runningAutoSaveRoutine.Stop();
}
Routine EngagementTimeTracker::AutoSave() {
    for (;;) {
        co_await RealSeconds(30);
        if (TrackingStartTimestamp() > 0) Commit(true);
    }
}

}  // namespace Kelmar::Analytics
