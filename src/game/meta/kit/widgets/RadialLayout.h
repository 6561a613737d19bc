#pragma once
#include <array>
#include <vector>

#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Layout.h"

// A lucky wheel: a layout that gives each child a slice of a circle by its weight, and a rotator that spins the wheel to one of them.
namespace Kelmar::UI {

class RadialLayoutElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutElement>& type);
    bool ignoreLayout = false;
    float elementWeight = 1;
    float currentAngle = 0;  // width of the slice in degrees, written by the layout

protected:
    void OnEnable() override { RequestParentLayout(); }
    void OnDisable() override { RequestParentLayout(); }
    void OnParentChanged() override { RequestParentLayout(); }

private:
    void RequestParentLayout();
};

class EnhancedRadialLayout : public Engine::LayoutGroup {  // the first child is at the top; inactive children keep their slices
public:
    static void Describe(Engine::TypeBuilder<EnhancedRadialLayout>& type);
    const std::vector<Engine::Ref<RadialLayoutElement>>& Elements() const { return _elements; }
    void MeasureHorizontally() override { PlaceElements(); }
    void MeasureVertically() override { PlaceElements(); }

protected:
    void OnEnable() override;

private:
    void PlaceElements();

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
    // These three spin to a random angle within the slice. They do nothing if there is no such slice.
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
    float angleSafeZone = 2;  // degrees at both edges of a slice where the spin never ends
    bool ignoreTimeScale = true;
    Engine::Tween _spinTween;
};
inline std::array<Engine::EnumName, 2> EnumNames(RadialLayoutRotator::EaseType) { return {{{"Ease", 0}, {"Curve", 1}}}; }

}  // namespace Kelmar::UI
