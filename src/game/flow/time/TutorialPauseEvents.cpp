#include "game/flow/time/TutorialPauseEvents.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/motion/Ease.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/BaseCharacterController.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/weapons/WeaponController.h"

using namespace Engine;
using Kelmar::Aiming::Victim;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Entities::TimeScale::TutorialPauseEvents {

void ATutorialPauseTask::Describe(TypeBuilder<ATutorialPauseTask>&) {}

void TutorialPauseTaskShootAtCharacter::Describe(TypeBuilder<TutorialPauseTaskShootAtCharacter>& type) {
    type.Base<ATutorialPauseTask>().Field<&TutorialPauseTaskShootAtCharacter::_CharacterToShoot>("_CharacterToShoot");
}
bool TutorialPauseTaskShootAtCharacter::IsCompleted() const { return !_CharacterToShoot || _CharacterToShoot->IsMarkedForDeath(); }
bool TutorialPauseTaskShootAtCharacter::IsValid() const { return !IsCompleted(); }
void TutorialPauseTaskShootAtCharacter::Initialize() {
    if (_CharacterToShoot)
        _CharacterToShoot->SignalMarkedForDeath.AddListener({this, &TutorialPauseTaskShootAtCharacter::OnMarkedForDeath});
}
void TutorialPauseTaskShootAtCharacter::Terminate() {
    if (_CharacterToShoot)
        _CharacterToShoot->SignalMarkedForDeath.RemoveListener({this, &TutorialPauseTaskShootAtCharacter::OnMarkedForDeath});
}
void TutorialPauseTaskShootAtCharacter::OnMarkedForDeath() { SignalOnCompleted.Dispatch(); }

void TutorialPauseEvent::Describe(TypeBuilder<TutorialPauseEvent>& type) {
    type.Field<&TutorialPauseEvent::_Task>("_Task")
        .Field<&TutorialPauseEvent::_TimeScale>("_TimeScale")
        .Field<&TutorialPauseEvent::_Term>("_Term")
        .Field<&TutorialPauseEvent::_DisplayTemplate>("_DisplayTemplate")
        .Field<&TutorialPauseEvent::_DisplayFloatSpeed>("_DisplayFloatSpeed")
        .Field<&TutorialPauseEvent::_PositionOrigin>("_PositionOrigin")
        .Field<&TutorialPauseEvent::_PositionOffset>("_PositionOffset")
        .Field<&TutorialPauseEvent::_TemporalBounds>("_TemporalBounds");
}
bool TutorialPauseEvent::IsValid() const {
    const bool canShowHint = _Term.HasValue() && _DisplayTemplate && _PositionOrigin;
    return canShowHint && (!_Task || _Task->IsValid());
}

void TutorialPauseEventDisplay::Describe(TypeBuilder<TutorialPauseEventDisplay>& type) {
    type.Base<Component>()
        .Field<&TutorialPauseEventDisplay::_RootTransform>("_RootTransform")
        .Field<&TutorialPauseEventDisplay::_CanvasGroup>("_CanvasGroup")
        .Field<&TutorialPauseEventDisplay::_Text>("_Text")
        .Field<&TutorialPauseEventDisplay::_Signs>("_Signs");
}
void TutorialPauseEventDisplay::SetUp(const TutorialPauseEventInstance& instance) {
    constexpr float segmentStart = 0;
    UpdatePosition(instance, segmentStart);
    _CanvasGroup->SetAlpha(0);
    _Text->SetText(instance.Definition().Term().ToText());
}
void TutorialPauseEventDisplay::UpdatePosition(const TutorialPauseEventInstance& instance, float segmentProgress) {
    const TutorialPauseEvent& definition = instance.Definition();
    if (!_RootTransform || !definition.PositionOrigin()) return;
    const float secondsVisible = (segmentProgress - instance.TemporalBounds().FadeStartTime) * instance.LevelSegment().Duration;
    const Vec3 floatOffset(0, secondsVisible * definition.DisplayFloatSpeed(), 0);
    _RootTransform->SetPosition(definition.PositionOrigin()->Position() + definition.PositionOffset() + floatOffset);
}
void TutorialPauseEventDisplay::FitIntoView(float scale) {
    constexpr Vec2 HudSize(1080, 1920);   // minimum size of the HUD in its own pixels
    constexpr float TapSignHeight = 350;  // in pixels of the HUD
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const float depth = camera->WorldToViewport(_RootTransform->Position()).z;
    const bool isBehindCamera = depth <= 0;
    if (isBehindCamera) return;

    const Vec3 lowerLeft = camera->ViewportToWorld({0, 0, depth});
    const float viewWidth = glm::distance(lowerLeft, camera->ViewportToWorld({1, 0, depth}));
    const float viewHeight = glm::distance(lowerLeft, camera->ViewportToWorld({0, 1, depth}));
    const float pixelSize = std::min(viewWidth / HudSize.x, viewHeight / HudSize.y);

    const float safeBottom = Screen().SafeArea.y / static_cast<float>(Screen().Height);  // the HUD is above it, too
    const Vec2 tapSignPosition(0.5f, safeBottom + TapSignHeight * pixelSize / viewHeight);
    const bool isTapSign = _Signs && _Signs->CurrentState() == NameOf(Victim::Enemy);
    const auto* gameplay = AGame::Service<GameplayManager>();
    const auto* speaker = gameplay && !isTapSign ? gameplay->Hero() : nullptr;
    const Vec2 viewPosition = speaker ? speaker->GetSpeechPosition(*camera) : tapSignPosition;
    _RootTransform->SetPosition(camera->ViewportToWorld({viewPosition, depth}));
    _RootTransform->SetRotation(camera->GetTransform().Rotation());
    _RootTransform->SetLocalScale(Vec3(scale * pixelSize));
}
void TutorialPauseEventDisplay::UpdateState(const TutorialPauseEventInstance& instance, float segmentProgress) {
    UpdatePosition(instance, segmentProgress);
    _CanvasGroup->SetAlpha(instance.CurrentIntensity());
    ShowSignForLaser();

    // The hint pops up at the start of the slow motion, and shrinks at its end.
    constexpr float FullSizeIntensity = 0.4f;
    const float progress = std::min(instance.CurrentIntensity() / FullSizeIntensity, 1.f);
    if (_RootTransform) FitIntoView(Evaluate(Ease::OutBack, progress));
}
void TutorialPauseEventDisplay::ShowSignForLaser() {
    constexpr std::string_view NoSign;
    const auto* gameplay = AGame::Service<GameplayManager>();
    const auto* hero = gameplay ? gameplay->Hero() : nullptr;
    if (!hero || !_Signs) return;
    const Victim victim = hero->AimLaser().CurrentVictim();
    if (victim == Victim::Enemy) _wasShotPossible = true;
    const bool isHintOutdated = _wasShotPossible && victim == Victim::Nobody;
    const bool canFire = hero->WeaponController->AmmoRemaining() > 0;
    const std::string_view sign = canFire && !isHintOutdated ? NameOf(victim) : NoSign;
    if (_Signs->CurrentState() != sign) _Signs->SetCurrentState(sign);
}

TutorialPauseEventInstance::TutorialPauseEventInstance(std::shared_ptr<const TutorialPauseEvent> definition,
                                                       const Kelmar::Level::LevelSegment& levelSegment)
    : _definition(std::move(definition)), _levelSegment(levelSegment), _fadeTimes(_definition->TemporalBounds()) {
    _displayInstance = Instantiate(_definition->DisplayTemplate());
    _displayInstance->SetUp(*this);
}
TutorialPauseEventInstance::~TutorialPauseEventInstance() {
    SetActive(false);
    if (_displayInstance) Destroy(&_displayInstance->GetSceneObject());
}

void TutorialPauseEventInstance::StartFadeOut(float segmentProgress) {
    const float skippedTime = _fadeTimes.PeakEndTime - segmentProgress;
    _fadeTimes.FadeEndTime -= skippedTime;
    _fadeTimes.PeakEndTime = segmentProgress;
}
void TutorialPauseEventInstance::UpdateState(float currentTime) {
    // 0 at the start of the segment, and 1 at its end. The fade times use the same scale.
    const float segmentProgress = (currentTime - _levelSegment.StartTime) / _levelSegment.Duration;

    // If the player completes the task early, start the fade-out now, without changing its duration.
    const bool isTaskCompleted = _definition->Task() && _definition->Task()->IsCompleted();
    const bool isBeforeFadeOut = segmentProgress < _fadeTimes.PeakEndTime;
    if (isTaskCompleted && isBeforeFadeOut) StartFadeOut(segmentProgress);

    // Slow the game down and show the hint, both with the same intensity.
    _currentIntensity = EvaluateIntensity(segmentProgress);
    _currentTimeScale = EvaluateTimeScale(_currentIntensity);
    if (_displayInstance) _displayInstance->UpdateState(*this, segmentProgress);

    // Let the task observe the player during the pause, until he has completed it.
    const bool isPauseRunning = segmentProgress >= _fadeTimes.FadeStartTime && segmentProgress <= _fadeTimes.FadeEndTime;
    const bool isTaskActive = isPauseRunning && !isTaskCompleted;
    SetActive(isTaskActive);
}

float TutorialPauseEventInstance::EvaluateTimeScale(float intensity) const {
    constexpr float normalTimeScale = 1;
    const float slowMotionTimeScale = std::max(_definition->TimeScale(), Kelmar::Entities::TimeScale::MinSlowMotionTimeScale);
    return Math::Lerp(normalTimeScale, slowMotionTimeScale, intensity);
}
// Returns the lower value of the fade-in and the fade-out, which overlap if the task is completed during the fade-in.
float TutorialPauseEventInstance::EvaluateIntensity(float segmentProgress) const {
    const float time = segmentProgress;
    const auto& [fadeStart, peakStart, peakEnd, fadeEnd] = _fadeTimes;
    if (time < fadeStart || time >= fadeEnd) return 0;
    const float fadeIn = time < peakStart ? Math::SmoothStep(0, 1, (time - fadeStart) / (peakStart - fadeStart)) : 1;
    const float fadeOut = time > peakEnd ? Math::SmoothStep(1, 0, (time - peakEnd) / (fadeEnd - peakEnd)) : 1;
    return std::min(fadeIn, fadeOut);
}

void TutorialPauseEventInstance::SetActive(bool active) {
    if (active == _isActive) return;
    _isActive = active;
    if (active)
        Initialize();
    else
        Terminate();
}
void TutorialPauseEventInstance::Initialize() {
    ATutorialPauseTask* task = _definition->Task();
    if (!task) return;
    task->Initialize();
    task->SignalOnCompleted.AddListener({this, &TutorialPauseEventInstance::Terminate});
}
void TutorialPauseEventInstance::Terminate() {
    ATutorialPauseTask* task = _definition->Task();
    if (!task) return;
    task->Terminate();
    task->SignalOnCompleted.RemoveListener({this, &TutorialPauseEventInstance::Terminate});
}

}  // namespace Entities::TimeScale::TutorialPauseEvents
