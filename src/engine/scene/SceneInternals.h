#pragma once
#include <span>
#include <string>
#include <vector>

#include "engine/core/TryOrLog.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// While an instance exists, log messages about the object also name the hook that is running.
class RunningHook {
public:
    RunningHook(const Object* object, const char* name) : _outer(std::exchange(Current, this)), _object(object), _name(name) {}
    ~RunningHook() { Current = _outer; }
    RunningHook(const RunningHook&) = delete;
    RunningHook& operator=(const RunningHook&) = delete;

    void SetObject(const Object* object) { _object = object; }
    static std::string_view NameFor(const Object& object) {  // empty if the object runs no hook
        return Current && Current->_object == &object ? Current->_name : "";
    }
    // Runs `call` and logs an exception that it throws.
    template <class Call> static void Run(const Object& object, const char* name, const Call& call) {
        const RunningHook running(&object, name);
        TryOrLog(call, &object);
    }

private:
    static thread_local const RunningHook* Current;
    const RunningHook* _outer;
    const Object* _object;
    const char* _name;
};

// The engine's internal functions for scene objects: they build trees, activate and destroy them, and call the hooks. Games use
// SceneObject, Instantiate() and Scenes instead.
struct SceneInternals {
    // For trees under construction, which are inactive and belong to no scene. No hooks are called.
    static SceneObject& MakeWithoutHooks(std::string name, Origin origin, bool withRectTransform);
    static Component& AddWithoutHooks(SceneObject& object, const Type& type, Origin origin);
    static void AttachWithoutHooks(Transform& child, Transform* parent);
    static void Reparent(Transform& child, Transform* parent, bool keepWorldPose);  // without calling component hooks
    static void CopyPose(Transform& to, const Transform& from);
    static void MoveToScene(SceneObject& root, Scene* scene);  // without activating it; null: into no scene
    static void SetActiveFlag(SceneObject& object, bool active) { object._isActive = active; }
    static void SetEnabledFlag(Component& component, bool enabled) { component._isEnabled = enabled; }
    static Origin OriginOf(const Object& object) { return object.IsTemplate() ? Origin::Template : Origin::Runtime; }

    static void Activate(std::span<SceneObject* const> roots);  // activates the trees: first all OnWake, then all OnEnable
    static void UpdateActiveState(
        SceneObject& object);  // activates or deactivates the tree; call after a change of its active flag, parent or scene
    static void WakeComponent(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);

    static void DestroyTree(SceneObject& root);
    static void DestroyComponent(Component& component);
    static void DestroyRequestedObjects();         // the objects that were passed to Destroy()
    static void KeepTreeInMemory(Object& object);  // keeps a destroyed object, and the tree destroyed with it, in memory for this frame

    static void CallStarts();
    static void CallFrames();
    static void CallLateFrames();
    static void Clear();  // forgets pending calls of OnStart and pending destructions

    // Each of these calls the hook of the same name. Templates are skipped.
    static void CallOnParentChanged(SceneObject& object);    // on the object and all descendants
    static void CallOnRectSizeChanged(SceneObject& object);  // on the object only
    static void CallOnTriggerEntered(Component& component, BoxCollider& other);
    static void CallOnCollisionBegan(Component& component, const Collision& collision);

    static void AddBeforeWake(void (*work)(SceneObject& root));
    static std::string PathOf(const Object& object);
    static std::vector<SceneObject*>& RootsOf(Scene& scene);
    static void StopWatching(Transform& transform);  // see Watch() in Transform.h

private:
    template <class Call> static void CallAll(const std::vector<Component*>& list, const char* hook, Call call);

    static bool WillBeDestroyed(const Component& component);  // whether it will be destroyed, alone or with its object or an ancestor
    static void Deactivate(SceneObject& object);
    static void MarkActive(SceneObject& object, std::vector<Component*>& activated);
    static void MarkInactive(SceneObject& object, std::vector<Component*>& deactivated);
    static void AddToList(std::vector<Component*>& list, std::int32_t Component::*index, Component& component);
    static void RemoveFromList(std::vector<Component*>& list, std::int32_t Component::*index, Component& component);
    static void CloseGaps(std::vector<Component*>& list, std::int32_t Component::*index);
};

}  // namespace Engine
