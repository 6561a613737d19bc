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

void CheckTimeScales(const Object& object, std::vector<std::string>& errors) {
    const auto check = [&](const char* setting, float timeScale) {
        if (timeScale < MinSlowMotionTimeScale)
            errors.push_back(Text::Format("{0} counts as {1:0.00}; slower, the hero hardly moves on", {setting, MinSlowMotionTimeScale}));
    };
    if (const auto* settings = Cast<TimeScaleGlobalData>(&object)) {
        const AnimationCurve& curve = settings->TimeScaleInBulletTimeByLevelIndex();
        float slowest = curve.Evaluate(0);
        for (const AnimationCurve::Key& key : curve.Keys()) slowest = std::min(slowest, key.Value);
        check("the slowest \"_TimeScaleInBulletTimeByLevelIndex\"", slowest);
    }
    if (const auto* waypoint = Cast<Level::Waypoint>(&object))
        for (const auto& event : waypoint->TutorialPauseEvents())
            if (event) check("the \"_TimeScale\" of a pause", event->TimeScale());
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
    auto& bus = KelmarGame::EventAggregator();
    bus.Register<Events::EventDeathCamStart>({this, &TimeScaleManager::OnDeathCamStart});
    bus.Register<Events::EventLevelSegmentEntered>({this, &TimeScaleManager::OnLevelSegmentEntered});
    bus.Register<Events::EventLevelSegmentWillExit>({this, &TimeScaleManager::OnLevelSegmentWillExit});
}

void TimeScaleManager::UpdateGlobalTimeScale() {
    const bool isStopped = IsPaused() || Time::UnscaledNow() < _hitStopTimestamp;
    float scale = std::min(_currentTimeScaleByDeathCam, isStopped ? 0 : _currentTimeScaleByBulletTime);
    for (const auto& event : _activeTutorialPauseEvents) scale = std::min(scale, event->CurrentTimeScale());
    Time::SetScale(scale);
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
    const int level = progress ? progress->Main().CurrentLevelIndex() : 0;
    const float slowest = _definition->TimeScaleInBulletTimeByLevelIndex().Evaluate(static_cast<float>(level));
    _currentTimeScaleByBulletTime = std::max(Math::SmoothStep(1, slowest, intensity) * timeScaleMultiplier, MinSlowMotionTimeScale);
    UpdateGlobalTimeScale();
}

void TimeScaleManager::OnDeathCamStart(const Events::EventDeathCamStart&) {
    _deathCamTween.Kill();
    _deathCamTween = Tweens::To(
        *this, [this] { return _currentTimeScaleByDeathCam; },
        [this](float scale) {
            _currentTimeScaleByDeathCam = scale;
            UpdateGlobalTimeScale();
        },
        _definition->TimeScaleInDeathCam(), _definition->DeathCamSlowdownDuration());
    _deathCamTween.SetEase(Ease::OutCubic);
}

void TimeScaleManager::OnGameStateChanged(Gameplay::IGameState& state) {
    if (&state != &Gameplay::GameState::Playing()) FlushTutorialPauseEvents();
    if (&state != &Gameplay::GameState::Menu()) return;
    _deathCamTween.Kill();
    _currentTimeScaleByDeathCam = 1;
    SetBulletTimeIntensity(0, 1);
}

void TimeScaleManager::OnLevelSegmentEntered(const Events::EventLevelSegmentEntered& evt) {
    const auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
    const auto* level = gameplay ? gameplay->CurrentLevelInstance() : nullptr;
    if (level && level->LevelInstanceSO()->Type->PlaysTutorialPauses()) StartTutorialPauseEvents(*evt.Segment);
}

void TimeScaleManager::StartTutorialPauseEvents(const Level::LevelSegment& segment) {
    const std::size_t before = _activeTutorialPauseEvents.size();
    for (const auto& definition : segment.EndWaypoint->TutorialPauseEvents())
        if (definition && definition->IsValid())
            _activeTutorialPauseEvents.push_back(std::make_unique<TutorialPauseEventInstance>(definition, segment));
    if (_activeTutorialPauseEvents.size() > before && !_runningTutorialPauseEventsRoutine.IsRunning())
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
