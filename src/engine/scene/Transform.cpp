#include "engine/scene/Transform.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

struct MovedTransforms {
    std::vector<Transform*> ForPhysics, ForCanvas;  // changed since the last ConsumeMovedTransforms(); null for destroyed transforms
    std::vector<Transform*> Consumed;               // the list that the last call of ConsumeMovedTransforms() returned
};
MovedTransforms& GetMovedTransforms() {
    static constinit Resettable<MovedTransforms> moved;
    return *moved;
}
std::vector<Transform*>& MovedTransformsFor(PoseWatcher watcher) {
    return watcher == PoseWatcher::Physics ? GetMovedTransforms().ForPhysics : GetMovedTransforms().ForCanvas;
}
constexpr PoseWatcher AllWatchers[] = {PoseWatcher::Physics, PoseWatcher::Canvas};

// Applies the signs of a scale to a rotation. The rotation around an axis changes its direction if exactly one of the other two scales is
// negative.
Quat Mirror(Vec3 scale, Quat rotation) {
    const auto sign = [](float value) { return value < 0 ? -1.0f : 1.0f; };
    const Vec3 signs{sign(scale.x), sign(scale.y), sign(scale.z)};
    return {rotation.w, rotation.x * signs.y * signs.z, rotation.y * signs.x * signs.z, rotation.z * signs.x * signs.y};
}

// Converts a world position to the local space of `parent`. Along an axis with the scale 0, the result is 0.
Vec3 ToLocalPosition(const Transform* parent, Vec3 worldPosition) {
    if (!parent) return worldPosition;
    const Vec3 outerPosition = ToLocalPosition(parent->Parent(), worldPosition);  // in the local space of the parent's parent
    Vec3 local = glm::conjugate(parent->LocalRotation()) * (outerPosition - parent->LocalPosition());
    const Vec3 scale = parent->LocalScale();
    for (int axis = 0; axis < 3; ++axis) local[axis] = scale[axis] != 0 ? local[axis] / scale[axis] : 0;
    return local;
}

}  // namespace

void Transform::Describe(TypeBuilder<Transform>& type) { type.Base<Component>(); }

// ---- Local pose

void Transform::SetLocalPosition(Vec3 position) {
    StoreLocalPosition(position);
    OnLocalPoseSet();
}
void Transform::StoreLocalPosition(Vec3 position) {
    _position = position;
    MarkMoved();
}
void Transform::SetLocalRotation(Quat rotation) {
    _rotation = rotation;
    MarkMoved();
    OnLocalPoseSet();
}
void Transform::SetLocalScale(Vec3 scale) {
    _scale = scale;
    MarkMoved();
    OnLocalPoseSet();
}

// Marks the matrices of this transform and its descendants as out of date, and reports the change.
void Transform::MarkMoved() {
    if (_isMatrixStale) return;
    _isMatrixStale = true;
    _hasChanged = true;
    ReportToWatchers();
    for (Transform* child : _children) child->MarkMoved();
}

void Transform::ForceMarkMoved() {
    _isMatrixStale = false;
    MarkMoved();
}

void Transform::ReportToWatchers() {
    const int watchersToNotify = _watchers & ~_notifiedWatchers;
    if (watchersToNotify == 0) return;
    for (PoseWatcher watcher : AllWatchers)
        if (watchersToNotify & static_cast<int>(watcher)) MovedTransformsFor(watcher).push_back(this);
    _notifiedWatchers |= static_cast<std::uint8_t>(watchersToNotify);
}

void Transform::SetHasChanged(bool changed) {
    if (!changed) UpdateMatrix();  // lets MarkMoved() report the next change
    _hasChanged = changed;
}

void WatchPose(Transform& transform, PoseWatcher watcher) {
    transform.UpdateMatrix();  // lets MarkMoved() report the next change
    transform._watchers |= static_cast<std::uint8_t>(watcher);
}

