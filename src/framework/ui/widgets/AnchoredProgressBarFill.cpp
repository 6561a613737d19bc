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

// The corners of a rectangle, as fractions of its parent rectangle.
struct Anchors {
    Vec2 Min = Vec2(0);
    Vec2 Max = Vec2(1);
};

static Anchors AnchorsOfFilledPart(AnchoredProgressBarFill::BarFillDirection direction, float amount) {
    using BarFillDirection = AnchoredProgressBarFill::BarFillDirection;
    Anchors anchors;
    switch (direction) {
        case BarFillDirection::LeftToRight:
            anchors.Max.x = amount;
            break;
        case BarFillDirection::RightToLeft:
            anchors.Min.x = 1 - amount;
            break;
        case BarFillDirection::BottomToTop:
            anchors.Max.y = amount;
            break;
        case BarFillDirection::TopToBottom:
            anchors.Min.y = 1 - amount;
            break;
    }
    return anchors;
}

void AnchoredProgressBarFill::UpdateFill() {
    const float amount = std::clamp(_fillAmount, 0.0f, 1.0f);
    const Anchors anchors = AnchorsOfFilledPart(_fillDirection, amount);

    // Fill this part of the parent rectangle, except for the paddings. The pivot must be in the centre of the rectangle.
    const Vec2 centerOffset((PaddingLeft - PaddingRight) * 0.5f, (PaddingBottom - PaddingTop) * 0.5f);
    const Vec2 sizeChange(-PaddingLeft - PaddingRight, -PaddingBottom - PaddingTop);
    RectTransform& rectangle = RectTransform::Require(*this, "AnchoredProgressBarFill");
    rectangle.SetAnchorMin(anchors.Min);
    rectangle.SetAnchorMax(anchors.Max);
    rectangle.SetAnchoredPosition(centerOffset);
    rectangle.SetSizeDelta(sizeChange);
}

}  // namespace Orvik::CustomUI::Progress
