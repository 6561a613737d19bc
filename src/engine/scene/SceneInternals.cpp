#include "engine/scene/SceneInternals.h"

#include <algorithm>

#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct State {
    // The active and enabled components with OnFrame() or OnLateFrame(), in the order in which they were enabled. Removing a component
    // leaves a null pointer, which CallFrames() erases.
    std::vector<Component*> FrameComponents, LateFrameComponents;
    bool HasGaps = false;  // true if a list contains null pointers

    std::vector<Ref<Component>> PendingStarts;  // components that were enabled before their OnStart()
    std::vector<Ref<Object>> ObjectsToDestroy;
};
State& GetState() {
    static constinit Resettable<State> state;
    return *state;
}

// The callbacks of AddBeforeWake(), which are not part of the State, because registrations must survive ResetStaticState().
std::vector<void (*)(SceneObject&)>& BeforeWakeCallbacks() {
    static auto* callbacks = new std::vector<void (*)(SceneObject&)>;
    return *callbacks;
}

constexpr const char* TransformCannotBeDestroyed = "a transform lives as long as its scene object";

// Appends the components of the object and its descendants, parents before children.
void CollectComponents(SceneObject& object, std::vector<Component*>& result) {
    result.insert(result.end(), object.Components().begin(), object.Components().end());
    for (Transform& child : object.GetTransform().Children()) CollectComponents(child.GetSceneObject(), result);
}
std::vector<Component*> ComponentsInTree(SceneObject& root) {
    std::vector<Component*> components;
    CollectComponents(root, components);
    return components;
}

// Returns the names of the object and its ancestors, such as "Level/Hero/Weapon".
std::string PathFromRoot(const SceneObject& object) {
    std::string path;
    for (const Transform* transform = &object.GetTransform(); transform; transform = transform->Parent())
        path = transform->Name() + (path.empty() ? "" : "/") + path;
    return path;
}

}  // namespace

thread_local const RunningHook* RunningHook::Current = nullptr;

std::string SceneInternals::PathOf(const Object& object) {
    std::string path;
    const std::string typeName(object.GetType().ShortName());
    if (const auto* component = Cast<Component>(&object))
        path = PathFromRoot(component->GetSceneObject()) + ":" + typeName;
    else if (const auto* sceneObject = Cast<SceneObject>(&object))
        path = PathFromRoot(*sceneObject);
    else  // for example an asset, which has no path
        path = typeName + " '" + object.Name() + "'";

    // If a hook of this object is running, add the name of the hook.
    const std::string_view hookName = RunningHook::NameFor(object);
    if (!hookName.empty()) path.append(", ").append(hookName);
    return path;
}

SceneObject& SceneInternals::FindRoot(const SceneObject& object) {
    const Transform* root = &object.GetTransform();
    while (const Transform* parent = root->Parent()) root = parent;
    return root->GetSceneObject();
}

void SceneInternals::AddBeforeWake(void (*callback)(SceneObject&)) { BeforeWakeCallbacks().push_back(callback); }

// ---- Building

SceneObject& SceneInternals::MakeWithoutHooks(std::string name, Origin origin, bool withRectTransform) {
    SceneObject& object = Objects::Make<SceneObject>(origin);
    object.SetName(std::move(name));
    const Type& type = withRectTransform ? TypeOf<RectTransform>() : TypeOf<Transform>();
    object._transform = &static_cast<Transform&>(AddWithoutHooks(object, type, origin));
    return object;
}

Component& SceneInternals::AddWithoutHooks(SceneObject& object, const Type& type, Origin origin) {
    if (!type.Is(TypeOf<Component>())) throw ArgumentError("type", std::string(type.Name()) + " is not a component");
    if (object._transform && type.Is(TypeOf<Transform>())) throw ArgumentError("type", "a scene object has one transform");
    auto& component = static_cast<Component&>(Objects::Make(type, origin));
    component._object = &object;
    object._components.push_back(&component);
    return component;
}

void SceneInternals::SetParentWithoutHooks(Transform& child, Transform* parent) {
    if (child._parent) std::erase(child._parent->_children, &child);
    child._parent = parent;
    if (parent) parent->_children.push_back(&child);
}

