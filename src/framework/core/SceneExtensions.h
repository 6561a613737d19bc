#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/core/Type.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
class Camera;
}

// Small functions for scene objects, components and transforms. Searches return null or false if nothing is found.
namespace Orvik::Core::ExtensionMethods {

struct SceneObjectExtensions {
    template <class T> static T& GetOrAddComponent(Engine::SceneObject& object, bool* newlyAdded = nullptr) {
        return GetOrAddComponent<T, T>(object, newlyAdded);
    }
    template <class Base, class T> static Base& GetOrAddComponent(Engine::SceneObject& object, bool* newlyAdded = nullptr) {
        Base* found = object.Get<Base>();
        if (newlyAdded) *newlyAdded = !found;
        return found ? *found : object.Add<T>();
    }
    static Engine::Component& GetOrAddComponent(Engine::SceneObject& object, const Engine::Type& type);

    template <class T> static T* GetComponentInParentExclusive(const Engine::Component& component, bool includeInactive) {
        const Engine::Transform* parent = component.GetTransform().Parent();
        return parent ? parent->GetSceneObject().FindUpwards<T>(includeInactive) : nullptr;
    }
    // Searches the object and its ancestors. Skips inactive objects.
    template <class T> static bool TryGetComponentInParent(const Engine::SceneObject& object, T*& result) {
        result = object.FindUpwards<T>();
        return result != nullptr;
    }
    // Searches the object and everything below it. When a T is found, the objects below this T are skipped.
    template <class T> static void GetTopComponentsInChildren(const Engine::SceneObject& object, std::vector<T*>& results) {
        if (T* found = object.Get<T>()) {
            results.push_back(found);
            return;
        }
        for (const Engine::Transform& child : object.GetTransform().Children()) GetTopComponentsInChildren(child.GetSceneObject(), results);
    }

    static void SetLayer(Engine::SceneObject& parent, int layer, bool includeChildren = false);
    // Calls the action for the object itself, then for the objects below. If includeInactive is false, skips inactive objects below.
    static void RunOnChildrenRecursive(Engine::Ref<Engine::SceneObject> object, const Engine::Callback<void(Engine::SceneObject&)>& action,
                                       bool includeInactive = true);
    static Engine::Ref<Engine::Camera> FrontmostCamera();  // the camera that draws on the screen last
    static void SetActive(const std::vector<Engine::Ref<Engine::SceneObject>>& objects, bool active);
    static void ApplyHideFlagsRecursively(Engine::SceneObject& object, int hideFlags);

    // These functions find an active or inactive object by its path from a root object: "Root/A/B" or "/Root\A\B".
    static Engine::Transform* FindIncludingInactiveInScene(std::string_view path, Engine::Ref<Engine::Scene> scene);
    static Engine::Transform* FindIncludingInactiveInScene(std::string_view path, std::string_view scenePath);
    static Engine::Transform* FindIncludingInactiveInAnyOpenedScene(std::string_view path);
    // Finds the object at the end of the path, a list of names. `currentDepth` is the index of the name that `current` must have.
    static Engine::Transform* FindAnywhereWithPath(Engine::Transform& current, const std::vector<std::string>& path,
                                                   std::size_t currentDepth = 0);
};

// Delayed calls, and SortChildren(). A call of an Invoke function is cancelled when its owner is destroyed or the owner's object is
// deactivated. The owner's object must be active. The Invoke functions throw ArgumentNullError if the action is empty.
struct ComponentExtensions {
    using Action = Engine::Callback<void()>;
    static Engine::RoutineHandle InvokeAfterTime(Engine::Component& owner, Action action, float time);
    static Engine::RoutineHandle InvokeAfterTimeRealtime(Engine::Component& owner, Action action, float time);
    static Engine::RoutineHandle InvokeInFrames(Engine::Component& owner, Action action, int frames);  // 0 calls the action immediately
    static Engine::RoutineHandle InvokeNextFrame(Engine::Component& owner, Action action) {
        return InvokeInFrames(owner, std::move(action), 1);
    }
    static Engine::RoutineHandle InvokeOnEndOfFrame(Engine::Component& owner, Action action);
    static Engine::RoutineHandle InvokeWhen(Engine::Component& owner, Engine::Callback<bool()> predicate, Action action);

    static Engine::Routine ExecuteAfterTime(Action action, float delay);
    static Engine::Routine ExecuteAfterTimeRealtime(Action action, float delay);
    static Engine::Routine ExecuteAfterFrames(Action action, int frames);
    static Engine::Routine ExecuteOnEndOfFrame(Action action);
    static Engine::Routine ExecuteOnPredicate(Engine::Callback<bool()> predicate, Action action);

    template <class Compare> static void SortChildren(Engine::Transform& transform, Compare isBefore) {
        std::vector<Engine::Transform*> children;
        for (Engine::Transform& child : transform.Children()) children.push_back(&child);
        std::sort(children.begin(), children.end(), isBefore);
        for (std::size_t i = 0; i < children.size(); ++i) children[i]->SetSiblingIndex(static_cast<int>(i));
    }
};

struct TransformExtensions {
    static auto GetChildren(const Engine::Transform& parent) { return parent.Children(); }
    using Excluded = std::vector<Engine::Ref<Engine::SceneObject>>;
    static void DestroyChildren(Engine::Transform& parent, const Excluded& excludedObjects = {});
    static void DestroyChildrenImmediate(Engine::Transform& parent, const Excluded& excludedObjects = {});
    // Moves all children from one parent to another. Throws ArgumentError if newParent is oldParent itself or below it.
    static void ReParentChildren(Engine::Transform& oldParent, Engine::Transform& newParent, bool worldPositionStays);
    static std::string GetFullPath(const Engine::Transform& current);  // "/Menu/Play"
    static std::string GetPath(const Engine::Component& component) { return GetFullPath(component.GetTransform()); }
    static std::string GetFullPath(const Engine::Component& component);  // "/Menu/Play/Engine.Image"
};

}  // namespace Orvik::Core::ExtensionMethods
