#include "engine/scene/Stage.h"

#include <algorithm>

#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/Guarded.h"
#include "engine/core/ProcessState.h"
#include "engine/core/RoutineRun.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct Lists {
    std::vector<Component*> Frame, LateFrame;  // in order of enabling, with gaps until the next pass
    std::vector<Ref<Component>> PendingStarts;
    std::vector<Ref<Object>> Doomed;
    bool HasGaps = false;
};
Lists& All() {
    static constinit ProcessState<Lists> lists;
    return *lists;
}

std::vector<void (*)(SceneObject&)>& BeforeWake() {  // stays for the whole process
    static auto* work = new std::vector<void (*)(SceneObject&)>;
    return *work;
}

void CollectComponents(SceneObject& object, std::vector<Component*>& into) {
    into.insert(into.end(), object.Components().begin(), object.Components().end());
    for (int i = 0; i < object.GetTransform().ChildCount(); ++i) CollectComponents(object.GetTransform().Child(i).GetSceneObject(), into);
}

}  // namespace

thread_local const RunningHook* RunningHook::Current = nullptr;

std::string Stage::PathOf(const Object& object) {
    std::string path;
    const auto* component = Cast<Component>(&object);
    const SceneObject* place = component ? &component->GetSceneObject() : Cast<SceneObject>(&object);
    if (!place) path = std::string(object.GetType().ShortName()) + " '" + object.Name() + "'";
    for (const SceneObject* each = place; each; each = each->Above()) path = each->Name() + (path.empty() ? "" : "/") + path;
    if (component) path += ":" + std::string(component->GetType().ShortName());
    if (const std::string_view hook = RunningHook::Of(object); !hook.empty()) path.append(", ").append(hook);
    return path;
}

void Stage::AddBeforeWake(void (*work)(SceneObject&)) { BeforeWake().push_back(work); }

// ---- Making

SceneObject& Stage::MakeBare(std::string name, Origin origin, bool rectangle) {
    SceneObject& object = Objects::Make<SceneObject>(origin);
    object.SetName(std::move(name));
    object._transform = &static_cast<Transform&>(AddBare(object, rectangle ? TypeOf<RectTransform>() : TypeOf<Transform>(), origin));
    return object;
}

Component& Stage::AddBare(SceneObject& object, const Type& type, Origin origin) {
    if (!type.Is(TypeOf<Component>())) throw ArgumentError("type", std::string(type.Name()) + " is no component");
    if (object._transform && type.Is(TypeOf<Transform>())) throw ArgumentError("type", "a scene object has one transform");
    auto& component = static_cast<Component&>(Objects::Make(type, origin));
    component._object = &object;
    object._components.push_back(&component);
    return component;
}

void Stage::AttachBare(Transform& child, Transform* parent) {
    if (child._parent) std::erase(child._parent->_children, &child);
    child._parent = parent;
    if (parent) parent->_children.push_back(&child);
}

void Stage::PutInto(SceneObject& root, Scene* scene) {
    if (root._scene) std::erase(RootsOf(*root._scene), &root);
    root._scene = scene;
    if (scene) RootsOf(*scene).push_back(&root);
}

// ---- Waking and sleeping

void Stage::MarkActive(SceneObject& object, std::vector<Component*>& woken) {
    object._isActiveInHierarchy = true;
    woken.insert(woken.end(), object._components.begin(), object._components.end());
    for (Transform* child : object._transform->_children) {
        SceneObject& below = child->GetSceneObject();
        if (below._isActive && !below._isActiveInHierarchy) MarkActive(below, woken);
    }
}

void Stage::WakeOne(Component& component) {
    if (component._isAwake || !component.IsAlive() || !component._object->_isActiveInHierarchy) return;
    component._isAwake = true;
    RunningHook::Run(component, "OnWake", [&] { component.OnWake(); });
}

void Stage::Wake(std::span<SceneObject* const> roots) {
    std::vector<Component*> components;
    for (SceneObject* root : roots)
        for (auto* work : BeforeWake()) work(*root);
    for (SceneObject* root : roots) MarkActive(*root, components);
    for (Component* component : components) WakeOne(*component);
    for (Component* component : components) Enable(*component);
}

