#include "framework/ui/widgets/ProgressBarDecorators.h"

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "framework/ui/widgets/ProgressBarControllers.h"

using namespace Engine;

namespace Orvik::CustomUI::Progress::Decorators {

void DeltaProgressBarColorController::Describe(TypeBuilder<DeltaProgressBarColorController>& type) {
    type.Base<Component>()
        .Field<&DeltaProgressBarColorController::IncreasingColor>("IncreasingColor")
        .Field<&DeltaProgressBarColorController::DecreasingColor>("DecreasingColor");
}
void DeltaProgressBarColorController::OnWake() {
    _progressBarController = Get<DeltaProgressBarController>();
    if (!_progressBarController) return;
    _progressBarController->OnChangeEvent.Add({this, &DeltaProgressBarColorController::OnChange});
    OnChange(*_progressBarController);
}
void DeltaProgressBarColorController::OnChange(AProgressBarController& bar) {
    auto* deltaBar = Cast<DeltaProgressBarController>(&bar);
    if (!deltaBar) return;
    const bool isDecreasing = deltaBar->Progress() - deltaBar->DisplayedProgress() < 0;
    deltaBar->SetDeltaFIllColor(isDecreasing ? DecreasingColor : IncreasingColor);
}

void ProgressBarGradientColorController::Describe(TypeBuilder<ProgressBarGradientColorController>& type) {
    type.Base<Component>()
        .Field<&ProgressBarGradientColorController::EmptyColor>("EmptyColor")
        .Field<&ProgressBarGradientColorController::FullColor>("FullColor");
}
void ProgressBarGradientColorController::OnWake() {
    _progressBarController = Get<AProgressBarController>();
    if (!_progressBarController) return;
    _progressBarController->OnChangeEvent.Add({this, &ProgressBarGradientColorController::OnChange});
    OnChange(*_progressBarController);
}
void ProgressBarGradientColorController::OnChange(AProgressBarController& bar) {
    const float fillRatio = bar.DisplayedProgress() / bar.Range.y;
    _progressBarController->SetFIllColor(GetColor(fillRatio));
}
Color ProgressBarGradientColorController::GetColor(float value) const {
    const float fullWeight = value * value;
    return Math::Lerp(Vec4(EmptyColor), Vec4(FullColor), fullWeight);
}

void ProgressBarPercentageDisplay::Describe(TypeBuilder<ProgressBarPercentageDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ProgressBarPercentageDisplay::ProgressBarController>("ProgressBarController")
        .Field<&ProgressBarPercentageDisplay::ValueText>("ValueText");
}
void ProgressBarPercentageDisplay::OnShow() {
    if (!ProgressBarController) return;
    ProgressBarController->OnChangeEvent.Add({this, &ProgressBarPercentageDisplay::OnProgressChanged});
    DisplayPercentage(ProgressBarController->Progress());
}
void ProgressBarPercentageDisplay::OnHide() {
    if (ProgressBarController) ProgressBarController->OnChangeEvent.Remove({this, &ProgressBarPercentageDisplay::OnProgressChanged});
    Tweens::Kill(*this);  // A running tween could overwrite the text with an outdated progress when the view is shown again.
    _isCounting = false;
}
void ProgressBarPercentageDisplay::DisplayPercentage(float value) {
    _lastShownValue = value;
    if (ValueText) ValueText->SetText(GetPercentageString(value));
}
std::string ProgressBarPercentageDisplay::GetPercentageString(float value) { return Text::Format("{0:0}%", {value * 100}); }

void ProgressBarPercentageDisplay::OnProgressChanged(AProgressBarController& bar) {
    const auto* deltaBar = Cast<DeltaProgressBarController>(&bar);
    const bool isBarAnimated = deltaBar && deltaBar->Animate();
    if (!isBarAnimated) {
        ShowImmediately(bar.Progress());
        return;
    }

    const bool hasNewTarget = bar.Progress() != _currentTweenTarget;
    if (hasNewTarget) {
        CountTo(bar.Progress(), deltaBar->Duration);  // the animation of the bar has the same duration
        return;
    }

    // If the number is still counting to this progress, let it continue.
    if (!_isCounting) ShowImmediately(bar.Progress());
}
void ProgressBarPercentageDisplay::ShowImmediately(float progress) {
    Tweens::Kill(*this);
    _isCounting = false;
    DisplayPercentage(progress);
}
void ProgressBarPercentageDisplay::CountTo(float progress, float duration) {
    Tweens::Kill(*this);
    _isCounting = true;
    _currentTweenTarget = progress;
    Tweens::Run(*this, _lastShownValue, progress, duration, [this](float value) { DisplayPercentage(value); })
        .SetEase(Ease::OutCubic)
        .OnComplete({this, [this] { _isCounting = false; }});
}

void ProgressBarSegmentsController::Describe(TypeBuilder<ProgressBarSegmentsController>& type) {
    type.Base<Component>()
        .Field<&ProgressBarSegmentsController::_segments>("_segments")
        .Field<&ProgressBarSegmentsController::_segmentTemplate>("_segmentTemplate");
}
void ProgressBarSegmentsController::SetSegmentCount(int count) {
    while (static_cast<int>(_segments.size()) < count) _segments.push_back(Instantiate(_segmentTemplate, &GetTransform()));
    for (int i = 0; i < static_cast<int>(_segments.size()); ++i)
        if (_segments[i]) _segments[i]->SetActive(i < count);
}

}  // namespace Orvik::CustomUI::Progress::Decorators
