#include "game/flow/time/TutorialPauseEvents.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/camera/ClampToView.h"
#include "game/playback/characters/BaseCharacterController.h"

using namespace Engine;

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
        .Field<&TutorialPauseEventDisplay::_Text>("_Text");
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
    FitIntoView();
}
void TutorialPauseEventDisplay::FitIntoView() {
    constexpr Vec2 HudSize(1080, 1920);  // Canvas::ReferenceSize() of the HUD, so that a hint is as large as if it were on the HUD
    constexpr Vec2 Margins(50, 50);      // x: left plus right margin of the hint; y: top plus bottom margin
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const float depth = camera->WorldToViewport(_RootTransform->Position()).z;
    const bool isBehindCamera = depth <= 0;
    if (isBehindCamera) return;

    const Vec3 lowerLeft = camera->ViewportToWorld({0, 0, depth});
    const float viewWidth = glm::distance(lowerLeft, camera->ViewportToWorld({1, 0, depth}));
    const float viewHeight = glm::distance(lowerLeft, camera->ViewportToWorld({0, 1, depth}));
    const float pixelSize = std::min(viewWidth / HudSize.x, viewHeight / HudSize.y);
    _RootTransform->SetRotation(camera->GetTransform().Rotation());
    _RootTransform->SetLocalScale(Vec3(pixelSize));

    const Vec2 hintSize = RectTransform::From(&_CanvasGroup->GetTransform())->Size() + Margins;
    _RootTransform->SetPosition(Kelmar::ClampToView(_RootTransform->Position(), hintSize * pixelSize));
}
void TutorialPauseEventDisplay::UpdateState(const TutorialPauseEventInstance& instance, float segmentProgress) {
    UpdatePosition(instance, segmentProgress);
    _CanvasGroup->SetAlpha(instance.CurrentIntensity());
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
    UpdateTimeScale(segmentProgress);
    if (_displayInstance) _displayInstance->UpdateState(*this, segmentProgress);

    // Let the task observe the player during the pause, until he has completed it.
    const bool isPauseRunning = segmentProgress >= _fadeTimes.FadeStartTime && segmentProgress <= _fadeTimes.FadeEndTime;
    const bool isTaskActive = isPauseRunning && !isTaskCompleted;
    SetActive(isTaskActive);
}

void TutorialPauseEventInstance::UpdateTimeScale(float segmentProgress) {
    constexpr float normalTimeScale = 1;
    const float slowMotionTimeScale = std::max(_definition->TimeScale(), Kelmar::Entities::TimeScale::MinSlowMotionTimeScale);
    _currentIntensity = EvaluateIntensity(segmentProgress);
    _currentTimeScale = Math::Lerp(normalTimeScale, slowMotionTimeScale, _currentIntensity);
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
    task->SignalOnCompleted.AddListener({this, &TutorialPauseEventInstance::OnCompleted});
}
void TutorialPauseEventInstance::Terminate() {
    ATutorialPauseTask* task = _definition->Task();
    if (!task) return;
    task->Terminate();
    task->SignalOnCompleted.RemoveListener({this, &TutorialPauseEventInstance::OnCompleted});
}

}  // namespace Entities::TimeScale::TutorialPauseEvents
