#include "engine/motion/ClipCalls.h"

#include <set>

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void CallEvent(SceneObject& object, const ClipEvent& event) {
    const Ref<SceneObject> alive = &object;
    bool isFound = false;
    for (std::size_t i = 0; alive && i < object.Components().size(); ++i) {
        Component& component = *object.Components()[i];
        isFound |= component.GetType().Call(component, event.Operation, event.Argument.Content);
    }
    static constinit ProcessState<std::set<std::string>> warned;
    if (!isFound && warned->insert(event.Operation).second)
        Log::Warning("A clip calls '" + event.Operation + "', which no component here has", alive);
}

}  // namespace Engine
