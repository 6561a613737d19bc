#include "framework/data/RandomAnimationBehaviour.h"

#include "engine/core/Random.h"
#include "engine/motion/Animator.h"

using namespace Engine;

namespace Orvik::Utils {

void RandomAnimationBehaviour::Describe(TypeBuilder<RandomAnimationBehaviour>& type) {
    type.Base<AnimatorStateBehaviour>()
        .Field<&RandomAnimationBehaviour::ParameterName>("ParameterName")
        .Field<&RandomAnimationBehaviour::AnimationsCount>("AnimationsCount");
}
void RandomAnimationBehaviour::OnMachineEntered(Animator& animator) {
    animator.SetInteger(ParameterName, GlobalRandom().Range(0, AnimationsCount));
}
void RandomAnimationBehaviour::OnMachineLeft(Animator& animator) {
    AnimatorStateBehaviour::OnMachineLeft(animator);
    OnStateExitEvent();
}

}  // namespace Orvik::Utils
