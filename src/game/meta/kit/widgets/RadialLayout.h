#pragma once
#include <array>
#include <vector>

#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Layout.h"

// A lucky wheel: the layout gives each child a slice of a circle according to its weight, and the rotator spins the wheel until a given
// slice is at the top.
namespace Kelmar::UI {

class RadialLayoutElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutElement>& type);
    bool ignoreLayout = false;
    float elementWeight = 1;
    float currentAngle = 0;  // width of the slice in degrees, set by the layout

protected:
    void OnEnable() override { RequestParentLayout(); }
    void OnDisable() override { RequestParentLayout(); }
    void OnParentChanged() override { RequestParentLayout(); }

private:
    void RequestParentLayout();
};

// Arranges its children in a circle. If angleOffset is 0, the first child is at the top. The slice of an inactive child stays empty.
class EnhancedRadialLayout : public Engine::LayoutGroup {
public:
    static void Describe(Engine::TypeBuilder<EnhancedRadialLayout>& type);
    const std::vector<Engine::Ref<RadialLayoutElement>>& Elements() const { return _elements; }
    void MeasureHorizontally() override { PlaceElements(); }
    void MeasureVertically() override { PlaceElements(); }

protected:
    void OnEnable() override;

private:
    void CollectElements();
    void PlaceElements();
    void PlaceElement(RadialLayoutElement& element, float angle) const;

    float radius = 0;
    bool clockwise = false;
    float angleOffset = 0;
    bool rotateElements = false;
    float startElementAngle = 0;
    std::vector<Engine::Ref<RadialLayoutElement>> _elements;
};

class RadialLayoutRotator : public Engine::Component {
public:
    enum class EaseType : int { Ease = 0, Curve = 1 };
    static void Describe(Engine::TypeBuilder<RadialLayoutRotator>& type);
    // Spins the wheel until the slice is at the top. A random part of the slice stops there. Does nothing if the slice does not exist.
    void RotateToSegment(int index);
    void RotateToSegment(const RadialLayoutElement& element);
    void RotateToSegment(const Engine::Component& elementComponent);
    void RotateToAngle(float angle);
    void ResetRotation();

private:
    Engine::Ref<Engine::Transform> rotatingPart;
    Engine::Ref<EnhancedRadialLayout> radialLayout;
    EaseType rotationEaseType = EaseType::Ease;
    Engine::Ease rotationEase = Engine::Ease::OutQuad;
    Engine::AnimationCurve rotationCurve;
    bool clockwise = false;
    float spinDuration = 2, spinRotations = 3;
    float angleSafeZone = 2;  // minimum distance between the final angle and the edges of the slice, in degrees
    bool ignoreTimeScale = true;
    Engine::Tween _spinTween;
};

// Keeps its object upright while the parent, such as the lucky wheel, turns.
class KeepUpright : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<KeepUpright>& type);

protected:
    void OnLateFrame() override;
};

inline std::array<Engine::EnumName, 2> EnumNames(RadialLayoutRotator::EaseType) { return {{{"Ease", 0}, {"Curve", 1}}}; }

}  // namespace Kelmar::UI
