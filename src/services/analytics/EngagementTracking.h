#pragma once
#include "engine/core/Routine.h"
#include "framework/core/Hooks.h"
#include "framework/core/ServiceBases.h"
#include "services/analytics/EngagementTimeTracker.h"

namespace Orvik::Saving::Dirty {
class ASaveObjectDirty;
}

namespace Orvik::Analytics::EngagementTracking {

// Measures how long the game is in the foreground. Logs the event "new_user" if no time has been recorded yet. Subclasses provide the clock
// and the save data.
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
    void Initialize();  // call this when the save data has been loaded
    virtual float AutoSaveIntervalSeconds() const { return 30; }
    virtual IEngagementTimeSO& Data() const = 0;
    virtual Saving::Dirty::ASaveObjectDirty& RootSaveObject() const = 0;  // the save object that contains Data()
    virtual void PerformSave();

private:
    void BeginTracking();
    void StopTracking();
    void RecordTime();
    std::int64_t UnsavedSeconds() const;  // the seconds that RecordTime() would add to the recorded time now
    Engine::Routine AutoSave();

    Engine::RoutineHandle _runningAutoSaveRoutine;
    bool _isInitialized = false;
};

}  // namespace Orvik::Analytics::EngagementTracking
