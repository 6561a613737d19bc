#include "game/meta/kit/widgets/RadialLayout.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/motion/TransformTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar::UI {

void RadialLayoutElement::Describe(TypeBuilder<RadialLayoutElement>& type) {
    type.Base<Component>()
        .Field<&RadialLayoutElement::ignoreLayout>("ignoreLayout")
        .Field<&RadialLayoutElement::elementWeight>("elementWeight");
}
void RadialLayoutElement::RequestParentLayout() {
    if (auto* rectangle = RectTransform::From(&GetTransform())) MarkForLayout(*rectangle);
}

void EnhancedRadialLayout::Describe(TypeBuilder<EnhancedRadialLayout>& type) {
    type.Base<LayoutGroup>()
        .Field<&EnhancedRadialLayout::radius>("radius")
        .Field<&EnhancedRadialLayout::clockwise>("clockwise")
        .Field<&EnhancedRadialLayout::angleOffset>("angleOffset")
        .Field<&EnhancedRadialLayout::rotateElements>("rotateElements")
        .Field<&EnhancedRadialLayout::startElementAngle>("startElementAngle");
}
void EnhancedRadialLayout::OnEnable() {
    LayoutGroup::OnEnable();
    PlaceElements();
}
void EnhancedRadialLayout::PlaceElements() {
    _elements.clear();
    float totalWeight = 0;
    for (Transform& child : GetTransform().Children()) {
        if (!RectTransform::From(&child)) continue;
        auto* element = child.Get<RadialLayoutElement>();
        if (!element) element = &child.GetSceneObject().Add<RadialLayoutElement>();
        if (element->ignoreLayout) continue;
        _elements.emplace_back(element);
        totalWeight += element->elementWeight;
    }
    if (totalWeight <= 0) return;
    const float direction = clockwise ? -1.0f : 1.0f;
    float sliceStart = 0;  // the first slice is centered at the top, so all angles below are shifted back by half of it
    for (const Ref<RadialLayoutElement>& element : _elements) {
        const float slice = element->elementWeight / totalWeight * 360;
        element->currentAngle = slice;
        const float angle = angleOffset + 90 + direction * (sliceStart + (slice - _elements.front()->currentAngle) / 2);
        sliceStart += slice;
        if (!element->GetSceneObject().IsActive()) continue;
        Transform& transform = element->GetTransform();
        transform.SetLocalPosition(Vec3(std::cos(glm::radians(angle)), std::sin(glm::radians(angle)), 0) * radius);
        transform.SetLocalRotation(Math::FromEuler({0, 0, startElementAngle + (rotateElements ? angle - 90 : 0)}));
    }
}

void RadialLayoutRotator::Describe(TypeBuilder<RadialLayoutRotator>& type) {
    type.Base<Component>()
        .Field<&RadialLayoutRotator::rotatingPart>("rotatingPart")
        .Field<&RadialLayoutRotator::radialLayout>("radialLayout")
        .Field<&RadialLayoutRotator::rotationEaseType>("rotationEaseType")
        .Field<&RadialLayoutRotator::rotationEase>("rotationEase")
        .Field<&RadialLayoutRotator::rotationCurve>("rotationCurve")
        .Field<&RadialLayoutRotator::clockwise>("clockwise")
        .Field<&RadialLayoutRotator::spinDuration>("spinDuration")
        .Field<&RadialLayoutRotator::spinRotations>("spinRotations")
        .Field<&RadialLayoutRotator::angleSafeZone>("angleSafeZone")
        .Field<&RadialLayoutRotator::ignoreTimeScale>("ignoreTimeScale");
}
void RadialLayoutRotator::RotateToSegment(int index) {
    const auto& elements = radialLayout->Elements();
    if (index >= 0 && index < static_cast<int>(elements.size())) RotateToSegment(*elements[static_cast<std::size_t>(index)]);
}
void RadialLayoutRotator::RotateToSegment(const Component& elementComponent) {
    if (const auto* element = elementComponent.Get<RadialLayoutElement>()) RotateToSegment(*element);
}
void RadialLayoutRotator::RotateToSegment(const RadialLayoutElement& element) {
    const float center = Math::Repeat(360 - Math::ToEuler(element.GetTransform().LocalRotation()).z, 360);
    const float maxOffset = std::max(element.currentAngle / 2 - angleSafeZone, 0.0f);
    RotateToAngle(GlobalRandom().Range(center - maxOffset, center + maxOffset));
}
void RadialLayoutRotator::RotateToAngle(float angle) {
    const float fullRotations = spinRotations * 360 * (clockwise ? -1.0f : 1.0f);
    _spinTween.Kill();
    _spinTween = Tweens::LocalRotate(*rotatingPart, {0, 0, angle + fullRotations}, spinDuration, RotateMode::Beyond360);
    _spinTween.SetUnscaled(ignoreTimeScale);
    if (rotationEaseType == EaseType::Ease)
        _spinTween.SetEase(rotationEase);
    else
        _spinTween.SetEase(rotationCurve);
}
void RadialLayoutRotator::ResetRotation() {
    _spinTween.Kill();
    rotatingPart->SetLocalRotation({1, 0, 0, 0});
}

}  // namespace Kelmar::UI
