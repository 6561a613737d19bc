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
    if (auto* deltaBar = Cast<DeltaProgressBarController>(&bar))
        deltaBar->SetDeltaFIllColor(deltaBar->Progress() - deltaBar->DisplayedProgress() < 0 ? DecreasingColor : IncreasingColor);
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
    _progressBarController->SetFIllColor(GetColor(bar.DisplayedProgress() / bar.Range.y));
}
Color ProgressBarGradientColorController::GetColor(float value) const {
    return Math::Lerp(Vec4(EmptyColor), Vec4(FullColor), value * value);
}

// ---- The percentage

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
    Tweens::Kill(*this);  // or it would continue to an outdated progress when it is shown again
    _isCounting = false;
}
void ProgressBarPercentageDisplay::DisplayPercentage(float value) {
    _lastShownValue = value;
    if (ValueText) ValueText->SetText(GetPercentageString(value));
}
std::string ProgressBarPercentageDisplay::GetPercentageString(float value) { return Text::Format("{0:0}%", {value * 100}); }

void ProgressBarPercentageDisplay::OnProgressChanged(AProgressBarController& bar) {
    const auto* deltaBar = Cast<DeltaProgressBarController>(ProgressBarController.Get());
    const bool isAnimated = deltaBar && deltaBar->Animate();
    const bool hasNewTarget = isAnimated && deltaBar->Progress() != _currentTweenTarget;
    if (isAnimated && !hasNewTarget && _isCounting) return;  // already counting to this progress

    Tweens::Kill(*this);
    _isCounting = hasNewTarget;
    if (!hasNewTarget) {
        DisplayPercentage(bar.Progress());
        return;
    }
    _currentTweenTarget = deltaBar->Progress();
    Tweens::Run(*this, _lastShownValue, _currentTweenTarget, deltaBar->Duration, [this](float value) { DisplayPercentage(value); })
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
