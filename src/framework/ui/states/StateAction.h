#pragma once
#include <array>
#include <string>

#include "engine/core/Type.h"

namespace Engine {
class Animator;
class SceneObject;
}  // namespace Engine
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

namespace Orvik::StateControls::StateChange {

enum class StateBehaviour : std::int32_t { None = 0, Activate = 1, Deactivate = 2, ToggleOn = 3, ToggleOff = 4, AnimateState = 5 };
inline std::array<Engine::EnumName, 6> EnumNames(StateBehaviour) {
    return {{{"None", 0}, {"Activate", 1}, {"Deactivate", 2}, {"ToggleOn", 3}, {"ToggleOff", 4}, {"AnimateState", 5}}};
}

// An action that is defined in content. Behaviour selects what Apply() does and which of the targets it uses.
struct StateAction {
    static void Describe(Engine::TypeBuilder<StateAction>& type);
    void Apply() const;

    StateBehaviour Behaviour = StateBehaviour::None;
    Engine::Ref<Engine::SceneObject> TargetObject;
    Engine::Ref<Toggle::AToggleableBehaviour> TargetToggle;
    Engine::Ref<Engine::Animator> TargetAnimator;
    std::string AnimationState;
};

}  // namespace Orvik::StateControls::StateChange
