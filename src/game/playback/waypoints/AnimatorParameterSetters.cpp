#include "game/playback/waypoints/AnimatorParameterSetters.h"

#include "engine/motion/Animator.h"

using namespace Engine;

namespace Kelmar::Animations {

void IAnimatorParameterSetter::Describe(TypeBuilder<IAnimatorParameterSetter>&) {}
void AAnimatorParameterSetter::Describe(TypeBuilder<AAnimatorParameterSetter>& type) {
    type.Base<IAnimatorParameterSetter>()
        .Field<&AAnimatorParameterSetter::_animatorParameter>("_animatorParameter")
        .Field<&AAnimatorParameterSetter::_timeOffset>("_timeOffset");
}

void AnimatorBoolParameterSetter::Describe(TypeBuilder<AnimatorBoolParameterSetter>& type) {
    type.Base<AAnimatorParameterSetter>().Field<&AnimatorBoolParameterSetter::_value>("_value");
}
void AnimatorBoolParameterSetter::Apply(Animator& animator) const { animator.SetBool(AnimatorParameter(), _value); }

void AnimatorFloatParameterSetter::Describe(TypeBuilder<AnimatorFloatParameterSetter>& type) {
    type.Base<AAnimatorParameterSetter>().Field<&AnimatorFloatParameterSetter::_value>("_value");
}
void AnimatorFloatParameterSetter::Apply(Animator& animator) const { animator.SetFloat(AnimatorParameter(), _value); }

void AnimatorTriggerParameterSetter::Describe(TypeBuilder<AnimatorTriggerParameterSetter>& type) { type.Base<AAnimatorParameterSetter>(); }
void AnimatorTriggerParameterSetter::Apply(Animator& animator) const { animator.SetTrigger(AnimatorParameter()); }

void AnimatorResetTriggerParameterSetter::Describe(TypeBuilder<AnimatorResetTriggerParameterSetter>& type) {
    type.Base<AAnimatorParameterSetter>();
}
void AnimatorResetTriggerParameterSetter::Apply(Animator& animator) const { animator.ResetTrigger(AnimatorParameter()); }

}  // namespace Kelmar::Animations