void Stage::Enable(Component& component) {
    if (component._isRunning || !component._isEnabled || !component._isAwake || !component.IsAlive()) return;
    if (!component._object->_isActiveInHierarchy) return;
    component._isRunning = true;
    const std::uint8_t hooks = component.GetType().Data().Hooks;
    if (hooks & HookFrame) Join(All().Frame, &Component::_frameIndex, component);
    if (hooks & HookLateFrame) Join(All().LateFrame, &Component::_lateFrameIndex, component);
    if (!component._isStarted) All().PendingStarts.push_back(&component);
    RunningHook::Run(component, "OnEnable", [&] { component.OnEnable(); });
}

void Stage::Disable(Component& component) {
    if (!component._isRunning) return;
    component._isRunning = false;
    Leave(All().Frame, &Component::_frameIndex, component);
    Leave(All().LateFrame, &Component::_lateFrameIndex, component);
    RunningHook::Run(component, "OnDisable", [&] { component.OnDisable(); });
}

void Stage::MarkInactive(SceneObject& object, std::vector<Component*>& slept) {
    if (!object._isActiveInHierarchy) return;
    object._isActiveInHierarchy = false;
    slept.insert(slept.end(), object._components.begin(), object._components.end());
    for (Transform* child : object._transform->_children) MarkInactive(child->GetSceneObject(), slept);
}

void Stage::PutToSleep(SceneObject& object) {
    std::vector<Component*> components;
    MarkInactive(object, components);
    for (Component* component : components) {
        if (component->_object->_isActiveInHierarchy) continue;  // a hook has switched it on again
        Disable(*component);
        if (std::exchange(component->_hasRoutines, false)) Routines::StopAllOf(*component);
    }
}

void Stage::Refresh(SceneObject& object) {
    if (object.IsTemplate()) return;
    const SceneObject* above = object.Above();
    const bool isActive = object._isActive && !object._isDying && (above ? above->_isActiveInHierarchy : object._scene != nullptr);
    if (isActive == object._isActiveInHierarchy) return;
    SceneObject* const root = &object;
    if (isActive)
        Wake({&root, 1});
    else
        PutToSleep(object);
}

// ---- The lists of who has a hook: each component keeps its index, leaving writes a gap, gaps close before the next pass

void Stage::Join(std::vector<Component*>& list, std::int32_t Component::*index, Component& component) {
    component.*index = static_cast<std::int32_t>(list.size());
    list.push_back(&component);
}

void Stage::Leave(std::vector<Component*>& list, std::int32_t Component::*index, Component& component) {
    if (component.*index < 0) return;
    list[static_cast<std::size_t>(std::exchange(component.*index, -1))] = nullptr;
    All().HasGaps = true;
}

void Stage::CloseGaps(std::vector<Component*>& list, std::int32_t Component::*index) {
    std::int32_t kept = 0;
    for (Component* component : list) {
        if (!component) continue;
        component->*index = kept;
        list[static_cast<std::size_t>(kept++)] = component;
    }
    list.resize(static_cast<std::size_t>(kept));
}

void Stage::Starts() {
    std::vector<Ref<Component>>& pending = All().PendingStarts;
    for (std::size_t i = 0; i < pending.size(); ++i) {  // a start may bring further ones
        if (!pending[i]) continue;
        Component& component = *pending[i];
        if (component._isStarted || !component._isRunning || Objects::IsDoomed(component)) continue;
        bool isDoomed = false;
        for (const SceneObject* object = component._object; object; object = object->Above()) isDoomed |= Objects::IsDoomed(*object);
        if (isDoomed) continue;
        component._isStarted = true;
        RunningHook::Run(component, "OnStart", [&] { component.OnStart(); });
    }
    pending.clear();
}

void Stage::Frames() {
    Lists& lists = All();
    if (std::exchange(lists.HasGaps, false)) {
        CloseGaps(lists.Frame, &Component::_frameIndex);
        CloseGaps(lists.LateFrame, &Component::_lateFrameIndex);
    }
    CallAll(lists.Frame, "OnFrame", [](Component& component) { component.OnFrame(); });
}

void Stage::LateFrames() {
    CallAll(All().LateFrame, "OnLateFrame", [](Component& component) { component.OnLateFrame(); });
}

// Whoever joins during the pass is called from the next one on. One guard serves until somebody throws.
template <class Call> void Stage::CallAll(const std::vector<Component*>& list, const char* hook, Call call) {
    RunningHook running(nullptr, hook);
    const Component* called = nullptr;
    const std::size_t count = list.size();
    for (std::size_t i = 0; i < count;) {
        try {
            while (i < count) {
                Component* component = list[i++];
                if (!component || !component->_isStarted) continue;
                running.SetObject(called = component);
                call(*component);
            }
        } catch (...) {
            LogCaughtError(called);
        }
    }
}

