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
    const std::int64_t start = TrackingStartTimestamp();
    if (start <= 0) return 0;
    // AutoSave() records the time regularly. If more than two intervals seem to have passed, the clock was probably changed, or the device
    // was asleep. In this case, count only two intervals.
    const auto maxSeconds = static_cast<std::int64_t>(2 * AutoSaveIntervalSeconds());
    return std::clamp<std::int64_t>(GetCurrentTimestamp() - start, 0, maxSeconds);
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
    const bool isNewUser = Data().RecordedTimeSeconds() <= 0;
    if (isNewUser) {
        const auto logNewUser = [](Ref<IAnalytics> analytics) { analytics->LogEvent("new_user"); };
        Core::AGame::WhenService<IAnalytics>().Then({this, logNewUser});
    }
    Data().SetTrackingStartTimestamp(GetCurrentTimestamp());
    PerformSave();
    if (!_runningAutoSaveRoutine.IsRunning()) _runningAutoSaveRoutine = StartRoutine(AutoSave());
}
void AEngagementTimeTracker::StopTracking() {
    constexpr std::int64_t notTracking = -1;
    RecordTime();
    Data().SetTrackingStartTimestamp(notTracking);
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
