#pragma once
#include <string>

#include "engine/core/Callback.h"
#include "engine/motion/AnimatorController.h"

namespace Orvik::Utils {

// Sets an animator parameter to a random index below AnimationsCount when the state machine is entered.
class RandomAnimationBehaviour : public Engine::AnimatorStateBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RandomAnimationBehaviour>& type);
    Engine::Callback<void()> OnStateExitEvent;  // called when the state machine is left
    void OnMachineEntered(Engine::Animator& animator) override;
    void OnMachineLeft(Engine::Animator& animator) override;

private:
    std::string ParameterName;
    int AnimationsCount = 3;
};

}  // namespace Orvik::Utils
