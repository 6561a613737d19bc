#include "engine/scene/SceneInternals.h"

#include <algorithm>

#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct State {
    // The running components that have the hook, in the order in which they were enabled. Removed ones leave a null pointer.
    std::vector<Component*> Frame, LateFrame;
    std::vector<Ref<Component>> PendingStarts;
    std::vector<Ref<Object>> Doomed;  // passed to Destroy()
    bool HasGaps = false;
};
State& Shared() {
    static constinit ProcessState<State> state;
    return *state;
}

std::vector<void (*)(SceneObject&)>& BeforeWake() {  // not a ProcessState, as registrations outlast ResetProcessState()
    static auto* functions = new std::vector<void (*)(SceneObject&)>;
    return *functions;
}

void CollectComponents(SceneObject& object, std::vector<Component*>& result) {
    result.insert(result.end(), object.Components().begin(), object.Components().end());
    for (Transform& child : object.GetTransform().Children()) CollectComponents(child.GetSceneObject(), result);
}

}  // namespace

thread_local const RunningHook* RunningHook::Current = nullptr;

std::string SceneInternals::PathOf(const Object& object) {
    std::string path;
    const auto* component = Cast<Component>(&object);
    const SceneObject* owner = component ? &component->GetSceneObject() : Cast<SceneObject>(&object);
    if (!owner) path = std::string(object.GetType().ShortName()) + " '" + object.Name() + "'";
    for (const SceneObject* ancestor = owner; ancestor; ancestor = ancestor->ParentObject())
        path = ancestor->Name() + (path.empty() ? "" : "/") + path;
    if (component) path += ":" + std::string(component->GetType().ShortName());
    if (const std::string_view hook = RunningHook::NameFor(object); !hook.empty()) path.append(", ").append(hook);
    return path;
}

void SceneInternals::AddBeforeWake(void (*work)(SceneObject&)) { BeforeWake().push_back(work); }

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

void SceneInternals::AttachWithoutHooks(Transform& child, Transform* parent) {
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
    if (component._isAwake || !component.IsAlive() || !component._object->_isActiveInHierarchy) return;
    component._isAwake = true;
    RunningHook::Run(component, "OnWake", [&] { component.OnWake(); });
}

void SceneInternals::Activate(std::span<SceneObject* const> roots) {
    std::vector<Component*> components;
    for (SceneObject* root : roots)
        for (auto* work : BeforeWake()) work(*root);
    for (SceneObject* root : roots) MarkActive(*root, components);
    for (Component* component : components) WakeComponent(*component);
    for (Component* component : components) Enable(*component);
}

void SceneInternals::Enable(Component& component) {
    if (component._isRunning || !component._isEnabled || !component._isAwake || !component.IsAlive()) return;
    if (!component._object->_isActiveInHierarchy) return;
    component._isRunning = true;
    const std::uint8_t hooks = component.GetType().Data().Hooks;
    if (hooks & HookFrame) AddToList(Shared().Frame, &Component::_frameIndex, component);
    if (hooks & HookLateFrame) AddToList(Shared().LateFrame, &Component::_lateFrameIndex, component);
    if (!component._isStarted) Shared().PendingStarts.push_back(&component);
    RunningHook::Run(component, "OnEnable", [&] { component.OnEnable(); });
}

void SceneInternals::Disable(Component& component) {
    if (!component._isRunning) return;
    component._isRunning = false;
    RemoveFromList(Shared().Frame, &Component::_frameIndex, component);
    RemoveFromList(Shared().LateFrame, &Component::_lateFrameIndex, component);
    RunningHook::Run(component, "OnDisable", [&] { component.OnDisable(); });
}

void SceneInternals::MarkInactive(SceneObject& object, std::vector<Component*>& deactivated) {
    if (!object._isActiveInHierarchy) return;
    object._isActiveInHierarchy = false;
    deactivated.insert(deactivated.end(), object._components.begin(), object._components.end());
    for (Transform* child : object._transform->_children) MarkInactive(child->GetSceneObject(), deactivated);
}