void SceneInternals::MoveToScene(SceneObject& root, Scene* scene) {
    if (root._scene) std::erase(RootsOf(*root._scene), &root);
    root._scene = scene;
    if (scene) RootsOf(*scene).push_back(&root);
}

// ---- Activating and deactivating

void SceneInternals::MarkActive(SceneObject& object, std::vector<Component*>& activated) {
    object._isActiveInHierarchy = true;
    activated.insert(activated.end(), object._components.begin(), object._components.end());
    for (Transform* child : object._transform->_children) {
        SceneObject& childObject = child->GetSceneObject();
        if (childObject._isActive && !childObject._isActiveInHierarchy) MarkActive(childObject, activated);
    }
}

void SceneInternals::WakeComponent(Component& component) {
    const bool canWake = component.IsAlive() && component._object->_isActiveInHierarchy;
    if (component._isAwake || !canWake) return;
    component._isAwake = true;
    CallHook(component, "OnWake", [&] { component.OnWake(); });
}

void SceneInternals::Activate(std::span<SceneObject* const> roots) {
    std::vector<Component*> components;
    for (SceneObject* root : roots)
        for (auto* callback : BeforeWakeCallbacks()) callback(*root);
    for (SceneObject* root : roots) MarkActive(*root, components);
    for (Component* component : components) WakeComponent(*component);
    for (Component* component : components) Enable(*component);
}

void SceneInternals::Enable(Component& component) {
    const bool canRun = component._isEnabled && component._isAwake && component.IsAlive() && component._object->_isActiveInHierarchy;
    if (component._isRunning || !canRun) return;
    component._isRunning = true;

    // If the class overrides OnFrame() or OnLateFrame(), add the component to the list of this hook.
    State& state = GetState();
    const std::uint8_t overriddenHooks = component.GetType().Data().Hooks;
    const bool hasOnFrame = (overriddenHooks & HookFrame) != 0;
    const bool hasOnLateFrame = (overriddenHooks & HookLateFrame) != 0;
    if (hasOnFrame) AddToList(state.FrameComponents, &Component::_frameIndex, component);
    if (hasOnLateFrame) AddToList(state.LateFrameComponents, &Component::_lateFrameIndex, component);

    if (!component._isStarted) state.PendingStarts.push_back(&component);
    CallHook(component, "OnEnable", [&] { component.OnEnable(); });
}

void SceneInternals::Disable(Component& component) {
    if (!component._isRunning) return;
    component._isRunning = false;
    RemoveFromList(GetState().FrameComponents, &Component::_frameIndex, component);
    RemoveFromList(GetState().LateFrameComponents, &Component::_lateFrameIndex, component);
    CallHook(component, "OnDisable", [&] { component.OnDisable(); });
}

void SceneInternals::MarkInactive(SceneObject& object, std::vector<Component*>& deactivated) {
    if (!object._isActiveInHierarchy) return;
    object._isActiveInHierarchy = false;
    deactivated.insert(deactivated.end(), object._components.begin(), object._components.end());
    for (Transform* child : object._transform->_children) MarkInactive(child->GetSceneObject(), deactivated);
}

void SceneInternals::StopRoutines(Component& component) {
    if (!component._hasRoutines) return;
    component._hasRoutines = false;
    Routines::StopAllOf(component);
}

void SceneInternals::Deactivate(SceneObject& object) {
    std::vector<Component*> components;
    MarkInactive(object, components);
    for (Component* component : components) {
        // OnDisable() of another component may have reactivated the object.
        const bool isActiveAgain = component->_object->_isActiveInHierarchy;
        if (isActiveAgain) continue;

        Disable(*component);
        StopRoutines(*component);
    }
}

// An object without a parent is only active if it belongs to a scene.
bool SceneInternals::ShouldBeActive(const SceneObject& object) {
    const SceneObject* parent = object.ParentObject();
    const bool isParentActive = parent ? parent->_isActiveInHierarchy : object._scene != nullptr;
    return isParentActive && object._isActive && !object._isBeingDestroyed;
}

void SceneInternals::UpdateActiveState(SceneObject& object) {
    if (object.IsTemplate()) return;  // the hooks of templates are never called
    const bool shouldBeActive = ShouldBeActive(object);
    if (shouldBeActive == object._isActiveInHierarchy) return;

    if (shouldBeActive) {
        SceneObject* const roots[] = {&object};
        Activate(roots);
    } else {
        Deactivate(object);
    }
}

