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
    return Data().RecordedTimeSeconds() + UnsavedSeconds();
}
std::int64_t AEngagementTimeTracker::UnsavedSeconds() const {
    // A longer time means that the clock was changed or the device was asleep.
    const auto maximum = static_cast<std::int64_t>(2 * AutoSaveIntervalSeconds());
    const std::int64_t start = TrackingStartTimestamp();
    return start > 0 ? std::clamp<std::int64_t>(GetCurrentTimestamp() - start, 0, maximum) : 0;
}

void AEngagementTimeTracker::Initialize() {
    _isInitialized = true;
    if (IsUserEligibleForTracking()) BeginTracking();
}
void AEngagementTimeTracker::OnApplicationPause(bool isPaused) {
    if (!_isInitialized || !IsUserEligibleForTracking()) return;
    if (isPaused)
        StopTracking();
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
void AEngagementTimeTracker::StopTracking() {
    RecordTime();
    Data().SetTrackingStartTimestamp(-1);
    PerformSave();
    _runningAutoSaveRoutine.Stop();
}
void AEngagementTimeTracker::RecordTime() { Data().SetRecordedTimeSeconds(Data().RecordedTimeSeconds() + UnsavedSeconds()); }
Routine AEngagementTimeTracker::AutoSave() {
    const float interval = AutoSaveIntervalSeconds();
    while (true) {
        co_await RealSeconds(interval);
        if (TrackingStartTimestamp() <= 0) continue;
        RecordTime();
        Data().SetTrackingStartTimestamp(GetCurrentTimestamp());
        PerformSave();
    }
}
void AEngagementTimeTracker::PerformSave() { RootSaveObject().SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }

}  // namespace Orvik::Analytics::EngagementTracking
