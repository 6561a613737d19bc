#pragma once
#include <cstdint>
#include <optional>

// Measures how long the player has used the game, in seconds, over all sessions.
namespace Orvik::Analytics::EngagementTracking {

class IEngagementTimeSO {  // the save data of the measured time
public:
    virtual ~IEngagementTimeSO() = default;
    virtual std::int64_t RecordedTimeSeconds() const = 0;
    virtual void SetRecordedTimeSeconds(std::int64_t seconds) = 0;
    virtual std::int64_t TrackingStartTimestamp() const = 0;  // Unix time in seconds; 0 or negative while the time is not measured
    virtual void SetTrackingStartTimestamp(std::int64_t timestamp) = 0;
};

class IEngagementTimeTracker {  // the service that measures how long the player has used the game
public:
    virtual ~IEngagementTimeTracker() = default;
    virtual bool IsUserEligibleForTracking() const = 0;
    // Returns nullopt if the saves are not loaded yet or the player is not eligible.
    virtual std::optional<std::int64_t> TotalUserEngagement() const = 0;
    virtual std::int64_t TrackingStartTimestamp() const = 0;  // see IEngagementTimeSO
    virtual std::int64_t GetCurrentTimestamp() const = 0;
};

struct Engagement {
    static std::optional<std::int64_t> Time();  // returns TotalUserEngagement(), or nullopt if there is no IEngagementTimeTracker
};

}  // namespace Orvik::Analytics::EngagementTracking
