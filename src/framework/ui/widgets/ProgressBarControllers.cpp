#include "framework/ui/widgets/ProgressBarControllers.h"

#include <cmath>

#include "engine/core/Math.h"
#include "engine/motion/Tweens.h"
#include "framework/core/AGame.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/widgets/ProgressBarViews.h"

using namespace Engine;
using Orvik::SequenceActions::ISequencer;
using Orvik::SequenceActions::Actions::TweenSequenceAction;

namespace Orvik::CustomUI::Progress {

namespace {

// Moves the displayed progress to the progress of the bar, even if the progress changes during the animation.
Tween TweenDisplayedProgress(AProgressBarController& bar, float duration, Ease ease) {
    const auto readStart = [&bar] { return bar.DisplayedProgress(); };
    const auto update = [&bar](float start, float ratio) {
        const float displayedProgress = start * (1 - ratio) + bar.Progress() * ratio;
        bar.UpdateDisplayedProgress(displayedProgress);
    };
    return Tweens::Custom(bar, readStart, update, duration).SetEase(ease);
}

// Returns an action that plays the tween: the action of the previous animation, or a new action if there is none.
std::shared_ptr<TweenSequenceAction> PrepareAction(const std::shared_ptr<TweenSequenceAction>& previous, Tween tween, float delay) {
    if (!previous) return std::make_shared<TweenSequenceAction>(tween, delay);
    previous->Kill();
    previous->Reset(tween, delay);
    return previous;
}

void PlayWithSequencer(const std::shared_ptr<TweenSequenceAction>& action) {
    auto* sequencer = Core::AGame::Service<ISequencer>();
    if (!sequencer) return;
    sequencer->RemoveSingleImmediate(action);  // The sequencer may still contain the action from the previous animation.
    sequencer->AddSingleImmediate(action);
}

}  // namespace

void AProgressBarController::Describe(TypeBuilder<AProgressBarController>& type) {
    type.Base<Component>()
        .Field<&AProgressBarController::_progress>("_progress")
        .Field<&AProgressBarController::Constrain>("Constrain")
        .Field<&AProgressBarController::Range>("Range");
}
void AProgressBarController::UpdateProgress(float progress) {
    SetProgress(progress);
    ProgressChanged();
}
float AProgressBarController::ClampIfConstrained(float progress) const {
    return Constrain ? Math::Clamp(progress, Range.x, Range.y) : progress;
}

void BasicProgressBarController::Describe(TypeBuilder<BasicProgressBarController>& type) {
    type.Base<AProgressBarController>().Field<&BasicProgressBarController::ProgressBarView>("ProgressBarView");
}
void BasicProgressBarController::SetFIllColor(Color color) {
    if (ProgressBarView) ProgressBarView->SetFillColor(color);
}
void BasicProgressBarController::SetViewFill(float amount) {
    if (ProgressBarView) ProgressBarView->SetFill(amount);
}
void BasicProgressBarController::ProgressChanged() {
    SetViewFill(Progress());
    AProgressBarController::ProgressChanged();
}

// ---- AnimatedProgressBarController

void AnimatedProgressBarController::Describe(TypeBuilder<AnimatedProgressBarController>& type) {
    type.Base<BasicProgressBarController>()
        .Field<&AnimatedProgressBarController::Duration>("Duration")
        .Field<&AnimatedProgressBarController::Delay>("Delay")
        .Field<&AnimatedProgressBarController::Ease>("Ease");
}
void AnimatedProgressBarController::UpdateDisplayedProgress(float progress) {
    _displayedProgress = progress;
    SetViewFill(progress);
    OnChangeEvent(*this);
}
void AnimatedProgressBarController::JumpToProgress(float progress) {
    SetProgress(progress);
    UpdateDisplayedProgress(progress);
    BasicProgressBarController::ProgressChanged();
}
void AnimatedProgressBarController::ProgressChanged() {
    if (DisplayedProgress() != Progress()) {
        _sequenceAction = PrepareAction(_sequenceAction, TweenDisplayedProgress(*this, Duration, Ease), Delay);
        PlayWithSequencer(_sequenceAction);
        _sequenceAction->StringID = "AnimProgress";
    } else if (_sequenceAction) {
        _sequenceAction->Kill();  // A running animation would change the displayed progress again.
    }
    OnChangeEvent(*this);
}

// ---- DeltaProgressBarController

void DeltaProgressBarController::Describe(TypeBuilder<DeltaProgressBarController>& type) {
    type.Base<AProgressBarController>()
        .Field<&DeltaProgressBarController::_animate>("_animate")
        .Field<&DeltaProgressBarController::ProgressBarView>("ProgressBarView")
        .Field<&DeltaProgressBarController::Duration>("Duration")
        .Field<&DeltaProgressBarController::Delay>("Delay")
        .Field<&DeltaProgressBarController::MinimumDeltaAnimation>("MinimumDeltaAnimation")
        .Field<&DeltaProgressBarController::Ease>("Ease");
}
void DeltaProgressBarController::SetFIllColor(Color color) {
    if (ProgressBarView) ProgressBarView->SetMainFillColor(color);
}
void DeltaProgressBarController::SetDeltaFIllColor(Color color) {
    if (ProgressBarView) ProgressBarView->SetDeltaFillColor(color);
}
void DeltaProgressBarController::SetupView() {
    if (ProgressBarView) ProgressBarView->Setup(Progress(), DisplayedProgress());
}

void DeltaProgressBarController::UpdateDisplayedProgress(float progress) {
    if (progress == _displayedProgress) return;
    SetDisplayedProgress(progress);
    if (ProgressBarView) ProgressBarView->SetDeltaProgress(_displayedProgress);
    OnChangeEvent(*this);
}
void DeltaProgressBarController::SetStaticProgress(float progress) {
    const bool previousAnimate = _animate;
    _animate = false;
    UpdateProgress(progress);
    _animate = previousAnimate;
}
void DeltaProgressBarController::SetAnimateBehaviour(bool animate) {
    if (animate == _animate) return;
    _animate = animate;
    if (_animate)
        StartAnimation();
    else
        EndAnimation();
}
void DeltaProgressBarController::JumpToProgress(float progress) {
    SetProgress(progress);
    UpdateDisplayedProgress(progress);
    SetupView();
    EndAnimation();
}
void DeltaProgressBarController::SetProgressFromTo(float from, float to) {
    SetProgress(to);
    SetDisplayedProgress(from);
    ProgressChanged();
}

void DeltaProgressBarController::ProgressChanged() {
    SetupView();
    if (_animate)
        StartAnimation();
    else
        EndAnimation();
    OnChangeEvent(*this);
}
void DeltaProgressBarController::StartAnimation() {
    const float delta = std::abs(Progress() - DisplayedProgress());
    if (delta < MinimumDeltaAnimation) {
        EndAnimation();  // A running animation would change the displayed progress again.
        UpdateDisplayedProgress(Progress());
    } else {
        _sequenceAction = PrepareAction(_sequenceAction, TweenDisplayedProgress(*this, Duration, Ease), Delay);
        PlayWithSequencer(_sequenceAction);
    }
}
void DeltaProgressBarController::EndAnimation() {
    if (_sequenceAction) _sequenceAction->Kill();
}

}  // namespace Orvik::CustomUI::Progress
