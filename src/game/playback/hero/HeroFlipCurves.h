#pragma once
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/motion/AnimationCurve.h"

// Curves for the progress of somersaults during a jump. Without a curve, somersaults begin and end slowly.
namespace Kelmar::Characters::Hero {

class AHeroFlipCurve : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AHeroFlipCurve>& type);
    // Returns the progress of the somersaults when the progress of the jump is t. Both go from 0 to 1.
    virtual float Evaluate(float t) const = 0;
};

class HeroFlipAnimCurve : public AHeroFlipCurve {
public:
    static void Describe(Engine::TypeBuilder<HeroFlipAnimCurve>& type);
    float Evaluate(float t) const override { return _AnimationCurve.Evaluate(t); }

private:
    Engine::AnimationCurve _AnimationCurve;
};

class HeroFlipCurvesProvider : public Engine::DataAsset {  // lists the curves that authoring tools offer
public:
    static void Describe(Engine::TypeBuilder<HeroFlipCurvesProvider>& type);
    const std::vector<Engine::Ref<AHeroFlipCurve>>& Definitions() const { return _Definitions; }

private:
    std::vector<Engine::Ref<AHeroFlipCurve>> _Definitions;
};

}  // namespace Kelmar::Characters::Hero
