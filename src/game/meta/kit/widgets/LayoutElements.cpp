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
    ListenWhileShown(_ScrollRect->SignalValueChanged(), {this, &ScrollerSoftFade::Apply});
    Apply(_ScrollRect->NormalizedPosition());
}
void ScrollerSoftFade::Apply(Vec2 normalizedPosition) {
    float leftFade = 0, rightFade = 0, size = 0;  // the fades go from 0 to 1
    if (_ScrollRect->ScrollsHorizontally() && _FadeSize > 0) {
        const float width = _ScrollRect->Content()->LocalRect().width, scrolled = width * normalizedPosition.x;
        size = _FadeSize;
        leftFade = Math::Clamp01(scrolled / size);
        rightFade = Math::Clamp01((width - scrolled) / size);
    }
    // Both edges share one softness. Where nothing is to be faded, the mask is extended, so that its soft edge lies outside the view.
    _RectMask->SetInsets({-(1 - leftFade) * size, 0, -(1 - rightFade) * size, 0});
    _RectMask->SetSoftness({std::floor(std::max(leftFade, rightFade) * size), 0});
}

}  // namespace Kelmar::UI
