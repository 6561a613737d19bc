#pragma once
#include <array>
#include <vector>

#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Layout.h"

// A wheel: children around a circle, each in a slice as wide as its weight, and the spin that ends in one of them.
namespace Kelmar::UI {

class RadialLayoutElement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RadialLayoutElement>& type);
    bool ignoreLayout = false;
    float elementWeight = 1;
    float currentAngle = 0;  // of its slice, in degrees; the layout writes it

protected:
    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnParentChanged() override { Mark(); }

private:
    void Mark();
};

class EnhancedRadialLayout : public Engine::LayoutGroup {  // the first child stands on top; inactive ones keep their slices
public:
    static void Describe(Engine::TypeBuilder<EnhancedRadialLayout>& type);
    const std::vector<Engine::Ref<RadialLayoutElement>>& Elements() const { return _elements; }
    void ComputeHorizontal() override { Place(); }
    void ComputeVertical() override { Place(); }

protected:
    void OnEnable() override;

private:
    void Place();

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
    void RotateToSegment(int index);  // these: somewhere in that slice; one that is not there does nothing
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
    float angleSafeZone = 2;  // degrees kept free at both ends of the slice
    bool ignoreTimeScale = true;
    Engine::Tween _spin;
};
inline std::array<Engine::EnumName, 2> EnumNames(RadialLayoutRotator::EaseType) { return {{{"Ease", 0}, {"Curve", 1}}}; }

}  // namespace Kelmar::UI
