#include "framework/ui/states/StateAction.h"

#include "engine/core/Error.h"
#include "engine/motion/Animator.h"
#include "engine/scene/SceneObject.h"
#include "framework/ui/states/ToggleableBehaviour.h"

using namespace Engine;

namespace Orvik::StateControls::StateChange {

void StateAction::Describe(TypeBuilder<StateAction>& type) {
    type.Field<&StateAction::Behaviour>("Behaviour")
        .Field<&StateAction::TargetObject>("TargetObject")
        .Field<&StateAction::TargetToggle>("TargetToggle")
        .Field<&StateAction::TargetAnimator>("TargetAnimator")
        .Field<&StateAction::AnimationState>("AnimationState");
}

void StateAction::Apply() const {
    switch (Behaviour) {
        case StateBehaviour::None:
            return;
        case StateBehaviour::Activate:
        case StateBehaviour::Deactivate:
            if (TargetObject) TargetObject->SetActive(Behaviour == StateBehaviour::Activate);
            return;
        case StateBehaviour::ToggleOn:
        case StateBehaviour::ToggleOff:
            if (TargetToggle) TargetToggle->SetState(Behaviour == StateBehaviour::ToggleOn);
            return;
        case StateBehaviour::AnimateState:
            if (TargetAnimator) TargetAnimator->Play(AnimationState);
            return;
    }
    throw ArgumentRangeError("Behaviour", static_cast<int>(Behaviour));
}

}  // namespace Orvik::StateControls::StateChange