// The result refers to a shared list, so that this function does not allocate memory in each frame. The next call overwrites the list.
std::span<Transform* const> ConsumeMovedTransforms(PoseWatcher watcher) {
    std::vector<Transform*>& movedTransforms = MovedTransformsFor(watcher);
    std::vector<Transform*>& consumedTransforms = GetMovedTransforms().Consumed;
    const auto watcherBit = static_cast<std::uint8_t>(watcher);

    // Move the transforms from one list to the other.
    consumedTransforms.clear();
    for (Transform* transform : movedTransforms) {
        if (!transform) continue;  // the transform was destroyed after its change
        consumedTransforms.push_back(transform);

        // MarkMoved() only reports the next change if the matrix is up to date and the watcher is not marked as notified.
        transform->UpdateMatrix();
        transform->_notifiedWatchers &= ~watcherBit;
    }
    movedTransforms.clear();
    return consumedTransforms;
}

void SceneInternals::StopWatching(Transform& transform) {
    for (PoseWatcher watcher : AllWatchers) {
        const bool isInList = (transform._notifiedWatchers & static_cast<int>(watcher)) != 0;
        if (!isInList) continue;
        std::vector<Transform*>& moved = MovedTransformsFor(watcher);
        std::replace(moved.begin(), moved.end(), &transform, static_cast<Transform*>(nullptr));
    }
    transform._watchers = 0;
    transform._notifiedWatchers = 0;
}

// ---- World pose

const Mat4& Transform::LocalToWorld() const {
    UpdateMatrix();
    return _toWorld;
}
void Transform::UpdateMatrix() const {
    if (!_isMatrixStale) return;
    Mat4 local = glm::mat4_cast(_rotation);
    local[0] *= _scale.x;
    local[1] *= _scale.y;
    local[2] *= _scale.z;
    local[3] = Vec4(_position, 1);
    _toWorld = _parent ? _parent->LocalToWorld() * local : local;
    _isMatrixStale = false;
}
Mat4 Transform::WorldToLocal() const { return glm::inverse(LocalToWorld()); }

Vec3 Transform::Position() const { return Vec3(LocalToWorld()[3]); }
void Transform::SetPosition(Vec3 position) { SetLocalPosition(ToLocalPosition(_parent, position)); }

Quat Transform::Rotation() const {
    Quat rotation = _rotation;
    for (const Transform* ancestor = _parent; ancestor; ancestor = ancestor->_parent)
        rotation = ancestor->_rotation * Mirror(ancestor->_scale, rotation);
    return rotation;
}
Quat Transform::ToLocalRotation(Quat worldRotation) const {
    const Quat outerRotation = _parent ? _parent->ToLocalRotation(worldRotation) : worldRotation;  // in the local space of the parent
    return Mirror(_scale, glm::conjugate(_rotation) * outerRotation);
}
void Transform::SetRotation(Quat rotation) {
    const Quat localRotation = _parent ? _parent->ToLocalRotation(rotation) : rotation;
    SetLocalRotation(localRotation);
}

Vec3 Transform::WorldScale() const {
    const glm::mat3 inverseRotation = glm::mat3_cast(glm::conjugate(Rotation()));
    const glm::mat3 scale = inverseRotation * glm::mat3(LocalToWorld());  // the diagonal contains the scale of each axis
    return {scale[0][0], scale[1][1], scale[2][2]};
}

Vec3 Transform::Right() const { return Rotation() * Vec3(1, 0, 0); }
Vec3 Transform::Up() const { return Rotation() * Vec3(0, 1, 0); }
Vec3 Transform::Forward() const { return Rotation() * Vec3(0, 0, 1); }

Vec3 Transform::PointToWorld(Vec3 point) const { return Vec3(LocalToWorld() * Vec4(point, 1)); }
Vec3 Transform::PointToLocal(Vec3 point) const { return Vec3(WorldToLocal() * Vec4(point, 1)); }
Vec3 Transform::VectorToWorld(Vec3 vector) const { return glm::mat3(LocalToWorld()) * vector; }
Vec3 Transform::VectorToLocal(Vec3 vector) const { return glm::mat3(WorldToLocal()) * vector; }
Vec3 Transform::DirectionToWorld(Vec3 direction) const { return Rotation() * direction; }
Vec3 Transform::DirectionToLocal(Vec3 direction) const { return glm::conjugate(Rotation()) * direction; }

// ---- Parent, children and siblings

Transform& Transform::Child(int index) const {
    if (index < 0 || index >= ChildCount()) throw ArgumentRangeError("index", index);
    return *_children[static_cast<std::size_t>(index)];
}

