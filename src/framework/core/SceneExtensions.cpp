#include "framework/core/SceneExtensions.h"

#include "engine/core/Error.h"
#include "engine/render/Camera.h"

using namespace Engine;

namespace Orvik::Core::ExtensionMethods {

Component& SceneObjectExtensions::GetOrAddComponent(SceneObject& object, const Type& type) {
    Component* found = object.Get(type);
    return found ? *found : object.Add(type);
}

void SceneObjectExtensions::SetLayer(SceneObject& parent, int layer, bool includeChildren) {
    parent.SetLayer(layer);
    if (!includeChildren) return;
    for (Transform& child : parent.GetTransform().Children()) SetLayer(child.GetSceneObject(), layer, true);
}
void SceneObjectExtensions::RunOnChildrenRecursive(Ref<SceneObject> object, const Callback<void(SceneObject&)>& action,
                                                   bool includeInactive) {
    if (!object) return;
    std::vector<Transform*> transforms;
    object->GetAllInTree(transforms, includeInactive);
    if (transforms.empty() || transforms.front() != &object->GetTransform()) action(*object);
    for (const Ref<Transform> transform : std::vector<Ref<Transform>>(transforms.begin(), transforms.end()))  // the action may destroy some
        if (transform) action(transform->GetSceneObject());
}
Ref<Camera> SceneObjectExtensions::FrontmostCamera() {
    Ref<Camera> top;
    for (const Ref<Camera>& camera : Camera::All())
        if (camera->IsActiveAndEnabled() && !camera->Target()) top = camera;
    return top;
}
void SceneObjectExtensions::SetActive(const std::vector<Ref<SceneObject>>& objects, bool active) {
    for (const Ref<SceneObject>& object : objects) object->SetActive(active);
}
void SceneObjectExtensions::ApplyHideFlagsRecursively(SceneObject& object, int hideFlags) {
    object.SetHideFlags(hideFlags);
    for (Transform& child : object.GetTransform().Children()) ApplyHideFlagsRecursively(child.GetSceneObject(), hideFlags);
}

Transform* SceneObjectExtensions::FindIncludingInactiveInScene(std::string_view path, Ref<Scene> scene) {
    if (path.empty() || !scene) return nullptr;
    constexpr std::string_view splitters = "/\\";
    if (splitters.find(path.front()) != path.npos) path.remove_prefix(1);
    std::vector<std::string> names;
    for (;;) {
        const std::size_t end = std::min(path.find_first_of(splitters), path.size());
        names.emplace_back(path.substr(0, end));
        if (end == path.size()) break;
        path.remove_prefix(end + 1);
    }
    for (SceneObject* root : scene->Roots())
        if (Transform* found = FindAnywhereWithPath(root->GetTransform(), names)) return found;
    return nullptr;
}
Transform* SceneObjectExtensions::FindIncludingInactiveInScene(std::string_view path, std::string_view scenePath) {
    return FindIncludingInactiveInScene(path, Scenes::FindByPath(scenePath));
}
Transform* SceneObjectExtensions::FindIncludingInactiveInAnyOpenedScene(std::string_view path) {
    for (Scene* scene : Scenes::Loaded())
        if (Transform* found = FindIncludingInactiveInScene(path, scene)) return found;
    return nullptr;
}
Transform* SceneObjectExtensions::FindAnywhereWithPath(Transform& current, const std::vector<std::string>& path, std::size_t currentDepth) {
    if (currentDepth >= path.size() || current.Name() != path[currentDepth]) return nullptr;
    if (currentDepth + 1 == path.size()) return &current;
    for (Transform& child : current.Children())
        if (Transform* found = FindAnywhereWithPath(child, path, currentDepth + 1)) return found;
    return nullptr;
}

namespace {
const ComponentExtensions::Action& Required(const ComponentExtensions::Action& action) {
    if (!action) throw ArgumentNullError("action", "there is nothing to call");
    return action;
}
}  // namespace

RoutineHandle ComponentExtensions::InvokeAfterTime(Component& me, Action action, float time) {
    return me.StartRoutine(ExecuteAfterTime(Required(action), time));
}
RoutineHandle ComponentExtensions::InvokeAfterTimeRealtime(Component& me, Action action, float time) {
    return me.StartRoutine(ExecuteAfterTimeRealtime(Required(action), time));
}
RoutineHandle ComponentExtensions::InvokeInFrames(Component& me, Action action, int frames) {
    return me.StartRoutine(ExecuteAfterFrames(Required(action), frames));
}
RoutineHandle ComponentExtensions::InvokeOnEndOfFrame(Component& me, Action action) {
    return me.StartRoutine(ExecuteOnEndOfFrame(Required(action)));
}
RoutineHandle ComponentExtensions::InvokeWhen(Component& me, Callback<bool()> predicate, Action action) {
    return me.StartRoutine(ExecuteOnPredicate(std::move(predicate), Required(action)));
}

Routine ComponentExtensions::ExecuteAfterTime(Action action, float delay) {
    co_await Seconds(delay);
    action();
}
Routine ComponentExtensions::ExecuteAfterTimeRealtime(Action action, float delay) {
    co_await RealSeconds(delay);
    action();
}
Routine ComponentExtensions::ExecuteAfterFrames(Action action, int frames) {
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    action();
}
Routine ComponentExtensions::ExecuteOnEndOfFrame(Action action) {
    co_await EndOfFrame();
    action();
}
Routine ComponentExtensions::ExecuteOnPredicate(Callback<bool()> predicate, Action action) {
    co_await Until([&] { return predicate(); });
    action();
}

namespace {
bool IsExcluded(Transform& child, const TransformExtensions::Excluded& excludedObjects) {
    return std::find(excludedObjects.begin(), excludedObjects.end(), Ref<SceneObject>(&child.GetSceneObject())) != excludedObjects.end();
}
}  // namespace

void TransformExtensions::DestroyChildren(Transform& t, const Excluded& excludedObjects) {
    for (Transform& child : t.Children())
        if (!IsExcluded(child, excludedObjects)) Destroy(&child.GetSceneObject());
}
void TransformExtensions::DestroyChildrenImmediate(Transform& t, const Excluded& excludedObjects) {
    for (int i = 0; i < t.ChildCount();) {
        if (IsExcluded(t.Child(i), excludedObjects))
            ++i;
        else
            DestroyNow(&t.Child(i).GetSceneObject());
    }
}
void TransformExtensions::ReParentChildren(Transform& t, Transform& newTransform, bool worldPositionStays) {
    if (&newTransform == &t || newTransform.IsDescendantOf(t))
        throw ArgumentError("newTransform", "the children cannot be moved to their own parent or below it");
    while (t.ChildCount() > 0) t.Child(0).SetParent(&newTransform, worldPositionStays);
}
std::string TransformExtensions::GetFullPath(const Transform& current) {
    return (current.Parent() ? GetFullPath(*current.Parent()) : std::string()) + "/" + current.Name();
}
std::string TransformExtensions::GetFullPath(const Component& component) {
    return GetFullPath(component.GetTransform()) + "/" + std::string(component.GetType().Name());
}

}  // namespace Orvik::Core::ExtensionMethods
