#include "game/meta/kit/widgets/RadialLayout.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/motion/TransformTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Kelmar::UI {

static constexpr float TopAngle = 90;  // in degrees, like all angles in this file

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
void EnhancedRadialLayout::CollectElements() {
    _elements.clear();
    for (Transform& child : GetTransform().Children()) {
        if (!RectTransform::From(&child)) continue;
        auto* element = child.Get<RadialLayoutElement>();
        if (!element) element = &child.GetSceneObject().Add<RadialLayoutElement>();
        if (!element->ignoreLayout) _elements.emplace_back(element);
    }
}
static float SumWeights(const std::vector<Ref<RadialLayoutElement>>& elements) {
    float totalWeight = 0;
    for (const Ref<RadialLayoutElement>& element : elements) totalWeight += element->elementWeight;
    return totalWeight;
}
void EnhancedRadialLayout::PlaceElements() {
    // Each element gets a slice of the circle. The size of the slice depends on the element's weight.
    CollectElements();
    const float totalWeight = SumWeights(_elements);
    if (totalWeight <= 0) return;

    const auto getSliceSize = [totalWeight](const RadialLayoutElement& element) { return element.elementWeight / totalWeight * 360; };
    const float firstSliceSize = getSliceSize(*_elements.front());
    const float firstElementAngle = angleOffset + TopAngle;
    const float direction = clockwise ? -1.0f : 1.0f;
    float sliceStart = 0;  // angle from the start of the first slice to the start of the current slice
    for (const Ref<RadialLayoutElement>& element : _elements) {
        const float sliceSize = getSliceSize(*element);
        element->currentAngle = sliceSize;

        // Each element is in the middle of its slice, so its angle is measured from the middle of the first slice.
        const float angleFromFirstElement = sliceStart + (sliceSize - firstSliceSize) / 2;
        const float elementAngle = firstElementAngle + direction * angleFromFirstElement;
        if (element->GetSceneObject().IsActive()) PlaceElement(*element, elementAngle);

        sliceStart += sliceSize;
    }
}
void EnhancedRadialLayout::PlaceElement(RadialLayoutElement& element, float angle) const {
    const Vec3 directionFromCenter(std::cos(glm::radians(angle)), std::sin(glm::radians(angle)), 0);
    const float rotation = startElementAngle + (rotateElements ? angle - TopAngle : 0);
    element.GetTransform().SetLocalPosition(directionFromCenter * radius);
    element.GetTransform().SetLocalRotation(Math::FromEuler({0, 0, rotation}));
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
    const float elementAngle = Math::ToEuler(element.GetTransform().LocalRotation()).z;
    const float angleToTop = Math::Repeat(360 - elementAngle, 360);  // rotates the middle of the slice to the top
    const float maxOffset = std::max(element.currentAngle / 2 - angleSafeZone, 0.0f);
    RotateToAngle(GlobalRandom().Range(angleToTop - maxOffset, angleToTop + maxOffset));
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
    constexpr Quat NoRotation(1, 0, 0, 0);
    _spinTween.Kill();
    rotatingPart->SetLocalRotation(NoRotation);
}

void KeepUpright::Describe(TypeBuilder<KeepUpright>& type) { type.Base<Component>(); }
void KeepUpright::OnLateFrame() {
    constexpr Quat Upright(1, 0, 0, 0);
    GetTransform().SetRotation(Upright);
}

}  // namespace Kelmar::UI