bool Transform::IsDescendantOf(const Transform& other) const {
    for (const Transform* ancestor = _parent; ancestor; ancestor = ancestor->_parent)
        if (ancestor == &other) return true;
    return false;
}

static void CheckNewParent(const Transform& child, const Transform& parent) {
    const bool isInOwnTree = &parent == &child || parent.IsDescendantOf(child);
    if (isInOwnTree) throw ArgumentError("parent", "'" + child.Name() + "' cannot be a child of itself or of its descendants");
    if (parent.IsTemplate() != child.IsTemplate())
        throw ArgumentError("parent", "'" + child.Name() + "' cannot be moved from a template to a scene or back");
}

void Transform::SetParent(Ref<Transform> parent, bool keepWorldPose) {
    SceneObject& object = GetSceneObject();
    if (parent.Get() == _parent || object._isBeingDestroyed) return;
    if (parent) CheckNewParent(*this, *parent);

    // A scene has a list of its root objects. Remove a former root from this list, and add a new root.
    Scene* scene = object.GetScene().Get();
    const bool wasRoot = !_parent;
    if (wasRoot) SceneInternals::MoveToScene(object, nullptr);
    SceneInternals::Reparent(*this, parent.Get(), keepWorldPose);
    const bool isRoot = !parent;
    if (isRoot && scene) SceneInternals::MoveToScene(object, scene);

    SceneInternals::CallOnParentChanged(object);
    SceneInternals::UpdateActiveState(object);  // the old and the new parent may have different active states
}

void SceneInternals::Reparent(Transform& child, Transform* parent, bool keepWorldPose) {
    const Vec3 worldPosition = child.Position();
    const Quat worldRotation = child.Rotation();
    const Vec3 worldScale = child.WorldScale();

    // Change the parent. The matrices of the child and its descendants are then out of date, even if its local pose stays the same.
    child.OnLeavingParent();
    SetParentWithoutHooks(child, parent);
    child.ForceMarkMoved();

    // Find the local pose that results in the previous world pose.
    if (keepWorldPose) {
        child.SetPosition(worldPosition);
        child.SetRotation(worldRotation);
        SetWorldScale(child, worldScale);
    }
    child.OnParentSet(keepWorldPose);
}

void SceneInternals::SetWorldScale(Transform& transform, Vec3 worldScale) {
    // Find the world scale for a local scale of 1, and divide the new world scale by this scale. The scale of the parent cannot be used,
    // because its axes may have other directions than those of this transform.
    transform._scale = Vec3(1);
    transform._isMatrixStale = true;  // lets WorldScale() update the matrix
    const Vec3 unitScale = transform.WorldScale();
    for (int axis = 0; axis < 3; ++axis) {
        const bool canSetScale = std::abs(unitScale[axis]) > 1e-9f;  // false if the ancestors scale this axis to 0
        transform._scale[axis] = canSetScale ? worldScale[axis] / unitScale[axis] : 1;
    }
    transform.ForceMarkMoved();
}

void SceneInternals::CopyPose(Transform& to, const Transform& from) {
    to._position = from._position;
    to._rotation = from._rotation;
    to._scale = from._scale;
    to.ForceMarkMoved();
}

namespace {
template <class T> int IndexOf(const std::vector<T*>& siblings, const T* sibling) {
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), sibling) - siblings.begin());
}
template <class T> void MoveToIndex(std::vector<T*>& siblings, T* sibling, int index) {
    std::erase(siblings, sibling);
    const int validIndex = std::clamp(index, 0, static_cast<int>(siblings.size()));
    siblings.insert(siblings.begin() + validIndex, sibling);
}
}  // namespace

int Transform::SiblingIndex() const {
    if (_parent) return IndexOf(_parent->_children, this);
    Scene* scene = GetSceneObject()._scene;
    return scene ? IndexOf(SceneInternals::RootsOf(*scene), &GetSceneObject()) : 0;
}

void Transform::SetSiblingIndex(int index) {
    if (_parent)
        MoveToIndex(_parent->_children, this, index);
    else if (Scene* scene = GetSceneObject()._scene)
        MoveToIndex(SceneInternals::RootsOf(*scene), &GetSceneObject(), index);
    OnReordered();
}

}  // namespace Engine
