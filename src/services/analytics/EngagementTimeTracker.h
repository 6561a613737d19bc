#pragma once
#include <cstdint>
#include <optional>

namespace Orvik::Analytics::EngagementTracking {

class IEngagementTimeTracker {  // a service: how long the player has had the game before him, in seconds
public:
    virtual ~IEngagementTimeTracker() = default;
    virtual bool IsUserEligibleForTracking() const = 0;
    virtual std::optional<std::int64_t> TotalUserEngagement() const = 0;  // none: the saves are not loaded
    virtual std::int64_t TrackingStartTimestamp() const = 0;              // Unix time
    virtual std::int64_t GetCurrentTimestamp() const = 0;
};

struct Engagement {
    static std::optional<std::int64_t> Time();  // TotalUserEngagement; none also without the service
};

}  // namespace Orvik::Analytics::EngagementTracking
