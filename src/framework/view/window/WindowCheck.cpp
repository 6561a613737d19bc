#include "framework/view/window/WindowCheck.h"

#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "engine/motion/Animator.h"
#include "engine/motion/AnimatorController.h"
#include "engine/scene/SceneObject.h"
#include "framework/view/window/WindowAnimation.h"
#include "framework/view/window/WindowDefinition.h"

using namespace Engine;

namespace Orvik::View::Window {
namespace {

bool ReportsEndOfAnimation(const AnimatorState& state) {
    for (const StateClip& clip : state._Clips)
        for (const ClipEvent& event : clip._Clip->Events())
            if (event.Operation == "OnOpenAnimationFinished" || event.Operation == "OnCloseAnimationFinished") return true;
    return false;
}

// Returns the state that the transition leaves when the clips of the state have ended. In the Animator of a window, such a state opens or
// closes the window. Returns null for all other transitions.
const AnimatorState* FindOpeningOrClosingState(const AnimatorLayer& layer, const AnimatorTransition& transition) {
    const bool startsInAnyState = transition.FromStateIndex < 0;
    if (!transition._WaitsForEnd || startsInAnyState) return nullptr;
    return &layer._States[static_cast<std::size_t>(transition.FromStateIndex)];
}

// The opening and closing animations of a window must report their end. Otherwise, the window would never finish opening or closing.
void CheckAnimatorController(const AnimatorController& controller, std::vector<std::string>& errors) {
    for (const AnimatorLayer& layer : controller.Layers())
        for (const AnimatorTransition& transition : layer._Transitions) {
            const AnimatorState* state = FindOpeningOrClosingState(layer, transition);
            if (!state || ReportsEndOfAnimation(*state)) continue;
            errors.push_back("the clips of the state '" + transition._FromState + "' of '" + controller.Name() +
                             "' call neither OnOpenAnimationFinished nor OnCloseAnimationFinished");
        }
}

void CheckAnimator(const Animator& animator, std::vector<std::string>& errors) {
    ForEachValue<Ref<AnimatorController>>(animator, [&](const Ref<AnimatorController>& controller) {
        if (controller) CheckAnimatorController(*controller, errors);
    });
}

void CheckDefinition(const WindowDefinition& definition, std::vector<std::string>& errors) {
    if (!Content::Load<SceneObject>(definition.ResourcePath)) errors.push_back("there is no window '" + definition.ResourcePath + "'");
    for (const Ref<WindowDefinition>& other : Content::LoadAll<WindowDefinition>())
        if (other != Ref(&definition) && other->ID == definition.ID)
            errors.push_back("'" + other->Name() + "' has the ID '" + definition.ID + "' too");
}

}  // namespace

void CheckWindows(const Object& object, std::vector<std::string>& errors) {
    const auto* definition = Cast<WindowDefinition>(&object);
    if (definition) CheckDefinition(*definition, errors);

    const auto* animationSegment = Cast<Animation::WindowAnimationBridge>(&object);
    if (!animationSegment) return;
    ForEachValue<Ref<Animator>>(*animationSegment, [&](const Ref<Animator>& animator) {
        if (animator) CheckAnimator(*animator, errors);
    });
}

}  // namespace Orvik::View::Window
