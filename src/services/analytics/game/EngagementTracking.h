#pragma once
#include "engine/core/Routine.h"
#include "framework/core/Hooks.h"
#include "framework/core/ServiceBases.h"
#include "services/analytics/EngagementTimeTracker.h"

namespace Kelmar::Analytics {
class EngagementTimeSO;

// Counts the seconds that the game is in front, over all its runs, in the saves. They are stored every half minute and at each pause.
class EngagementTimeTracker : public Orvik::Core::AServiceManager<Orvik::Analytics::EngagementTracking::IEngagementTimeTracker>,
                              public virtual Orvik::Analytics::EngagementTracking::IEngagementTimeTracker,
                              public virtual Orvik::Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<EngagementTimeTracker>& type) { type.Base<AServiceManager<IEngagementTimeTracker>>(); }
    bool IsUserEligibleForTracking() const override { return true; }
    std::optional<std::int64_t> TotalUserEngagement() const override;
    std::int64_t TrackingStartTimestamp() const override;
    std::int64_t GetCurrentTimestamp() const override;
    void OnApplicationPause(bool isPaused) override;

protected:
    void OnStart() override;

private:
    void Initialize();
    void BeginTracking();
    void Commit(bool goOn);
    std::int64_t Spell() const;  // seconds since they were last stored
    Engine::Routine AutoSave();
    static EngagementTimeSO& Record();

    Engine::RoutineHandle _runningAutoSaveRoutine;
    bool _isInitialized = false;
};

}  // namespace Kelmar::Analytics
