#include "engine/motion/ClipCalls.h"

#include <set>

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void CallEvent(SceneObject& player, const ClipEvent& event) {
    const Ref<SceneObject> alive = &player;
    bool isKnown = false;
    for (std::size_t i = 0; alive && i < player.Components().size(); ++i) {
        Component& component = *player.Components()[i];
        isKnown |= component.GetType().Call(component, event.Operation, event.Argument.Content);
    }
    static constinit ProcessState<std::set<std::string>> warned;
    if (!isKnown && warned->insert(event.Operation).second)
        Log::Warning("A clip calls '" + event.Operation + "', which no component here has", alive);
}

}  // namespace Engine
