#include "framework/view/window/WindowCheck.h"

#include <algorithm>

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

bool ReportsItsEnd(const AnimatorState& state) {
    return std::ranges::any_of(state._Clips, [](const StateClip& clip) {
        return std::ranges::any_of(clip._Clip->Events(), [](const ClipEvent& event) {
            return event.Operation == "OnOpenAnimationFinished" || event.Operation == "OnCloseAnimationFinished";
        });
    });
}

// The opening and closing animations are the states that are left automatically at the end of their clip.
void CheckAnimation(const AnimatorController& controller, std::vector<std::string>& errors) {
    for (const AnimatorLayer& layer : controller.Layers())
        for (const AnimatorTransition& transition : layer._Transitions) {
            const bool leavesAtEnd = transition._AtEnd && transition.FromIndex >= 0;
            if (!leavesAtEnd || ReportsItsEnd(layer._States[static_cast<std::size_t>(transition.FromIndex)])) continue;
            errors.push_back("the clips of the state '" + transition._From + "' of '" + controller.Name() +
                             "' call neither OnOpenAnimationFinished nor OnCloseAnimationFinished");
        }
}

}  // namespace

void CheckWindows(const Object& object, std::vector<std::string>& errors) {
    if (const auto* definition = Cast<WindowDefinition>(&object)) {
        if (!Content::Load<SceneObject>(definition->ResourcePath))
            errors.push_back("there is no window '" + definition->ResourcePath + "'");
        for (const Ref<WindowDefinition>& other : Content::LoadAll<WindowDefinition>())
            if (other != Ref(definition) && other->ID == definition->ID)
                errors.push_back("'" + other->Name() + "' has the ID '" + definition->ID + "' too");
    }
    if (const auto* segment = Cast<Animation::WindowAnimationBridge>(&object))
        ForEachValue<Ref<Animator>>(*segment, [&](const Ref<Animator>& animator) {
            if (animator)
                ForEachValue<Ref<AnimatorController>>(*animator, [&](const Ref<AnimatorController>& controller) {
                    if (controller) CheckAnimation(*controller, errors);
                });
        });
}

}  // namespace Orvik::View::Window
