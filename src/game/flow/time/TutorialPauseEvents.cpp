#include "game/flow/time/TutorialPauseEvents.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/scene/Instantiate.h"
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
bool TutorialPauseEvent::IsValid() const { return _Term.HasValue() && _DisplayTemplate && _PositionOrigin && (!_Task || _Task->IsValid()); }

void TutorialPauseEventDisplay::Describe(TypeBuilder<TutorialPauseEventDisplay>& type) {
    type.Base<Component>()
        .Field<&TutorialPauseEventDisplay::_RootTransform>("_RootTransform")
        .Field<&TutorialPauseEventDisplay::_CanvasGroup>("_CanvasGroup")
        .Field<&TutorialPauseEventDisplay::_Text>("_Text");
}
void TutorialPauseEventDisplay::SetUp(const TutorialPauseEventInstance& instance) {
    UpdatePosition(instance, 0);
    _CanvasGroup->SetAlpha(0);
    _Text->SetText(instance.Definition().Term().ToText());
}
void TutorialPauseEventDisplay::UpdatePosition(const TutorialPauseEventInstance& instance, float localNormalizedTime) {
    const TutorialPauseEvent& definition = instance.Definition();
    if (!_RootTransform || !definition.PositionOrigin()) return;
    const float seconds = (localNormalizedTime - instance.TemporalBounds().FadeStartTime) * instance.LevelSegment().Duration;
    constexpr float HalfHintWidth = 0.27f;  // relative to the width of the view
    const Vec3 floatOffset(0, seconds * definition.DisplayFloatSpeed(), 0);
    const Vec3 position = definition.PositionOrigin()->Position() + definition.PositionOffset() + floatOffset;
    _RootTransform->SetPosition(Kelmar::ClampToView(position, HalfHintWidth));
}
void TutorialPauseEventDisplay::UpdateState(const TutorialPauseEventInstance& instance, float localNormalizedTime) {
    UpdatePosition(instance, localNormalizedTime);
    _CanvasGroup->SetAlpha(instance.CurrentIntensity());
}

TutorialPauseEventInstance::TutorialPauseEventInstance(std::shared_ptr<const TutorialPauseEvent> definition,
                                                       const Kelmar::Level::LevelSegment& levelSegment)
    : _definition(std::move(definition)), _levelSegment(levelSegment), _temporalBounds(_definition->TemporalBounds()) {
    _displayInstance = Instantiate(_definition->DisplayTemplate());
    _displayInstance->SetUp(*this);
}
TutorialPauseEventInstance::~TutorialPauseEventInstance() {
    SetActive(false);
    if (_displayInstance) Destroy(&_displayInstance->GetSceneObject());
}

void TutorialPauseEventInstance::UpdateState(float currentTime) {
    const float t = (currentTime - _levelSegment.StartTime) / _levelSegment.Duration;
    const bool isCompleted = _definition->Task() && _definition->Task()->IsCompleted();
    if (isCompleted && t < _temporalBounds.PeakEndTime) {  // the fade-out begins now and keeps its duration
        _temporalBounds.FadeEndTime -= _temporalBounds.PeakEndTime - t;
        _temporalBounds.PeakEndTime = t;
    }
    _currentIntensity = EvaluateIntensity(t);
    _currentTimeScale =
        Math::Lerp(1, std::max(_definition->TimeScale(), Kelmar::Entities::TimeScale::MinSlowMotionTimeScale), _currentIntensity);
    if (_displayInstance) _displayInstance->UpdateState(*this, t);
    SetActive(!isCompleted && t >= _temporalBounds.FadeStartTime && t <= _temporalBounds.FadeEndTime);
}

// Uses the lower value of fade-in and fade-out, because both overlap if the task is completed during the fade-in.
float TutorialPauseEventInstance::EvaluateIntensity(float t) const {
    const auto& [fadeStart, peakStart, peakEnd, fadeEnd] = _temporalBounds;
    if (t < fadeStart || t >= fadeEnd) return 0;
    const float in = t < peakStart ? Math::SmoothStep(0, 1, (t - fadeStart) / (peakStart - fadeStart)) : 1;
    const float out = t > peakEnd ? Math::SmoothStep(1, 0, (t - peakEnd) / (fadeEnd - peakEnd)) : 1;
    return std::min(in, out);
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
