#include "framework/ui/tweens/TweenAnimationController.h"

#include "framework/ui/tweens/TweenSegments.h"

using namespace Engine;

namespace Orvik::Tweens {

void TweenAnimationController::Describe(TypeBuilder<TweenAnimationController>& type) {
    type.Base<Component>()
        .Field<&TweenAnimationController::_Loops>("_Loops")
        .Field<&TweenAnimationController::_LoopType>("_LoopType")
        .Field<&TweenAnimationController::_TimeScale>("_TimeScale")
        .Field<&TweenAnimationController::_IgnoreEngineTimeScale>("_IgnoreEngineTimeScale")
        .Field<&TweenAnimationController::_UpdateTime>("_UpdateTime")
        .Field<&TweenAnimationController::_PlayOnStart>("_PlayOnStart")
        .Field<&TweenAnimationController::_PlayOnEnable>("_PlayOnEnable")
        .Field<&TweenAnimationController::_ResumeOnEnable>("_ResumeOnEnable")
        .Field<&TweenAnimationController::_RewindOnDisable>("_RewindOnDisable")
        .Field<&TweenAnimationController::_KillOnDisable>("_KillOnDisable")
        .Field<&TweenAnimationController::_Sequence>("_Sequence")
        .Callable<&TweenAnimationController::Play>("Play")
        .Callable<&TweenAnimationController::Kill>("Kill")
        .Callable<&TweenAnimationController::Resume>("Resume")
        .Callable<&TweenAnimationController::Pause>("Pause")
        .Callable<&TweenAnimationController::Rewind>("Rewind");
}

void TweenAnimationController::Play() {
    Kill();
    _sequence = Engine::Tweens::Sequence(*this);
    _sequence.Pause();  // If a segment throws an error below, the incomplete sequence must not play.
    _sequence.SetUpdate(_UpdateTime).SetUnscaled(_IgnoreEngineTimeScale);
    for (const auto& segment : _Sequence)
        if (segment) segment->AddToSequence(_sequence);  // a segment with an error in content is null
    _sequence.SetLoops(_Loops, _LoopType).SetTimeScale(_TimeScale);
    _sequence.Play();
}
void TweenAnimationController::Kill() {
    _sequence.Kill();
    _sequence = {};
}

void TweenAnimationController::OnEnable() {
    if (_PlayOnEnable) Play();
    if (_ResumeOnEnable) Resume();
}
void TweenAnimationController::OnStart() {
    if (_PlayOnStart) Play();
}
// The object may have been enabled after the tweens of this frame were updated. BeginNow() applies the start values of the sequence before
// the frame is drawn.
void TweenAnimationController::OnLateFrame() {
    if (_UpdateTime == TweenUpdate::Frame) _sequence.BeginNow();
}
void TweenAnimationController::OnDisable() {
    if (_RewindOnDisable) Rewind();
    if (_KillOnDisable) Kill();
}

}  // namespace Orvik::Tweens
