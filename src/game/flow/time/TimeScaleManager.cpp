#include "game/flow/time/TimeScaleManager.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/motion/Tweens.h"
#include "framework/core/GlobalData.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/flow/time/TutorialPauseEvents.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar::Entities::TimeScale {

void TimeScaleGlobalData::Describe(TypeBuilder<TimeScaleGlobalData>& type) {
    type.Base<DataAsset>()
        .Field<&TimeScaleGlobalData::_TimeScaleInBulletTimeByLevelIndex>("_TimeScaleInBulletTimeByLevelIndex")
        .Field<&TimeScaleGlobalData::_TimeScaleInDeathCam>("_TimeScaleInDeathCam")
        .Field<&TimeScaleGlobalData::_DeathCamSlowdownDuration>("_DeathCamSlowdownDuration")
        .Field<&TimeScaleGlobalData::_HitStopDuration>("_HitStopDuration");
}

static float GetLowestValue(const AnimationCurve& curve) {
    float lowestValue = curve.Evaluate(0);
    for (const AnimationCurve::Key& key : curve.Keys()) lowestValue = std::min(lowestValue, key.Value);
    return lowestValue;
}
static void CheckTimeScale(const char* field, float timeScale, std::vector<std::string>& errors) {
    if (timeScale < MinSlowMotionTimeScale)
        errors.push_back(Text::Format("{0} must be at least {1:0.00}; the game raises lower values", {field, MinSlowMotionTimeScale}));
}
static void CheckBulletTime(const TimeScaleGlobalData& settings, std::vector<std::string>& errors) {
    const float lowestTimeScale = GetLowestValue(settings.TimeScaleInBulletTimeByLevelIndex());
    CheckTimeScale("\"_TimeScaleInBulletTimeByLevelIndex\"", lowestTimeScale, errors);
}
static void CheckTutorialPauses(const Level::Waypoint& waypoint, std::vector<std::string>& errors) {
    for (const auto& event : waypoint.TutorialPauseEvents())
        if (event) CheckTimeScale("the \"_TimeScale\" of a tutorial pause", event->TimeScale(), errors);
}
void CheckTimeScales(const Object& object, std::vector<std::string>& errors) {
    if (const auto* settings = Cast<TimeScaleGlobalData>(&object)) CheckBulletTime(*settings, errors);
    if (const auto* waypoint = Cast<Level::Waypoint>(&object)) CheckTutorialPauses(*waypoint, errors);
}

void TimeScaleManager::Describe(TypeBuilder<TimeScaleManager>& type) { type.Base<AServiceManager>(); }
TimeScaleManager::TimeScaleManager() = default;
TimeScaleManager::~TimeScaleManager() = default;
TimeScaleManager* TimeScaleManager::Instance() { return AGame::Service<TimeScaleManager>(); }

float TimeScaleManager::DeltaTime() { return Time::Scale() > 0 ? Time::Delta() : 0; }
float TimeScaleManager::PausableUnscaledDeltaTime() { return Time::Scale() > 0 ? Time::UnscaledDelta() : 0; }

void TimeScaleManager::OnWake() {
    AServiceManager::OnWake();
    _definition = Orvik::Data::GlobalData::Get<TimeScaleGlobalData>();
    Gameplay::GameState::SignalGameStateChanged().AddListener({this, &TimeScaleManager::OnGameStateChanged});
    auto& eventBus = KelmarGame::EventAggregator();
    eventBus.Register<Events::EventDeathCamStart>({this, &TimeScaleManager::OnDeathCamStart});
    eventBus.Register<Events::EventLevelSegmentEntered>({this, &TimeScaleManager::OnLevelSegmentEntered});
    eventBus.Register<Events::EventLevelSegmentWillExit>({this, &TimeScaleManager::OnLevelSegmentWillExit});
}

void TimeScaleManager::UpdateGlobalTimeScale() {
    const bool isStopped = IsPaused() || Time::UnscaledNow() < _hitStopTimestamp;
    const float bulletTimeScale = isStopped ? 0 : _currentTimeScaleByBulletTime;
    float lowestScale = std::min(_currentTimeScaleByDeathCam, bulletTimeScale);
    for (const auto& event : _activeTutorialPauseEvents) lowestScale = std::min(lowestScale, event->CurrentTimeScale());
    Time::SetScale(lowestScale);
}

