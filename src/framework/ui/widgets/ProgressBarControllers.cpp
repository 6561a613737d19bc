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

// Moves the displayed progress to the progress, also if the progress changes during the animation.
Tween TweenDisplayedProgress(AProgressBarController& bar, float duration, Ease ease) {
    return Tweens::Custom(
               bar, [&bar] { return bar.DisplayedProgress(); },
               [&bar](float start, float ratio) { bar.UpdateDisplayedProgress(start * (1 - ratio) + bar.Progress() * ratio); }, duration)
        .SetEase(ease);
}

// A bar uses the same action for all its changes. The sequencer may still hold the action from the previous change.
void Play(std::shared_ptr<TweenSequenceAction>& action, Tween tween, float delay) {
    if (action) {
        action->Kill();
        action->Reset(tween, delay);
    } else {
        action = std::make_shared<TweenSequenceAction>(tween, delay);
    }
    if (auto* sequencer = Core::AGame::Service<ISequencer>()) {
        sequencer->RemoveSingleImmediate(action);
        sequencer->AddSingleImmediate(action);
    }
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

// ---- Animated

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
        Play(_sequenceAction, TweenDisplayedProgress(*this, Duration, Ease), Delay);
        _sequenceAction->StringID = "AnimProgress";
    } else if (_sequenceAction) {
        _sequenceAction->Kill();  // or a running animation would overwrite the displayed progress
    }
    OnChangeEvent(*this);
}

// ---- With a delta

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
    const bool animate = std::exchange(_animate, false);
    UpdateProgress(progress);
    _animate = animate;
}
void DeltaProgressBarController::SetAnimateBehaviour(bool state) {
    if (state == _animate) return;
    _animate = state;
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
    if (std::abs(Progress() - DisplayedProgress()) < MinimumDeltaAnimation) {
        EndAnimation();  // or a running animation would overwrite the displayed progress
        UpdateDisplayedProgress(Progress());
    } else {
        Play(_sequenceAction, TweenDisplayedProgress(*this, Duration, Ease), Delay);
    }
}
void DeltaProgressBarController::EndAnimation() {
    if (_sequenceAction) _sequenceAction->Kill();
}

}  // namespace Orvik::CustomUI::Progress
