#include "engine/motion/ClipCalls.h"

#include <set>

#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// Logs a warning, but only once for each method name.
void WarnAboutUnknownMethod(const std::string& method, const Ref<SceneObject>& object) {
    static constinit Resettable<std::set<std::string>> reportedMethods;
    const bool isNew = reportedMethods->insert(method).second;
    if (isNew) Log::Warning("A clip calls the method '" + method + "', but no component of this object has it", object);
}

}  // namespace

void CallEvent(SceneObject& object, const ClipEvent& event) {
    // Call the method on all components that have it. A called method may destroy the object, which sets objectRef to null.
    const std::string& methodName = event.Operation;
    const Ref<SceneObject> objectRef = &object;
    bool wasCalled = false;
    for (std::size_t i = 0; objectRef && i < object.Components().size(); ++i) {
        Component& component = *object.Components()[i];
        const bool hasMethod = component.GetType().Call(component, methodName, event.Argument.Content);
        if (hasMethod) wasCalled = true;
    }
    if (!wasCalled) WarnAboutUnknownMethod(methodName, objectRef);
}

}  // namespace Engine
