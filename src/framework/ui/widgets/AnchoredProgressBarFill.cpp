#include "framework/ui/widgets/AnchoredProgressBarFill.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace Orvik::CustomUI::Progress {

void AnchoredProgressBarFill::Describe(TypeBuilder<AnchoredProgressBarFill>& type) {
    type.Base<Component>()
        .Field<&AnchoredProgressBarFill::_fillDirection>("_fillDirection")
        .Field<&AnchoredProgressBarFill::PaddingLeft>("PaddingLeft")
        .Field<&AnchoredProgressBarFill::PaddingTop>("PaddingTop")
        .Field<&AnchoredProgressBarFill::PaddingRight>("PaddingRight")
        .Field<&AnchoredProgressBarFill::PaddingBottom>("PaddingBottom")
        .Field<&AnchoredProgressBarFill::_fillAmount>("_fillAmount");
}

void AnchoredProgressBarFill::SetFillAmount(float amount) {
    _fillAmount = amount;
    UpdateFill();
}

void AnchoredProgressBarFill::UpdateFill() {
    const float amount = std::clamp(_fillAmount, 0.0f, 1.0f);
    Vec2 min(0), max(1);
    switch (_fillDirection) {
        case BarFillDirection::LeftToRight:
            max.x = amount;
            break;
        case BarFillDirection::RightToLeft:
            min.x = 1 - amount;
            break;
        case BarFillDirection::BottomToTop:
            max.y = amount;
            break;
        case BarFillDirection::TopToBottom:
            min.y = 1 - amount;
            break;
    }
    RectTransform& rectangle = RectTransform::Require(*this, "AnchoredProgressBarFill");
    rectangle.SetAnchorMin(min);
    rectangle.SetAnchorMax(max);
    rectangle.SetAnchoredPosition({(PaddingLeft - PaddingRight) * 0.5f, (PaddingBottom - PaddingTop) * 0.5f});
    rectangle.SetSizeDelta({-PaddingLeft - PaddingRight, -PaddingBottom - PaddingTop});
}

}  // namespace Orvik::CustomUI::Progress