// ---- Calls that other rooms bring

void Stage::ParentChanged(SceneObject& object) {
    if (object.IsTemplate()) return;
    std::vector<Component*> components;
    CollectComponents(object, components);
    for (Component* component : components)
        if (component->IsAlive()) RunningHook::Run(*component, "OnParentChanged", [&] { component->OnParentChanged(); });
}

void Stage::RectSizeChanged(SceneObject& object) {
    if (object.IsTemplate()) return;
    for (std::size_t i = 0; i < object._components.size(); ++i) {
        Component* component = object._components[i];
        if (component->_isAwake) RunningHook::Run(*component, "OnRectSizeChanged", [&] { component->OnRectSizeChanged(); });
    }
}

void Stage::TriggerEntered(Component& component, BoxCollider& other) {
    RunningHook::Run(component, "OnTriggerEntered", [&] { component.OnTriggerEntered(other); });
}

void Stage::CollisionBegan(Component& component, const Collision& collision) {
    RunningHook::Run(component, "OnCollisionBegan", [&] { component.OnCollisionBegan(collision); });
}

// ---- Destroying

void Stage::DestroyTree(SceneObject& root) {
    if (!root.IsAlive() || root._isDying) return;
    root._isDying = true;
    if (root._isActiveInHierarchy) PutToSleep(root);
    std::vector<Component*> components;
    CollectComponents(root, components);
    for (Component* component : components)  // parents before children; the whole tree still counts as alive
        if (component->_isAwake && component->IsAlive()) {
            component->_isAwake = false;
            RunningHook::Run(*component, "OnDestroy", [&] { component->OnDestroy(); });
        }
    if (root._transform->_parent) AttachBare(*root._transform, nullptr);
    if (root._scene) PutInto(root, nullptr);
    components.clear();
    CollectComponents(root, components);  // hooks may have changed the tree
    for (Component* component : components) {
        if (component->_hasRoutines) Routines::StopAllOf(*component);
        if (component == component->_object->_transform) {
            WatchEnded(*component->_object->_transform);
            Objects::End(*component->_object);
        }
        Objects::End(*component);
    }
}

void Stage::DestroyComponent(Component& component) {
    if (component._object->_transform == &component) throw ArgumentError("object", "a transform lives as long as its scene object");
    if (component._object->_isDying) return;
    Disable(component);
    if (std::exchange(component._hasRoutines, false)) Routines::StopAllOf(component);
    if (std::exchange(component._isAwake, false)) RunningHook::Run(component, "OnDestroy", [&] { component.OnDestroy(); });
    if (component._hasRoutines) Routines::StopAllOf(component);  // begun by its last hook
    std::erase(component._object->_components, &component);
    Objects::End(component);
}

void DestroyNow(Ref<Object> object) {
    if (!object) return;
    if (auto* place = Cast<SceneObject>(object.Get()))
        Stage::DestroyTree(*place);
    else if (auto* component = Cast<Component>(object.Get()))
        Stage::DestroyComponent(*component);
    else if (auto* asset = Cast<DataAsset>(object.Get()))
        DataAsset::End(*asset);
    else
        Objects::End(*object);
}

void Destroy(Ref<Object> object) {
    if (!object) return;
    if (const auto* component = Cast<Component>(object.Get()); component && &component->GetTransform() == component)
        throw ArgumentError("object", "a transform lives as long as its scene object");
    if (Objects::Doom(*object)) All().Doomed.push_back(object);
}

void Stage::DestroyDoomed() {
    std::vector<Ref<Object>> doomed;  // what these destroy goes in the next pass
    doomed.swap(All().Doomed);
    for (const Ref<Object>& object : doomed) DestroyNow(object);
}

void Stage::SpareTree(Object& object) {
    Objects::Spare(object);
    const auto* component = Cast<Component>(&object);
    SceneObject* top = component ? component->_object : Cast<SceneObject>(&object);
    if (!top) return;
    while (SceneObject* above = top->Above()) top = above;
    if (top->IsAlive()) return;
    std::vector<Component*> components;
    CollectComponents(*top, components);
    for (Component* each : components) {
        Objects::Spare(*each);
        Objects::Spare(*each->_object);
    }
}

void Stage::Clear() {
    Lists& lists = All();
    lists.PendingStarts.clear();
    lists.Doomed.clear();
}

}  // namespace Engine
