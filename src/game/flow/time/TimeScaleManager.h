#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Routine.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "framework/core/ServiceBases.h"

namespace Entities::TimeScale::TutorialPauseEvents {
class TutorialPauseEventInstance;
}
namespace Kelmar::Events {
struct EventDeathCamStart;
struct EventLevelSegmentEntered;
struct EventLevelSegmentWillExit;
}  // namespace Kelmar::Events
namespace Kelmar::Gameplay {
class IGameState;
}
namespace Kelmar::Level {
class LevelSegment;
}

namespace Kelmar::Entities::TimeScale {

class TimeScaleGlobalData : public Engine::DataAsset {  // how slow time gets; a settings asset
public:
    static void Describe(Engine::TypeBuilder<TimeScaleGlobalData>& type);
    const Engine::AnimationCurve& TimeScaleInBulletTimeByLevelIndex() const { return _TimeScaleInBulletTimeByLevelIndex; }
    float TimeScaleInDeathCam() const { return _TimeScaleInDeathCam; }
    float DeathCamSlowdownDuration() const { return _DeathCamSlowdownDuration; }
    float HitStopDuration() const { return _HitStopDuration; }

private:
    Engine::AnimationCurve _TimeScaleInBulletTimeByLevelIndex;
    float _TimeScaleInDeathCam = 0.12f, _DeathCamSlowdownDuration = 0.3f, _HitStopDuration = 0.069f;
};

// What ends by the hero's own clock cannot stop it, or it would never end: the aim's bullet time and the tutorial's pauses.
constexpr float SlowestByHeroesClock = 0.05f;

// Part of the check of all content: names time scales below that.
void CheckTimeScales(const Engine::Object& object, std::vector<std::string>& faults);

// The one place that sets the speed of time while a level is played, but for a boss's end. Whoever slows time down changes an input of
// its own here, and the slowest wins: pauses, hits, the aim's bullet time, the death cam, the tutorial's pauses. A service.
class TimeScaleManager : public Orvik::Core::AServiceManager<TimeScaleManager> {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleManager>& type);
    TimeScaleManager();
    ~TimeScaleManager() override;
    static TimeScaleManager* Instance();

    // The frame's delta for everything that must stand still in a pause. Both are 0 from the moment on at which time is stopped.
    static float DeltaTime();
    static float PausableUnscaledDeltaTime();  // ignores slow motion

    void Pause();  // counted
    void Unpause();
    bool IsPaused() const { return _pauseSemaphore > 0; }
    void HitStop();  // everything freezes for a moment
    void SetBulletTimeIntensity(float intensity, float timeScaleMultiplier);

protected:
    void OnWake() override;

private:
    using TutorialPauseEventInstance = ::Entities::TimeScale::TutorialPauseEvents::TutorialPauseEventInstance;

    void UpdateGlobalTimeScale();
    Engine::Routine HitStopRoutine();
    void OnDeathCamStart(const Events::EventDeathCamStart&);
    void OnGameStateChanged(Gameplay::IGameState& state);
    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& evt);
    void OnLevelSegmentWillExit(const Events::EventLevelSegmentWillExit&) { FlushTutorialPauseEvents(); }
    void StartTutorialPauseEvents(const Level::LevelSegment& segment);
    Engine::Routine TutorialPauseEventsRoutine();
    void FlushTutorialPauseEvents();

    Engine::Ref<TimeScaleGlobalData> _definition;
    float _currentTimeScaleByBulletTime = 1, _currentTimeScaleByDeathCam = 1;
    double _hitStopTimestamp = 0;  // in unscaled time
    int _pauseSemaphore = 0;
    Engine::RoutineHandle _runningHitStopRoutine, _runningTutorialPauseEventsRoutine;
    Engine::Tween _deathCamTween;
    std::vector<std::unique_ptr<TutorialPauseEventInstance>> _activeTutorialPauseEvents;
};

}  // namespace Kelmar::Entities::TimeScale
