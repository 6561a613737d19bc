#include "engine/RegisterEngine.h"
#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Tween.h"
#include "engine/motion/TweenPool.h"
#include "engine/scene/Loop.h"

namespace Engine {

void RegisterMotionTypes() {
    RegisterType<AnimationCurve>();
    RegisterType<AnimationCurve::Key>();
    RegisterType<ColorGradient>();
    RegisterType<ColorGradient::Key>();

    Loop::At(Phase::Physics, [](float delta, float unscaled) { Tweens::Update(TweenUpdate::PhysicsStep, delta, unscaled); });
    Loop::At(Phase::Tweens, [](float delta, float unscaled) { Tweens::Update(TweenUpdate::Frame, delta, unscaled); });
    Loop::At(Phase::LateFrame, [](float delta, float unscaled) { Tweens::Update(TweenUpdate::LateFrame, delta, unscaled); });
    Loop::AtStop([] { TweenPool::Shared().Clear(); });
}

}  // namespace Engine
