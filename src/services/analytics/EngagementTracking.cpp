#include "services/analytics/EngagementTracking.h"

#include <algorithm>

#include "framework/saving/SaveObject.h"
#include "services/analytics/Analytics.h"

using namespace Engine;

namespace Orvik::Analytics::EngagementTracking {

std::optional<std::int64_t> Engagement::Time() {
    const auto* tracker = Core::AGame::Service<IEngagementTimeTracker>();
    return tracker ? tracker->TotalUserEngagement() : std::nullopt;
}

std::optional<std::int64_t> AEngagementTimeTracker::TotalUserEngagement() const {
    if (!_isInitialized || !IsUserEligibleForTracking()) return {};
    return Data().RecordedTimeSeconds() + Spell();
}
std::int64_t AEngagementTimeTracker::Spell() const {
    const auto longest =
        static_cast<std::int64_t>(2 * AutoSaveIntervalSeconds());  // what seems longer is a clock that was set, or a device that slept
    const std::int64_t start = TrackingStartTimestamp();
    return start > 0 ? std::clamp<std::int64_t>(GetCurrentTimestamp() - start, 0, longest) : 0;
}

void AEngagementTimeTracker::Initialize() {
    _isInitialized = true;
    if (IsUserEligibleForTracking()) BeginTracking();
}
void AEngagementTimeTracker::OnApplicationPause(bool isPaused) {
    if (!_isInitialized || !IsUserEligibleForTracking()) return;
    if (isPaused)
        Commit(false);
    else
        BeginTracking();
}
void AEngagementTimeTracker::BeginTracking() {
    if (Data().RecordedTimeSeconds() <= 0)
        Core::AGame::WhenService<IAnalytics>().Then({this, [](Ref<IAnalytics> analytics) { analytics->LogEvent("new_user"); }});
    Data().SetTrackingStartTimestamp(GetCurrentTimestamp());
    PerformSave();
    if (!_runningAutoSaveRoutine.IsRunning()) _runningAutoSaveRoutine = StartRoutine(AutoSave());
}
void AEngagementTimeTracker::Commit(bool goOn) {
    Data().SetRecordedTimeSeconds(Data().RecordedTimeSeconds() + Spell());
    Data().SetTrackingStartTimestamp(goOn ? GetCurrentTimestamp() : -1);
    PerformSave();
    if (!goOn) _runningAutoSaveRoutine.Stop();
}
Routine AEngagementTimeTracker::AutoSave() {
    for (const float interval = AutoSaveIntervalSeconds();;) {
        co_await RealSeconds(interval);
        if (TrackingStartTimestamp() > 0) Commit(true);
    }
}
void AEngagementTimeTracker::PerformSave() { RootSaveObject().SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }

}  // namespace Orvik::Analytics::EngagementTracking
