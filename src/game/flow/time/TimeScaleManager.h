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

class TimeScaleGlobalData : public Engine::DataAsset {  // settings asset for slow motion and hit stops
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

// The lowest time scale of bullet time and tutorial pauses. A time scale of 0 would stop the hero, and the slow motion would never end.
constexpr float MinSlowMotionTimeScale = 0.05f;

// Reports bullet time and tutorial pauses with a time scale below MinSlowMotionTimeScale.
void CheckTimeScales(const Engine::Object& object, std::vector<std::string>& errors);

// Service that sets the global time scale during a level. Pauses, hit stops, bullet time, the death cam and tutorial pauses each request a
// time scale, and the lowest one is used.
class TimeScaleManager : public Orvik::Core::AServiceManager<TimeScaleManager> {
public:
    static void Describe(Engine::TypeBuilder<TimeScaleManager>& type);
    TimeScaleManager();
    ~TimeScaleManager() override;
    static TimeScaleManager* Instance();

    // Frame times for everything that must stop during a pause. Both are 0 while the time scale is 0.
    static float DeltaTime();
    static float PausableUnscaledDeltaTime();  // ignores slow motion

    void Pause();  // the game stays paused until Unpause() has been called as often as Pause()
    void Unpause();
    bool IsPaused() const { return _pauseSemaphore > 0; }
    void HitStop();  // freezes the game for a moment
    // An intensity of 0 is normal speed, 1 is full slow motion. The resulting time scale is multiplied by timeScaleMultiplier.
    void SetBulletTimeIntensity(float intensity, float timeScaleMultiplier);

protected:
    void OnWake() override;

private:
    using TutorialPauseEventInstance = ::Entities::TimeScale::TutorialPauseEvents::TutorialPauseEventInstance;

    void UpdateGlobalTimeScale();
    Engine::Routine HitStopRoutine();
    void OnDeathCamStart(const Events::EventDeathCamStart&);
    void OnGameStateChanged(Gameplay::IGameState& state);
    void OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& event);
    void OnLevelSegmentWillExit(const Events::EventLevelSegmentWillExit&) { FlushTutorialPauseEvents(); }
    void StartTutorialPauseEvents(const Level::LevelSegment& segment);
    Engine::Routine TutorialPauseEventsRoutine();
    void FlushTutorialPauseEvents();

    Engine::Ref<TimeScaleGlobalData> _definition;
    float _currentTimeScaleByBulletTime = 1, _currentTimeScaleByDeathCam = 1;
    double _hitStopTimestamp = 0;  // end of the hit stop, in unscaled time
    int _pauseSemaphore = 0;
    Engine::RoutineHandle _runningHitStopRoutine, _runningTutorialPauseEventsRoutine;
    Engine::Tween _deathCamTween;
    std::vector<std::unique_ptr<TutorialPauseEventInstance>> _activeTutorialPauseEvents;
};

}  // namespace Kelmar::Entities::TimeScale