void TimeScaleManager::Pause() {
    ++_pauseSemaphore;
    UpdateGlobalTimeScale();
}
void TimeScaleManager::Unpause() {
    if (!IsPaused()) return;
    --_pauseSemaphore;
    UpdateGlobalTimeScale();
}

void TimeScaleManager::HitStop() {
    _hitStopTimestamp = Time::UnscaledNow() + _definition->HitStopDuration();
    if (!_runningHitStopRoutine.IsRunning()) _runningHitStopRoutine = StartRoutine(HitStopRoutine());
}
Routine TimeScaleManager::HitStopRoutine() {
    UpdateGlobalTimeScale();
    while (Time::UnscaledNow() < _hitStopTimestamp) co_await NextFrame{};
    UpdateGlobalTimeScale();
}

void TimeScaleManager::SetBulletTimeIntensity(float intensity, float timeScaleMultiplier) {
    auto* progress = AGame::Service<Worlds::GameProgressManager>();
    const int levelIndex = progress ? progress->Main().CurrentLevelIndex() : 0;
    const float fullBulletTimeScale = _definition->TimeScaleInBulletTimeByLevelIndex().Evaluate(static_cast<float>(levelIndex));
    const float timeScale = Math::SmoothStep(1, fullBulletTimeScale, intensity) * timeScaleMultiplier;
    _currentTimeScaleByBulletTime = std::max(timeScale, MinSlowMotionTimeScale);
    UpdateGlobalTimeScale();
}

void TimeScaleManager::OnDeathCamStart(const Events::EventDeathCamStart&) {
    const auto getTimeScale = [this] { return _currentTimeScaleByDeathCam; };
    const auto setTimeScale = [this](float timeScale) {
        _currentTimeScaleByDeathCam = timeScale;
        UpdateGlobalTimeScale();
    };

    // Slow the game down smoothly.
    _deathCamTween.Kill();
    _deathCamTween =
        Tweens::To(*this, getTimeScale, setTimeScale, _definition->TimeScaleInDeathCam(), _definition->DeathCamSlowdownDuration());
    _deathCamTween.SetEase(Ease::OutCubic);
}

void TimeScaleManager::OnGameStateChanged(Gameplay::IGameState& state) {
    if (&state != &Gameplay::GameState::Playing()) FlushTutorialPauseEvents();
    if (&state != &Gameplay::GameState::Menu()) return;

    // A new level starts at normal speed.
    _deathCamTween.Kill();
    _currentTimeScaleByDeathCam = 1;
    constexpr float noIntensity = 0, timeScaleMultiplier = 1;
    SetBulletTimeIntensity(noIntensity, timeScaleMultiplier);
}

void TimeScaleManager::OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& event) {
    const auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
    const auto* level = gameplay ? gameplay->CurrentLevelInstance() : nullptr;
    if (level && level->LevelInstanceSO()->Type->PlaysTutorialPauses()) StartTutorialPauseEvents(*event.Segment);
}

void TimeScaleManager::StartTutorialPauseEvents(const Level::LevelSegment& segment) {
    const std::size_t previousCount = _activeTutorialPauseEvents.size();
    for (const auto& definition : segment.EndWaypoint->TutorialPauseEvents()) {
        if (!definition || !definition->IsValid()) continue;
        _activeTutorialPauseEvents.push_back(std::make_unique<TutorialPauseEventInstance>(definition, segment));
    }
    const bool hasNewEvents = _activeTutorialPauseEvents.size() > previousCount;
    if (hasNewEvents && !_runningTutorialPauseEventsRoutine.IsRunning())
        _runningTutorialPauseEventsRoutine = StartRoutine(TutorialPauseEventsRoutine());
}

Routine TimeScaleManager::TutorialPauseEventsRoutine() {
    for (;; co_await NextFrame{}) {
        const auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
        const Level::LevelSequencePlayback* playback = gameplay ? gameplay->Playback() : nullptr;
        if (!playback) continue;
        for (const auto& event : _activeTutorialPauseEvents) event->UpdateState(playback->CurrentTime());
        UpdateGlobalTimeScale();
    }
}

void TimeScaleManager::FlushTutorialPauseEvents() {
    _runningTutorialPauseEventsRoutine.Stop();
    _activeTutorialPauseEvents.clear();
}

}  // namespace Kelmar::Entities::TimeScale