void SceneInternals::Deactivate(SceneObject& object) {
    std::vector<Component*> components;
    MarkInactive(object, components);
    for (Component* component : components) {
        if (component->_object->_isActiveInHierarchy) continue;  // the hook of another component has reactivated the object
        Disable(*component);
        if (std::exchange(component->_hasRoutines, false)) Routines::StopAllOf(*component);
    }
}

void SceneInternals::UpdateActiveState(SceneObject& object) {
    if (object.IsTemplate()) return;
    const SceneObject* parent = object.ParentObject();
    const bool isParentActive = parent ? parent->_isActiveInHierarchy : object._scene != nullptr;
    const bool isActive = isParentActive && object._isActive && !object._isBeingDestroyed;
    if (isActive == object._isActiveInHierarchy) return;
    SceneObject* const root = &object;
    if (isActive)
        Activate({&root, 1});
    else
        Deactivate(object);
}

// ---- OnStart, OnFrame and OnLateFrame

// Each component knows its index in the lists, so that removing it does not need a search. The null pointers that remain are removed
// before the next frame.

void SceneInternals::AddToList(std::vector<Component*>& list, std::int32_t Component::*index, Component& component) {
    component.*index = static_cast<std::int32_t>(list.size());
    list.push_back(&component);
}

void SceneInternals::RemoveFromList(std::vector<Component*>& list, std::int32_t Component::*index, Component& component) {
    if (component.*index < 0) return;
    list[static_cast<std::size_t>(component.*index)] = nullptr;
    component.*index = -1;
    Shared().HasGaps = true;
}

void SceneInternals::CloseGaps(std::vector<Component*>& list, std::int32_t Component::*index) {
    std::int32_t count = 0;
    for (Component* component : list) {
        if (!component) continue;
        component->*index = count;
        list[static_cast<std::size_t>(count++)] = component;
    }
    list.resize(static_cast<std::size_t>(count));
}

bool SceneInternals::WillBeDestroyed(const Component& component) {
    if (Objects::IsDestroyRequested(component)) return true;
    for (const SceneObject* object = component._object; object; object = object->ParentObject())
        if (Objects::IsDestroyRequested(*object)) return true;
    return false;
}

void SceneInternals::CallStarts() {
    std::vector<Ref<Component>>& pending = Shared().PendingStarts;
    for (std::size_t i = 0; i < pending.size(); ++i) {  // OnStart may enable further components
        if (!pending[i]) continue;
        Component& component = *pending[i];
        if (component._isStarted || !component._isRunning || WillBeDestroyed(component)) continue;
        component._isStarted = true;
        RunningHook::Run(component, "OnStart", [&] { component.OnStart(); });
    }
    pending.clear();
}

void SceneInternals::CallFrames() {
    State& state = Shared();
    if (std::exchange(state.HasGaps, false)) {
        CloseGaps(state.Frame, &Component::_frameIndex);
        CloseGaps(state.LateFrame, &Component::_lateFrameIndex);
    }
    CallAll(state.Frame, "OnFrame", [](Component& component) { component.OnFrame(); });
}

void SceneInternals::CallLateFrames() {
    CallAll(Shared().LateFrame, "OnLateFrame", [](Component& component) { component.OnLateFrame(); });
}

// Components that are added during the loop are not called before the next frame. One try block serves for all components; after an
// exception the loop goes on with the next one.
template <class Call> void SceneInternals::CallAll(const std::vector<Component*>& list, const char* hook, Call call) {
    RunningHook running(nullptr, hook);
    const Component* called = nullptr;
    const std::size_t count = list.size();
    for (std::size_t i = 0; i < count;) {
        try {
            while (i < count) {
                Component* component = list[i++];
                if (!component || !component->_isStarted) continue;
                called = component;
                running.SetObject(component);
                call(*component);
            }
        } catch (...) {
            LogCaughtError(called);
        }
    }
}

// ---- Hooks called by other modules

