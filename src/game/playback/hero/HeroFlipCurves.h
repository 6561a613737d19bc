#pragma once
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/motion/AnimationCurve.h"

// Curves for the progress of somersaults during a jump. A waypoint can choose one instead of the smooth default.
namespace Kelmar::Characters::Hero {

class AHeroFlipCurve : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AHeroFlipCurve>& type);
    virtual float Evaluate(float t) const = 0;  // t: progress of the jump, 0 to 1; returns 1 when all flips are done
};

class HeroFlipAnimCurve : public AHeroFlipCurve {
public:
    static void Describe(Engine::TypeBuilder<HeroFlipAnimCurve>& type);
    float Evaluate(float t) const override { return _AnimationCurve.Evaluate(t); }

private:
    Engine::AnimationCurve _AnimationCurve;
};

class HeroFlipCurvesProvider : public Engine::DataAsset {  // the curves that level authors can choose from
public:
    static void Describe(Engine::TypeBuilder<HeroFlipCurvesProvider>& type);
    const std::vector<Engine::Ref<AHeroFlipCurve>>& Definitions() const { return _Definitions; }

private:
    std::vector<Engine::Ref<AHeroFlipCurve>> _Definitions;
};

}  // namespace Kelmar::Characters::Hero