// ---- OnStart, OnFrame and OnLateFrame

void SceneInternals::AddToList(std::vector<Component*>& list, std::int32_t Component::*indexMember, Component& component) {
    component.*indexMember = static_cast<std::int32_t>(list.size());
    list.push_back(&component);
}

void SceneInternals::RemoveFromList(std::vector<Component*>& list, std::int32_t Component::*indexMember, Component& component) {
    const std::int32_t index = component.*indexMember;
    if (index < 0) return;
    list[static_cast<std::size_t>(index)] = nullptr;
    component.*indexMember = -1;
    GetState().HasGaps = true;
}

// Removes the null pointers that RemoveFromList() has left.
void SceneInternals::CloseGaps(std::vector<Component*>& list, std::int32_t Component::*indexMember) {
    std::size_t count = 0;
    for (Component* component : list) {
        if (!component) continue;
        component->*indexMember = static_cast<std::int32_t>(count);
        list[count] = component;
        ++count;
    }
    list.resize(count);
}

// Returns true if Destroy() has been called for the component, its scene object or an ancestor.
bool SceneInternals::WillBeDestroyed(const Component& component) {
    if (Objects::IsDestroyRequested(component)) return true;
    for (const SceneObject* object = component._object; object; object = object->ParentObject())
        if (Objects::IsDestroyRequested(*object)) return true;
    return false;
}

void SceneInternals::CallStarts() {
    std::vector<Ref<Component>>& pending = GetState().PendingStarts;
    for (std::size_t i = 0; i < pending.size(); ++i) {  // OnStart() may add further components to the list
        if (!pending[i]) continue;
        Component& component = *pending[i];

        // A disabled component is added to the list again when the component is enabled.
        const bool mustStart = !component._isStarted && component._isRunning && !WillBeDestroyed(component);
        if (!mustStart) continue;

        component._isStarted = true;
        CallHook(component, "OnStart", [&] { component.OnStart(); });
    }
    pending.clear();
}

void SceneInternals::CallFrames() {
    State& state = GetState();
    if (state.HasGaps) {
        state.HasGaps = false;
        CloseGaps(state.FrameComponents, &Component::_frameIndex);
        CloseGaps(state.LateFrameComponents, &Component::_lateFrameIndex);
    }
    CallAll(state.FrameComponents, "OnFrame", [](Component& component) { component.OnFrame(); });
}

void SceneInternals::CallLateFrames() {
    CallAll(GetState().LateFrameComponents, "OnLateFrame", [](Component& component) { component.OnLateFrame(); });
}

// Calls a hook of all started components in the list, except for those that are added during the call. After an exception, continues with
// the next component.
template <class Call> void SceneInternals::CallAll(const std::vector<Component*>& components, const char* hookName, Call callHook) {
    RunningHook runningHook(nullptr, hookName);
    const Component* current = nullptr;
    const std::size_t count = components.size();
    std::size_t next = 0;
    while (next < count) {
        try {
            while (next < count) {
                Component* component = components[next];
                ++next;
                if (!component || !component->_isStarted) continue;
                current = component;
                runningHook.SetObject(component);
                callHook(*component);
            }
        } catch (...) {
            LogCaughtError(current);
        }
    }
}

// ---- Other hooks

void SceneInternals::CallOnParentChanged(SceneObject& object) {
    if (object.IsTemplate()) return;
    for (Component* component : ComponentsInTree(object))
        if (component->IsAlive()) CallHook(*component, "OnParentChanged", [&] { component->OnParentChanged(); });
}

void SceneInternals::CallOnRectSizeChanged(SceneObject& object) {
    if (object.IsTemplate()) return;
    for (std::size_t i = 0; i < object._components.size(); ++i) {
        Component* component = object._components[i];
        if (component->_isAwake) CallHook(*component, "OnRectSizeChanged", [&] { component->OnRectSizeChanged(); });
    }
}

void SceneInternals::CallOnTriggerEntered(Component& component, BoxCollider& other) {
    CallHook(component, "OnTriggerEntered", [&] { component.OnTriggerEntered(other); });
}

