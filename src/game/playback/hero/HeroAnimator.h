#pragma once
#include "engine/core/MathTypes.h"
#include "engine/motion/Animator.h"
#include "engine/motion/AnimatorController.h"
#include "engine/motion/Tween.h"

namespace Kelmar::Animations {
class IAnimatorParameterSetter;
}

namespace Kelmar::Characters::Hero {
class EyesBlinkController;
class HeroAnimFx;

// Sets the parameters and layer weights of the hero's animator. The static Request functions work without a reference to the hero.
class HeroAnimator : public Engine::Component {
public:
    static constexpr int VELOCITY_FWD = Engine::Animator::Hash("VelocityFwd"), VELOCITY_RIGHT = Engine::Animator::Hash("VelocityRight"),
                         AIM_X = Engine::Animator::Hash("AimX"), AIM_Y = Engine::Animator::Hash("AimY"),
                         RELOAD = Engine::Animator::Hash("Reload"), TRIUMPH = Engine::Animator::Hash("Triumph"),
                         WALL_BREAK = Engine::Animator::Hash("WallBreak"), SPIN = Engine::Animator::Hash("Rolling"),
                         PACE = Engine::Animator::Hash("Pace"), TUCK = Engine::Animator::Hash("Tuck");

    static void Describe(Engine::TypeBuilder<HeroAnimator>& type);

    void ApplyVelocity(Engine::Vec3 velocity);  // z points forwards; the length is 1 at full speed
    void ApplyAimDirection(Engine::Vec3 worldAimDirection, float aimIntensity);
    float CurrentAimIntensity() const { return _currentAimIntensity; }
    void SetCurrentAimIntensity(float intensity);  // an intensity above 0 turns on the hero's slow-motion effects
    // While an upper-body animation is in progress, the arms do not follow the aim. `duration` is the length of the transition in scaled
    // seconds.
    void SetUpperBodyAnimInProgress(bool isUpperBodyAnimInProgress, float duration);

    void AnimateReload() { SetTrigger(RELOAD); }
    void AnimateTriumph() { SetTrigger(TRIUMPH); }
    void AnimateWallBreak() { SetTrigger(WALL_BREAK); }
    void SetSpin(bool spin) { SetFloat(SPIN, spin ? 1 : 0); }
    void SetTrigger(int parameter) { characterAnimator->SetTrigger(parameter); }
    void SetFloat(int parameter, float value) { characterAnimator->SetFloat(parameter, value); }
    void SetBool(int parameter, bool value) { characterAnimator->SetBool(parameter, value); }
    Hero::HeroAnimFx& HeroAnimFx() const { return *heroFx; }

    static void RequestAnimatorTrigger(int hash) { SignalAnimatorTriggerHash().Dispatch(hash); }
    static void RequestAnimatorParameter(const Animations::IAnimatorParameterSetter& setter) { SignalAnimatorParameter().Dispatch(setter); }
    static void RequestSetUpperBodyAnimInProgress(bool isUpperBodyAnimInProgress, float duration) {
        SignalSetUpperBodyAnimInProgress().Dispatch(isUpperBodyAnimInProgress, duration);
    }
    static Engine::Signal<int>& SignalAnimatorTriggerHash();
    static Engine::Signal<const Animations::IAnimatorParameterSetter&>& SignalAnimatorParameter();
    static Engine::Signal<bool, float>& SignalSetUpperBodyAnimInProgress();

protected:
    void OnWake() override;
    void OnStart() override;

private:
    void UpdateLayerWeights();
    void OnAnimatorParameterRequested(const Animations::IAnimatorParameterSetter& setter);

    Engine::Ref<Engine::Animator> characterAnimator;
    Engine::Ref<Hero::HeroAnimFx> heroFx;
    Engine::Ref<EyesBlinkController> _EyesBlinkController;

    int _layerAim = -1, _layerUpperBody = -1;
    float _currentAimIntensity = 0, _upperBodyAnimWeight = 0;
    Engine::Tween _upperBodyTween;
};

// For animator states that animate the hero's arms. The arms do not follow the aim while the state plays.
class UpperBodyAnimationStateMachineBehaviour : public Engine::AnimatorStateBehaviour {
public:
    static void Describe(Engine::TypeBuilder<UpperBodyAnimationStateMachineBehaviour>& type);
    void OnStateEntered(Engine::Animator&) override { HeroAnimator::RequestSetUpperBodyAnimInProgress(true, _FadeInDuration); }
    void OnStateLeft(Engine::Animator&) override { HeroAnimator::RequestSetUpperBodyAnimInProgress(false, _FadeOutDuration); }

private:
    float _FadeInDuration = 0.05f, _FadeOutDuration = 0.05f;
};

}  // namespace Kelmar::Characters::Hero
