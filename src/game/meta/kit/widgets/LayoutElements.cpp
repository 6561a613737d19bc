#include "game/meta/kit/widgets/LayoutElements.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"

using namespace Engine;

namespace Kelmar::UI {

void HeightDrivenLayoutElement::Describe(TypeBuilder<HeightDrivenLayoutElement>& type) {
    type.Base<Component>()
        .Field<&HeightDrivenLayoutElement::_MinHeight>("_MinHeight")
        .Field<&HeightDrivenLayoutElement::_PreferredHeight>("_PreferredHeight")
        .Field<&HeightDrivenLayoutElement::_FlexibleHeight>("_FlexibleHeight")
        .Field<&HeightDrivenLayoutElement::_AspectRatio>("_AspectRatio")
        .Field<&HeightDrivenLayoutElement::_LayoutPriority>("_LayoutPriority");
}
float HeightDrivenLayoutElement::PreferredWidth() const {
    return _AspectRatio * RectTransform::Require(*this, "HeightDrivenLayoutElement").LocalRect().height;
}
void HeightDrivenLayoutElement::RequestParentLayout() {
    if (auto* rectangle = RectTransform::From(&GetTransform())) MarkForLayout(*rectangle);
}

void RichTextLayoutElement::Describe(TypeBuilder<RichTextLayoutElement>& type) {
    type.Base<Component>().Field<&RichTextLayoutElement::_TextComponent>("_TextComponent");
}
int RichTextLayoutElement::LayoutPriority() const { return _TextComponent->LayoutPriority() + 1; }

void ScrollerSoftFade::Describe(TypeBuilder<ScrollerSoftFade>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ScrollerSoftFade::_ScrollRect>("_ScrollRect")
        .Field<&ScrollerSoftFade::_RectMask>("_RectMask")
        .Field<&ScrollerSoftFade::_FadeSize>("_FadeSize");
}
void ScrollerSoftFade::OnShow() {
    AViewBehaviour::OnShow();
    ListenWhileShown(_ScrollRect->SignalValueChanged(), {this, &ScrollerSoftFade::UpdateFade});
    UpdateFade(_ScrollRect->NormalizedPosition());
}
void ScrollerSoftFade::UpdateFade(Vec2 normalizedPosition) {
    const bool canFade = _ScrollRect->ScrollsHorizontally() && _FadeSize > 0;
    if (!canFade) {
        _RectMask->SetInsets(Vec4(0));
        _RectMask->SetSoftness(Vec2(0));
        return;
    }

    // The farther the view is scrolled away from the start or end of the content, the wider is the faded area there, up to _FadeSize.
    const float contentWidth = _ScrollRect->Content()->LocalRect().width;
    const float distanceToStart = contentWidth * normalizedPosition.x;
    const float distanceToEnd = contentWidth - distanceToStart;
    const float leftFadeRatio = Math::Clamp01(distanceToStart / _FadeSize);
    const float rightFadeRatio = Math::Clamp01(distanceToEnd / _FadeSize);
    FadeEdges(leftFadeRatio, rightFadeRatio);
}
void ScrollerSoftFade::FadeEdges(float leftFadeRatio, float rightFadeRatio) {
    // The mask has the same softness at both edges. To fade an edge less, a negative inset moves its soft area out of the view.
    const float leftInset = -(1 - leftFadeRatio) * _FadeSize;
    const float rightInset = -(1 - rightFadeRatio) * _FadeSize;
    _RectMask->SetInsets({leftInset, 0, rightInset, 0});
    const float softness = std::floor(std::max(leftFadeRatio, rightFadeRatio) * _FadeSize);
    _RectMask->SetSoftness({softness, 0});
}

}  // namespace Kelmar::UI