void SceneInternals::CallOnCollisionBegan(Component& component, const Collision& collision) {
    CallHook(component, "OnCollisionBegan", [&] { component.OnCollisionBegan(collision); });
}

// ---- Destroying

void SceneInternals::DestroyTree(SceneObject& root) {
    if (!root.IsAlive() || root._isBeingDestroyed) return;
    root._isBeingDestroyed = true;
    if (root._isActiveInHierarchy) Deactivate(root);

    CallOnDestroy(root);  // while references to the objects of the tree still work

    if (root._transform->_parent) SetParentWithoutHooks(*root._transform, nullptr);
    if (root._scene) MoveToScene(root, nullptr);

    EndLifeOfTree(root);
}

// Calls OnDestroy() of all components in the tree.
void SceneInternals::CallOnDestroy(SceneObject& root) {
    for (Component* component : ComponentsInTree(root)) {
        if (!component->_isAwake || !component->IsAlive()) continue;
        component->_isAwake = false;
        CallHook(*component, "OnDestroy", [&] { component->OnDestroy(); });
    }
}

// Sets all references to the objects and components of the tree to null. Objects::FreeDestroyed() deletes the objects later.
void SceneInternals::EndLifeOfTree(SceneObject& root) {
    for (Component* component : ComponentsInTree(root)) {
        StopRoutines(*component);  // before EndLife(), which sets the references of the routines to their component to null

        // The life of a scene object ends together with its transform. Each object has exactly one.
        SceneObject& object = *component->_object;
        const bool isTransform = component == object._transform;
        if (isTransform) {
            StopWatching(*object._transform);
            Objects::EndLife(object);
        }
        Objects::EndLife(*component);
    }
}

void SceneInternals::DestroyComponent(Component& component) {
    if (component._object->_transform == &component) throw ArgumentError("object", TransformCannotBeDestroyed);
    if (component._object->_isBeingDestroyed) return;  // DestroyTree() destroys all components of the object

    Disable(component);
    StopRoutines(component);
    if (component._isAwake) {
        component._isAwake = false;
        CallHook(component, "OnDestroy", [&] { component.OnDestroy(); });
        StopRoutines(component);  // OnDestroy() may have started routines
    }

    std::erase(component._object->_components, &component);
    Objects::EndLife(component);
}

void DestroyNow(Ref<Object> object) {
    if (!object) return;
    if (auto* sceneObject = Cast<SceneObject>(object.Get()))
        SceneInternals::DestroyTree(*sceneObject);
    else if (auto* component = Cast<Component>(object.Get()))
        SceneInternals::DestroyComponent(*component);
    else if (auto* asset = Cast<DataAsset>(object.Get()))
        DataAsset::DestroyAsset(*asset);
    else
        Objects::EndLife(*object);
}

void Destroy(Ref<Object> object) {
    if (!object) return;
    const auto* component = Cast<Component>(object.Get());
    const bool isTransform = component && &component->GetTransform() == component;
    if (isTransform) throw ArgumentError("object", TransformCannotBeDestroyed);
    const bool isFirstRequest = Objects::RequestDestroy(*object);
    if (isFirstRequest) GetState().ObjectsToDestroy.push_back(object);
}

void SceneInternals::DestroyRequestedObjects() {
    std::vector<Ref<Object>> objects;  // a separate list, because hooks may call Destroy(); those objects are destroyed in the next pass
    objects.swap(GetState().ObjectsToDestroy);
    for (const Ref<Object>& object : objects) DestroyNow(object);
}

void SceneInternals::KeepTreeInMemory(Object& object) {
    Objects::KeepMemory(object);

    const auto* component = Cast<Component>(&object);
    const SceneObject* sceneObject = component ? component->_object : Cast<SceneObject>(&object);
    if (!sceneObject) return;  // for example an asset
    SceneObject& root = FindRoot(*sceneObject);
    if (root.IsAlive()) return;  // only the component was destroyed

    // The object may still use other objects of its destroyed tree, so keep all of them.
    for (Component* treeComponent : ComponentsInTree(root)) {
        Objects::KeepMemory(*treeComponent);
        Objects::KeepMemory(*treeComponent->_object);
    }
}

void SceneInternals::Clear() {
    GetState().PendingStarts.clear();
    GetState().ObjectsToDestroy.clear();
}

}  // namespace Engine
