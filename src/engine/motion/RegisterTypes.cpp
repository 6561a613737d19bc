#include "engine/RegisterEngine.h"
#include "engine/motion/Animator.h"
#include "engine/motion/AnimatorController.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/motion/SoftBoneChain.h"
#include "engine/motion/TweenPool.h"
#include "engine/scene/Loop.h"

namespace Engine {

void RegisterMotionTypes() {
    RegisterType<AnimationCurve>();
    RegisterType<AnimationCurve::Key>();
    RegisterType<ColorGradient>();
    RegisterType<ColorGradient::Key>();
    RegisterType<ClipEvent>();
    RegisterType<AnimationClip>();
    RegisterType<AnimatorStateBehaviour>();
    RegisterType<StateClip>();
    RegisterType<AnimatorState>();
    RegisterType<AnimatorCondition>();
    RegisterType<AnimatorTransition>();
    RegisterType<AnimatorLayer>();
    RegisterType<AnimatorController>();
    RegisterType<Animator>();
    RegisterType<ClipAnimation>();
    RegisterType<SoftBoneChain>();

    Loop::AddToPhase(Phase::Physics, [](float delta, float unscaled) { Tweens::Update(TweenUpdate::PhysicsStep, delta, unscaled); });
    Loop::AddToPhase(Phase::Tweens, [](float delta, float unscaled) { Tweens::Update(TweenUpdate::Frame, delta, unscaled); });
    Loop::AddToPhase(Phase::Animators, Animator::UpdateAll);
    Loop::AddToPhase(Phase::Animators, [](float delta, float) { ClipAnimation::UpdateAll(delta); });
    Loop::AddToPhase(Phase::LateFrame, [](float delta, float unscaled) { Tweens::Update(TweenUpdate::LateFrame, delta, unscaled); });
    Loop::AddToPhase(Phase::LateFrame, [](float delta, float) { SoftBoneChain::UpdateAll(delta); });
    Loop::AddAtStop([] { TweenPool::Instance().Clear(); });
}

}  // namespace Engine