void SceneInternals::CallOnParentChanged(SceneObject& object) {
    if (object.IsTemplate()) return;
    std::vector<Component*> components;
    CollectComponents(object, components);
    for (Component* component : components)
        if (component->IsAlive()) RunningHook::Run(*component, "OnParentChanged", [&] { component->OnParentChanged(); });
}

void SceneInternals::CallOnRectSizeChanged(SceneObject& object) {
    if (object.IsTemplate()) return;
    for (std::size_t i = 0; i < object._components.size(); ++i) {
        Component* component = object._components[i];
        if (component->_isAwake) RunningHook::Run(*component, "OnRectSizeChanged", [&] { component->OnRectSizeChanged(); });
    }
}

void SceneInternals::CallOnTriggerEntered(Component& component, BoxCollider& other) {
    RunningHook::Run(component, "OnTriggerEntered", [&] { component.OnTriggerEntered(other); });
}

void SceneInternals::CallOnCollisionBegan(Component& component, const Collision& collision) {
    RunningHook::Run(component, "OnCollisionBegan", [&] { component.OnCollisionBegan(collision); });
}

// ---- Destroying

void SceneInternals::DestroyTree(SceneObject& root) {
    if (!root.IsAlive() || root._isBeingDestroyed) return;
    root._isBeingDestroyed = true;
    if (root._isActiveInHierarchy) Deactivate(root);

    std::vector<Component*> components;
    CollectComponents(root, components);
    for (Component* component : components)  // parents before children; references to all objects of the tree still work
        if (component->_isAwake && component->IsAlive()) {
            component->_isAwake = false;
            RunningHook::Run(*component, "OnDestroy", [&] { component->OnDestroy(); });
        }

    if (root._transform->_parent) AttachWithoutHooks(*root._transform, nullptr);
    if (root._scene) MoveToScene(root, nullptr);

    components.clear();
    CollectComponents(root, components);  // hooks may have changed the tree
    for (Component* component : components) {
        if (component->_hasRoutines) Routines::StopAllOf(*component);
        if (component == component->_object->_transform) {
            StopWatching(*component->_object->_transform);
            Objects::EndLife(*component->_object);
        }
        Objects::EndLife(*component);
    }
}

void SceneInternals::DestroyComponent(Component& component) {
    if (component._object->_transform == &component) throw ArgumentError("object", "a transform lives as long as its scene object");
    if (component._object->_isBeingDestroyed) return;
    Disable(component);
    if (std::exchange(component._hasRoutines, false)) Routines::StopAllOf(component);
    if (std::exchange(component._isAwake, false)) RunningHook::Run(component, "OnDestroy", [&] { component.OnDestroy(); });
    if (component._hasRoutines) Routines::StopAllOf(component);  // started by OnDestroy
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
    if (const auto* component = Cast<Component>(object.Get()); component && &component->GetTransform() == component)
        throw ArgumentError("object", "a transform lives as long as its scene object");
    if (Objects::RequestDestroy(*object)) Shared().Doomed.push_back(object);
}

void SceneInternals::DestroyRequestedObjects() {
    std::vector<Ref<Object>> doomed;  // objects that are passed to Destroy() meanwhile wait for the next call
    doomed.swap(Shared().Doomed);
    for (const Ref<Object>& object : doomed) DestroyNow(object);
}

void SceneInternals::KeepTreeInMemory(Object& object) {
    Objects::KeepMemory(object);
    const auto* component = Cast<Component>(&object);
    SceneObject* root = component ? component->_object : Cast<SceneObject>(&object);
    if (!root) return;
    while (SceneObject* parent = root->ParentObject()) root = parent;
    if (root->IsAlive()) return;
    std::vector<Component*> components;
    CollectComponents(*root, components);
    for (Component* spared : components) {
        Objects::KeepMemory(*spared);
        Objects::KeepMemory(*spared->_object);
    }
}

void SceneInternals::Clear() {
    State& state = Shared();
    state.PendingStarts.clear();
    state.Doomed.clear();
}

}  // namespace Engine
