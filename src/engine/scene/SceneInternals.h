#pragma once
#include <span>
#include <string>
#include <vector>

#include "engine/core/TryOrLog.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// Marks a hook as running, so that PathOf() can add its name to the path of the object.
class RunningHook {
public:
    RunningHook(const Object* object, const char* name) : _outer(Current), _object(object), _name(name) { Current = this; }
    ~RunningHook() { Current = _outer; }
    RunningHook(const RunningHook&) = delete;
    RunningHook& operator=(const RunningHook&) = delete;

    void SetObject(const Object* object) { _object = object; }
    static std::string_view NameFor(const Object& object) {  // returns "" unless the running hook belongs to this object
        return Current && Current->_object == &object ? Current->_name : "";
    }

private:
    static thread_local const RunningHook* Current;
    const RunningHook* _outer;  // the hook during which this one was called, or null
    const Object* _object;
    const char* _name;
};

// Calls a hook. If the hook throws an exception, the exception is logged.
template <class Call> void CallHook(const Object& object, const char* name, const Call& call) {
    const RunningHook runningHook(&object, name);
    TryOrLog(call, &object);
}

// The engine's internal functions for building, activating and destroying trees of scene objects, and for calling the hooks of components.
// Game code uses SceneObject, Instantiate() and Scenes instead.
struct SceneInternals {
    // ---- Building trees. These functions do not activate objects. Only Reparent() may call a hook: OnRectSizeChanged().
    static SceneObject& MakeWithoutHooks(std::string name, Origin origin, bool withRectTransform);
    static Component& AddWithoutHooks(SceneObject& object, const Type& type, Origin origin);
    static void SetParentWithoutHooks(Transform& child, Transform* parent);
    static void Reparent(Transform& child, Transform* parent, bool keepWorldPose);
    static void CopyPose(Transform& to, const Transform& from);
    static void MoveToScene(SceneObject& root, Scene* scene);  // if `scene` is null, the object belongs to no scene afterwards
    static void SetActiveFlag(SceneObject& object, bool active) { object._isActive = active; }
    static void SetEnabledFlag(Component& component, bool enabled) { component._isEnabled = enabled; }

    // Returns the origin for new objects and components in the tree of `object`.
    static Origin OriginOf(const Object& object) { return object.IsTemplate() ? Origin::Template : Origin::Runtime; }

    // ---- Activating and deactivating
    // Activates trees. First calls OnWake() of all components on active objects, then OnEnable() of those that are enabled.
    static void Activate(std::span<SceneObject* const> roots);
    // Activates or deactivates the object if this is necessary after a change of its active flag, parent or scene.
    static void UpdateActiveState(SceneObject& object);
    static void WakeComponent(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);

    // ---- Destroying
    static void DestroyTree(SceneObject& root);
    static void DestroyComponent(Component& component);
    static void DestroyRequestedObjects();
    // Prevents Objects::FreeDestroyed() from freeing a destroyed object and the tree that was destroyed with it.
    static void KeepTreeInMemory(Object& object);

    // ---- Calling hooks
    static void CallStarts();
    static void CallFrames();
    static void CallLateFrames();
    static void Clear();  // drops all pending calls of OnStart() and all requests of Destroy()

    static void CallOnParentChanged(SceneObject& object);    // for all components of the object and its descendants
    static void CallOnRectSizeChanged(SceneObject& object);  // for the components of the object whose OnWake() has been called
    static void CallOnTriggerEntered(Component& component, BoxCollider& other);
    static void CallOnCollisionBegan(Component& component, const Collision& collision);

    // ---- Other functions
    static void AddBeforeWake(void (*callback)(SceneObject& root));  // see Loop.h
    static std::string PathOf(const Object& object);                 // see Loop.h
    static SceneObject& FindRoot(const SceneObject& object);         // returns the object itself if it has no parent
    static std::vector<SceneObject*>& RootsOf(Scene& scene);
    static void StopWatching(Transform& transform);  // ends the effect of WatchPose()

private:
    template <class Call> static void CallAll(const std::vector<Component*>& components, const char* hookName, Call callHook);

    static bool WillBeDestroyed(const Component& component);
    static void StopRoutines(Component& component);
    static void CallOnDestroy(SceneObject& root);
    static void EndLifeOfTree(SceneObject& root);
    static void SetWorldScale(Transform& transform, Vec3 worldScale);
    static bool ShouldBeActive(const SceneObject& object);
    static void Deactivate(SceneObject& object);
    static void MarkActive(SceneObject& object, std::vector<Component*>& activated);
    static void MarkInactive(SceneObject& object, std::vector<Component*>& deactivated);
    static void AddToList(std::vector<Component*>& list, std::int32_t Component::*indexMember, Component& component);
    static void RemoveFromList(std::vector<Component*>& list, std::int32_t Component::*indexMember, Component& component);
    static void CloseGaps(std::vector<Component*>& list, std::int32_t Component::*indexMember);
};

}  // namespace Engine
