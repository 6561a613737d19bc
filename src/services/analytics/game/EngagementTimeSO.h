#pragma once
#include <cstdint>

#include "engine/core/Type.h"

namespace Orvik::Analytics::EngagementTracking {

class IEngagementTimeSO {  // how long the player has had the game before him, as it is stored
public:
    virtual ~IEngagementTimeSO() = default;
    virtual std::int64_t RecordedTimeSeconds() const = 0;
    virtual void SetRecordedTimeSeconds(std::int64_t seconds) = 0;
    virtual std::int64_t TrackingStartTimestamp() const = 0;  // Unix seconds; below 0: not tracking
    virtual void SetTrackingStartTimestamp(std::int64_t timestamp) = 0;
};

}  // namespace Orvik::Analytics::EngagementTracking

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
