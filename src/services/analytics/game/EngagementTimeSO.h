#pragma once
#include "engine/core/Type.h"
#include "services/analytics/EngagementTimeTracker.h"

namespace Kelmar::Analytics {

class EngagementTimeSO : public virtual Orvik::Analytics::EngagementTracking::IEngagementTimeSO {
public:
    static void Describe(Engine::TypeBuilder<EngagementTimeSO>& type);
    std::int64_t RecordedTimeSeconds() const override { return _RecordedTimeSeconds; }
    void SetRecordedTimeSeconds(std::int64_t seconds) override { _RecordedTimeSeconds = seconds; }
    std::int64_t TrackingStartTimestamp() const override { return _TrackingStart; }
    void SetTrackingStartTimestamp(std::int64_t timestamp) override { _TrackingStart = timestamp; }

private:
    std::int64_t _RecordedTimeSeconds = 0, _TrackingStart = 0;
};

}  // namespace Kelmar::Analytics
