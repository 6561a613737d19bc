#pragma once
#include <cstdint>
#include <optional>

// How long the player has had the game before him, in seconds, over all its runs.
namespace Orvik::Analytics::EngagementTracking {

class IEngagementTimeSO {  // as it is stored
public:
    virtual ~IEngagementTimeSO() = default;
    virtual std::int64_t RecordedTimeSeconds() const = 0;
    virtual void SetRecordedTimeSeconds(std::int64_t seconds) = 0;
    virtual std::int64_t TrackingStartTimestamp() const = 0;  // Unix seconds; below 0: not tracking
    virtual void SetTrackingStartTimestamp(std::int64_t timestamp) = 0;
};

class IEngagementTimeTracker {  // a service
public:
    virtual ~IEngagementTimeTracker() = default;
    virtual bool IsUserEligibleForTracking() const = 0;
    virtual std::optional<std::int64_t> TotalUserEngagement() const = 0;  // none: the saves are not loaded, or it is not measured
    virtual std::int64_t TrackingStartTimestamp() const = 0;              // Unix time
    virtual std::int64_t GetCurrentTimestamp() const = 0;
};

struct Engagement {
    static std::optional<std::int64_t> Time();  // TotalUserEngagement; none also without the service
};

}  // namespace Orvik::Analytics::EngagementTracking
