#pragma once
#include "engine/core/Routine.h"
#include "framework/core/Hooks.h"
#include "framework/core/ServiceBases.h"
#include "services/analytics/EngagementTimeTracker.h"

namespace Orvik::Saving::Dirty {
class ASaveObjectDirty;
}

namespace Orvik::Analytics::EngagementTracking {

// Counts while the game is in front. The time is stored at each pause and every half minute. A game says by which clock, and where.
class AEngagementTimeTracker : public Core::AServiceManager<IEngagementTimeTracker>,
                               public virtual IEngagementTimeTracker,
                               public virtual Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<AEngagementTimeTracker>& type) { type.Base<AServiceManager<IEngagementTimeTracker>>(); }
    bool IsInitialized() const { return _isInitialized; }
    std::optional<std::int64_t> TotalUserEngagement() const override;
    std::int64_t TrackingStartTimestamp() const override { return Data().TrackingStartTimestamp(); }
    void OnApplicationPause(bool isPaused) override;

protected:
    void Initialize();  // once what was stored is loaded
    virtual float AutoSaveIntervalSeconds() const { return 30; }
    virtual IEngagementTimeSO& Data() const = 0;
    virtual Saving::Dirty::ASaveObjectDirty& RootSaveObject() const = 0;  // what holds the data
    virtual void PerformSave();

private:
    void BeginTracking();
    void Commit(bool goOn);
    std::int64_t Spell() const;  // seconds since they were last stored
    Engine::Routine AutoSave();

    Engine::RoutineHandle _runningAutoSaveRoutine;
    bool _isInitialized = false;
};

}  // namespace Orvik::Analytics::EngagementTracking
