#include "game/playback/hero/HeroAnimator.h"

#include "engine/core/RequireReference.h"
#include "engine/core/Resettable.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Transform.h"
#include "game/playback/hero/EyesBlinkController.h"
#include "game/playback/hero/HeroAnimFx.h"
#include "game/playback/waypoints/AnimatorParameterSetters.h"

using namespace Engine;

namespace Kelmar::Characters::Hero {

void HeroAnimator::Describe(TypeBuilder<HeroAnimator>& type) {
    type.Base<Component>()
        .Field<&HeroAnimator::characterAnimator>("characterAnimator")
        .Field<&HeroAnimator::heroFx>("heroFx")
        .Field<&HeroAnimator::_EyesBlinkController>("_EyesBlinkController");
}

Signal<int>& HeroAnimator::SignalAnimatorTriggerHash() {
    static constinit Resettable<Signal<int>> signal;
    return *signal;
}
Signal<const Animations::IAnimatorParameterSetter&>& HeroAnimator::SignalAnimatorParameter() {
    static constinit Resettable<Signal<const Animations::IAnimatorParameterSetter&>> signal;
    return *signal;
}
Signal<bool, float>& HeroAnimator::SignalSetUpperBodyAnimInProgress() {
    static constinit Resettable<Signal<bool, float>> signal;
    return *signal;
}

void HeroAnimator::OnWake() {
    _layerAim = RequireReference(characterAnimator, "characterAnimator").LayerIndex("Aim");
    _layerUpperBody = characterAnimator->LayerIndex("UpperBody");
    RequireReference(heroFx, "heroFx");
    RequireReference(_EyesBlinkController, "_EyesBlinkController");
}
void HeroAnimator::OnStart() {
    SignalAnimatorTriggerHash().AddListener({this, &HeroAnimator::SetTrigger});
    SignalAnimatorParameter().AddListener({this, &HeroAnimator::OnAnimatorParameterRequested});
    SignalSetUpperBodyAnimInProgress().AddListener({this, &HeroAnimator::SetUpperBodyAnimInProgress});
}
void HeroAnimator::OnAnimatorParameterRequested(const Animations::IAnimatorParameterSetter& setter) { setter.Apply(*characterAnimator); }

void HeroAnimator::ApplyVelocity(Vec3 velocity) {
    SetFloat(VELOCITY_FWD, velocity.z);
    SetFloat(VELOCITY_RIGHT, -velocity.x);
}

void HeroAnimator::ApplyAimDirection(Vec3 worldAimDirection, float aimIntensity) {
    SetCurrentAimIntensity(aimIntensity);
    const Vec3 localDirection = characterAnimator->GetTransform().DirectionToLocal(worldAimDirection);
    const Vec2 aim = Math::Normalize(Vec2(localDirection.z, localDirection.y));
    SetFloat(AIM_X, aim.x);
    SetFloat(AIM_Y, aim.y);
}
void HeroAnimator::SetCurrentAimIntensity(float intensity) {
    _currentAimIntensity = intensity;
    heroFx->SlowMoToggle(intensity > 0);
    _EyesBlinkController->SquintToggle(intensity > 0);
    UpdateLayerWeights();
}

void HeroAnimator::SetUpperBodyAnimInProgress(bool isUpperBodyAnimInProgress, float duration) {
    const auto getWeight = [this] { return _upperBodyAnimWeight; };
    const auto setWeight = [this](float weight) {
        _upperBodyAnimWeight = weight;
        UpdateLayerWeights();
    };
    const float targetWeight = isUpperBodyAnimInProgress ? 1 : 0;
    _upperBodyTween.Kill();
    _upperBodyTween = Tweens::To(*this, getWeight, setWeight, targetWeight, duration);
    _upperBodyTween.SetEase(Ease::InOutCubic);
}
void HeroAnimator::UpdateLayerWeights() {
    characterAnimator->SetLayerWeight(_layerUpperBody, _upperBodyAnimWeight);
    characterAnimator->SetLayerWeight(_layerAim, Math::Clamp01(_currentAimIntensity - _upperBodyAnimWeight));
}

void UpperBodyAnimationStateMachineBehaviour::Describe(TypeBuilder<UpperBodyAnimationStateMachineBehaviour>& type) {
    type.Base<AnimatorStateBehaviour>()
        .Field<&UpperBodyAnimationStateMachineBehaviour::_FadeInDuration>("_FadeInDuration")
        .Field<&UpperBodyAnimationStateMachineBehaviour::_FadeOutDuration>("_FadeOutDuration");
}

}  // namespace Kelmar::Characters::Hero
