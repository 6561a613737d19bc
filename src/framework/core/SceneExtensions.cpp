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
    const bool isObjectIncluded = !transforms.empty() && transforms.front() == &object->GetTransform();
    if (!isObjectIncluded) action(*object);

    // The action may destroy some of the objects. A Ref to a destroyed object is null.
    const std::vector<Ref<Transform>> references(transforms.begin(), transforms.end());
    for (const Ref<Transform>& transform : references)
        if (transform) action(transform->GetSceneObject());
}
Ref<Camera> SceneObjectExtensions::FrontmostCamera() {
    Ref<Camera> frontmost;
    for (const Ref<Camera>& camera : Camera::All()) {  // in drawing order
        const bool drawsOnScreen = camera->IsActiveAndEnabled() && !camera->Target();
        if (drawsOnScreen) frontmost = camera;
    }
    return frontmost;
}
void SceneObjectExtensions::SetActive(const std::vector<Ref<SceneObject>>& objects, bool active) {
    for (const Ref<SceneObject>& object : objects) object->SetActive(active);
}
void SceneObjectExtensions::ApplyHideFlagsRecursively(SceneObject& object, int hideFlags) {
    object.SetHideFlags(hideFlags);
    for (Transform& child : object.GetTransform().Children()) ApplyHideFlagsRecursively(child.GetSceneObject(), hideFlags);
}

// Splits "A/B" or "A\B" into the names "A" and "B". A separator at the start is ignored.
static std::vector<std::string> SplitPath(std::string_view path) {
    constexpr std::string_view separators = "/\\";
    const bool startsWithSeparator = path.find_first_of(separators) == 0;
    if (startsWithSeparator) path.remove_prefix(1);

    std::vector<std::string> names;
    while (true) {
        const std::size_t nameLength = path.find_first_of(separators);
        names.emplace_back(path.substr(0, nameLength));
        if (nameLength == path.npos) return names;  // this was the last name
        path.remove_prefix(nameLength + 1);
    }
}

Transform* SceneObjectExtensions::FindIncludingInactiveInScene(std::string_view path, Ref<Scene> scene) {
    if (path.empty() || !scene) return nullptr;
    const std::vector<std::string> names = SplitPath(path);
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
const ComponentExtensions::Action& ThrowIfEmpty(const ComponentExtensions::Action& action) {
    if (!action) throw ArgumentNullError("action", "the function to call is missing");
    return action;
}
}  // namespace

RoutineHandle ComponentExtensions::InvokeAfterTime(Component& owner, Action action, float time) {
    return owner.StartRoutine(ExecuteAfterTime(ThrowIfEmpty(action), time));
}
RoutineHandle ComponentExtensions::InvokeAfterTimeRealtime(Component& owner, Action action, float time) {
    return owner.StartRoutine(ExecuteAfterTimeRealtime(ThrowIfEmpty(action), time));
}
RoutineHandle ComponentExtensions::InvokeInFrames(Component& owner, Action action, int frames) {
    return owner.StartRoutine(ExecuteAfterFrames(ThrowIfEmpty(action), frames));
}
RoutineHandle ComponentExtensions::InvokeOnEndOfFrame(Component& owner, Action action) {
    return owner.StartRoutine(ExecuteOnEndOfFrame(ThrowIfEmpty(action)));
}
RoutineHandle ComponentExtensions::InvokeWhen(Component& owner, Callback<bool()> predicate, Action action) {
    return owner.StartRoutine(ExecuteOnPredicate(std::move(predicate), ThrowIfEmpty(action)));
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

void TransformExtensions::DestroyChildren(Transform& parent, const Excluded& excludedObjects) {
    for (Transform& child : parent.Children())
        if (!IsExcluded(child, excludedObjects)) Destroy(&child.GetSceneObject());
}
void TransformExtensions::DestroyChildrenImmediate(Transform& parent, const Excluded& excludedObjects) {
    int index = 0;
    while (index < parent.ChildCount()) {
        if (IsExcluded(parent.Child(index), excludedObjects))
            ++index;
        else
            DestroyNow(&parent.Child(index).GetSceneObject());  // the next child moves to this index
    }
}
void TransformExtensions::ReParentChildren(Transform& oldParent, Transform& newParent, bool worldPositionStays) {
    if (&newParent == &oldParent || newParent.IsDescendantOf(oldParent))
        throw ArgumentError("newParent", "the children cannot be moved to their old parent or below it");
    while (oldParent.ChildCount() > 0) oldParent.Child(0).SetParent(&newParent, worldPositionStays);
}
std::string TransformExtensions::GetFullPath(const Transform& current) {
    const Transform* parent = current.Parent();
    return (parent ? GetFullPath(*parent) : std::string()) + "/" + current.Name();
}
std::string TransformExtensions::GetFullPath(const Component& component) {
    return GetFullPath(component.GetTransform()) + "/" + std::string(component.GetType().Name());
}

}  // namespace Orvik::Core::ExtensionMethods
