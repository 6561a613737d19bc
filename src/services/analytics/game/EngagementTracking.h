#pragma once
#include "services/analytics/EngagementTracking.h"

namespace Kelmar::Analytics {

// Measures the player's time in the game and stores it in AppDataSO.
class EngagementTimeTracker : public Orvik::Analytics::EngagementTracking::AEngagementTimeTracker {
public:
    static void Describe(Engine::TypeBuilder<EngagementTimeTracker>& type) { type.Base<AEngagementTimeTracker>(); }
    bool IsUserEligibleForTracking() const override { return true; }
    std::int64_t GetCurrentTimestamp() const override;

protected:
    void OnStart() override;
    Orvik::Analytics::EngagementTracking::IEngagementTimeSO& Data() const override;
    Orvik::Saving::Dirty::ASaveObjectDirty& RootSaveObject() const override;
};

}  // namespace Kelmar::Analytics
