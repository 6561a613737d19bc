#pragma once
#include <span>
#include <string>
#include <vector>

#include "engine/core/Guarded.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// Names an object and the hook that it runs in the log, as long as this lives.
class RunningHook {
public:
    RunningHook(const Object* object, const char* name) : _outer(std::exchange(Current, this)), _object(object), _name(name) {}
    ~RunningHook() { Current = _outer; }
    RunningHook(const RunningHook&) = delete;
    RunningHook& operator=(const RunningHook&) = delete;

    void SetObject(const Object* object) { _object = object; }
    static std::string_view Of(const Object& object) { return Current && Current->_object == &object ? Current->_name : ""; }
    template <class Call> static void Run(const Object& object, const char* name, const Call& call) {  // an error ends this call alone
        const RunningHook running(&object, name);
        Guarded(call, &object);
    }

private:
    static thread_local const RunningHook* Current;
    const RunningHook* _outer;
    const Object* _object;
    const char* _name;
};

// The engine's own door to scene objects: making trees asleep, waking, destroying, calling hooks. Other rooms use SceneObject,
// Instantiate and Scenes.
struct Stage {
    // A tree under construction belongs to no scene and sleeps.
    static SceneObject& MakeBare(std::string name, Origin origin, bool rectangle);
    static Component& AddBare(SceneObject& object, const Type& type, Origin origin);
    static void AttachBare(Transform& child, Transform* parent);
    static void PlaceBelow(Transform& child, Transform* parent, bool keepWorldPose);  // with its pose, without any hook
    static void CopyPose(Transform& to, const Transform& from);
    static void PutInto(SceneObject& root, Scene* scene);  // without waking
    static void SetActiveFlag(SceneObject& object, bool active) { object._isActive = active; }
    static void SetEnabledFlag(Component& component, bool enabled) { component._isEnabled = enabled; }
    static Origin OriginOf(const Object& object) { return object.IsTemplate() ? Origin::Template : Origin::Runtime; }

    static void Wake(std::span<SceneObject* const> roots);  // all wake, then all are enabled
    static void Refresh(SceneObject& object);               // wakes or puts to sleep after a change above or in it
    static void WakeOne(Component& component);
    static void Enable(Component& component);
    static void Disable(Component& component);

    static void DestroyTree(SceneObject& root);
    static void DestroyComponent(Component& component);
    static void DestroyDoomed();
    static void SpareTree(Object& object);  // from being freed, with all that stood around it when it ended

    static void Starts();
    static void Frames();
    static void LateFrames();
    static void Clear();

    static void ParentChanged(SceneObject& object);
    static void RectSizeChanged(SceneObject& object);  // tells its components, when the tree is not a template
    static void TriggerEntered(Component& component, BoxCollider& other);
    static void CollisionBegan(Component& component, const Collision& collision);

    static void AddBeforeWake(void (*work)(SceneObject& root));
    static std::string PathOf(const Object& object);
    static std::vector<SceneObject*>& RootsOf(Scene& scene);
    static void WatchEnded(Transform& transform);

private:
    template <class Call> static void CallAll(const std::vector<Component*>& list, const char* hook, Call call);

    static void PutToSleep(SceneObject& object);
    static void MarkActive(SceneObject& object, std::vector<Component*>& woken);
    static void MarkInactive(SceneObject& object, std::vector<Component*>& slept);
    static void Join(std::vector<Component*>& list, std::int32_t Component::*index, Component& component);
    static void Leave(std::vector<Component*>& list, std::int32_t Component::*index, Component& component);
    static void CloseGaps(std::vector<Component*>& list, std::int32_t Component::*index);
};

}  // namespace Engine
