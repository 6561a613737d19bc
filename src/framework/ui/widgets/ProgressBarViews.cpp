#include "framework/ui/widgets/ProgressBarViews.h"

#include "engine/ui/Image.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"

using namespace Engine;

namespace Orvik::CustomUI::Progress {

namespace {
// Fill is an Image or an AnchoredProgressBarFill.
template <class Fill> void SetAmount(const Ref<Fill>& fill, float amount) {
    if (fill) fill->SetFillAmount(amount);
}
template <class Fill> float AmountOf(const Ref<Fill>& fill) { return fill ? fill->FillAmount() : 0; }
void SetColor(const Ref<Image>& image, Color color) {
    if (image) image->SetColor(color);
}
}  // namespace

void BasicProgressBarView::Describe(TypeBuilder<BasicProgressBarView>& type) {
    type.Base<Component>().Field<&BasicProgressBarView::FillImage>("FillImage");
}
void BasicProgressBarView::SetFill(float fill) { SetAmount(FillImage, fill); }
void BasicProgressBarView::SetFillColor(Color color) { SetColor(FillImage, color); }

void ABaseDeltaProgressBarView::Describe(TypeBuilder<ABaseDeltaProgressBarView>& type) { type.Base<Component>(); }
void ABaseDeltaProgressBarView::Setup(float targetFill, float currentFill) {
    _targetFill = targetFill;
    _currentMode = targetFill < currentFill ? BarMode::Decreasing : BarMode::Increasing;
    const bool isIncreasing = _currentMode == BarMode::Increasing;
    SetMainFill(isIncreasing ? currentFill : targetFill);
    SetDeltaFill(isIncreasing ? targetFill : currentFill);
}
void ABaseDeltaProgressBarView::SetDeltaProgress(float deltaProgress) {
    if (_currentMode == BarMode::Increasing)
        SetMainFill(deltaProgress);
    else
        SetDeltaFill(deltaProgress);
}

void DeltaProgressBarView::Describe(TypeBuilder<DeltaProgressBarView>& type) {
    type.Base<ABaseDeltaProgressBarView>()
        .Field<&DeltaProgressBarView::MainFillImage>("MainFillImage")
        .Field<&DeltaProgressBarView::DeltaFillImage>("DeltaFillImage");
}
void DeltaProgressBarView::SetMainFill(float fill) { SetAmount(MainFillImage, fill); }
float DeltaProgressBarView::GetMainFill() const { return AmountOf(MainFillImage); }
void DeltaProgressBarView::SetMainFillColor(Color color) { SetColor(MainFillImage, color); }
void DeltaProgressBarView::SetDeltaFill(float fill) { SetAmount(DeltaFillImage, fill); }
float DeltaProgressBarView::GetDeltaFill() const { return AmountOf(DeltaFillImage); }
void DeltaProgressBarView::SetDeltaFillColor(Color color) { SetColor(DeltaFillImage, color); }

void DeltaProgressBarViewSliced::Describe(TypeBuilder<DeltaProgressBarViewSliced>& type) {
    type.Base<ABaseDeltaProgressBarView>()
        .Field<&DeltaProgressBarViewSliced::MainFill>("MainFill")
        .Field<&DeltaProgressBarViewSliced::DeltaFill>("DeltaFill")
        .Field<&DeltaProgressBarViewSliced::MainFillImage>("MainFillImage")
        .Field<&DeltaProgressBarViewSliced::DeltaFillImage>("DeltaFillImage");
}
void DeltaProgressBarViewSliced::SetMainFill(float fill) { SetAmount(MainFill, fill); }
float DeltaProgressBarViewSliced::GetMainFill() const { return AmountOf(MainFill); }
void DeltaProgressBarViewSliced::SetMainFillColor(Color color) { SetColor(MainFillImage, color); }
void DeltaProgressBarViewSliced::SetDeltaFill(float fill) { SetAmount(DeltaFill, fill); }
float DeltaProgressBarViewSliced::GetDeltaFill() const { return AmountOf(DeltaFill); }
void DeltaProgressBarViewSliced::SetDeltaFillColor(Color color) { SetColor(DeltaFillImage, color); }

}  // namespace Orvik::CustomUI::Progress
