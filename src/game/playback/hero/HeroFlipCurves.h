#pragma once
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/motion/AnimationCurve.h"

// How somersaults go over the time of a jump; waypoints name one in place of the usual smooth one.
namespace Kelmar::Characters::Hero {

class AHeroFlipCurve : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AHeroFlipCurve>& type);
    virtual float Evaluate(float t) const = 0;  // 1: all flips are done
};

class HeroFlipAnimCurve : public AHeroFlipCurve {
public:
    static void Describe(Engine::TypeBuilder<HeroFlipAnimCurve>& type);
    float Evaluate(float t) const override { return _AnimationCurve.Evaluate(t); }

private:
    Engine::AnimationCurve _AnimationCurve;
};

class HeroFlipCurvesProvider : public Engine::DataAsset {  // what level authors choose from
public:
    static void Describe(Engine::TypeBuilder<HeroFlipCurvesProvider>& type);
    const std::vector<Engine::Ref<AHeroFlipCurve>>& Definitions() const { return _Definitions; }

private:
    std::vector<Engine::Ref<AHeroFlipCurve>> _Definitions;
};

}  // namespace Kelmar::Characters::Hero
