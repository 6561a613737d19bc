#pragma once
#include <algorithm>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

// What the visual components ask of objects and lists.
namespace Brindle::Framework::Core::Extensions {

struct ObjectExtensions {
    template <class T> static bool IsNullOrDestroyed(const Engine::Ref<T>& value) { return !value; }
    static void DestroySave(Engine::Ref<Engine::Object> object) {  // none is harmless
        if (object) Engine::Destroy(object);
    }

    // The object's own ones first, also while it is inactive; then those below, depth first, of active objects or of all.
    template <class T> static std::vector<T*> GetComponentsWithChildren(const Engine::SceneObject& object, bool includeInactive) {
        std::vector<T*> found;
        object.GetBelow(found, includeInactive);
        if (found.empty())
            if (T* own = object.Get<T>()) found.push_back(own);
        return found;
    }
    template <class T> static std::vector<T*> GetComponentsInHierarchy(const Engine::SceneObject& object, bool includeInactive) {
        const Engine::Transform* top = &object.GetTransform();
        while (top->Parent()) top = top->Parent();
        return GetComponentsWithChildren<T>(top->GetSceneObject(), includeInactive);
    }
};

}  // namespace Brindle::Framework::Core::Extensions
