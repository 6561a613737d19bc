#include "framework/core/LoaderDisplays.h"

#include <cmath>

#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/core/GameLoaderOrdered.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"

using namespace Engine;

namespace Orvik::Core {

void ABaseLoaderDisplay::Describe(TypeBuilder<ABaseLoaderDisplay>& type) {
    type.Base<Component>().Field<&ABaseLoaderDisplay::_Loader>("_Loader").Field<&ABaseLoaderDisplay::_LoadPercentageText>(
        "_LoadPercentageText");
}
void ABaseLoaderDisplay::OnStart() {
    _currentPercentage = 0;
    SetPercentage(0);
    if (!_Loader) _Loader = Scenes::FindFirst<AGameLoader>();
    if (_Loader) _Loader->SignalOnProgressChanged().AddListener({this, &ABaseLoaderDisplay::SetPercentage});
}
void ABaseLoaderDisplay::OnDestroy() { _Loader = {}; }
void ABaseLoaderDisplay::SetPercentage(float percentage) {
    if (!std::isfinite(percentage) || percentage < _currentPercentage) return;
    _currentPercentage = percentage;
    if (_LoadPercentageText) {
        const auto wholePercent = static_cast<std::int64_t>(Math::Clamp01(percentage) * 100);
        _LoadPercentageText->SetText(Text::Format("{0}%", {wholePercent}));
    }
    SetFillAmount(percentage);
}

void LoaderDisplaySliced::Describe(TypeBuilder<LoaderDisplaySliced>& type) {
    type.Base<ABaseLoaderDisplay>().Field<&LoaderDisplaySliced::_ProgressBar>("_ProgressBar");
}
void LoaderDisplaySliced::SetFillAmount(float fillAmount) { _ProgressBar->SetFillAmount(fillAmount); }

void SliderLoaderDisplay::Describe(TypeBuilder<SliderLoaderDisplay>& type) {
    type.Base<ABaseLoaderDisplay>().Field<&SliderLoaderDisplay::_ProgressSlider>("_ProgressSlider");
}
void SliderLoaderDisplay::SetFillAmount(float fillAmount) { _ProgressSlider->SetValue(fillAmount); }

void SparkedLoaderDisplay::Describe(TypeBuilder<SparkedLoaderDisplay>& type) {
    type.Base<ABaseLoaderDisplay>()
        .Field<&SparkedLoaderDisplay::_ImageLoading>("_ImageLoading")
        .Field<&SparkedLoaderDisplay::_RectTransformSpark>("_RectTransformSpark")
        .Field<&SparkedLoaderDisplay::_RectTransformLoadingBar>("_RectTransformLoadingBar");
}
void SparkedLoaderDisplay::SetFillAmount(float fillAmount) {
    SetSparkPosition(fillAmount);
    if (_ImageLoading) _ImageLoading->SetFillAmount(fillAmount);
}
void SparkedLoaderDisplay::SetSparkPosition(float t) {
    if (!_RectTransformSpark || !_RectTransformLoadingBar) return;
    const Rect bar = _RectTransformLoadingBar->LocalRect();
    Vec3 position = _RectTransformSpark->LocalPosition();
    position.x = Math::Lerp(bar.x, bar.x + bar.width, t);
    _RectTransformSpark->SetLocalPosition(position);
}

void LoadingScreenController::Describe(TypeBuilder<LoadingScreenController>& type) {
    type.Base<Component>().Field<&LoadingScreenController::_LoaderDisplay>("_LoaderDisplay");
}

}  // namespace Orvik::Core
