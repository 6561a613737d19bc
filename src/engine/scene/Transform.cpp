#include "engine/scene/Transform.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {
namespace {

struct MovedTransforms {
    std::vector<Transform*> Physics, Canvas;  // the next results of ConsumeMovedTransforms(); destroyed transforms are replaced by null
    std::vector<Transform*> Taken;            // the last result of ConsumeMovedTransforms()
};
MovedTransforms& Moved() {
    static constinit ProcessState<MovedTransforms> moved;
    return *moved;
}
std::vector<Transform*>& MovedFor(PoseWatch watch) { return watch == PoseWatch::Physics ? Moved().Physics : Moved().Canvas; }
constexpr PoseWatch AllWatches[] = {PoseWatch::Physics, PoseWatch::Canvas};

// Converts a rotation between the inside and the outside of a scaled parent. Where the scale mirrors exactly one of two axes, rotations
// in their plane change direction.
Quat Mirror(Vec3 scale, Quat rotation) {
    const auto sign = [](float value) { return value < 0 ? -1.0f : 1.0f; };
    const Vec3 signs{sign(scale.x), sign(scale.y), sign(scale.z)};
    return {rotation.w, rotation.x * signs.y * signs.z, rotation.y * signs.x * signs.z, rotation.z * signs.x * signs.y};
}

// Converts a world position to the local space of `parent`. The result is 0 along an axis where a scale is 0, which has no inverse.
Vec3 ToLocalPosition(const Transform* parent, Vec3 position) {
    if (!parent) return position;
    Vec3 local = glm::conjugate(parent->LocalRotation()) * (ToLocalPosition(parent->Parent(), position) - parent->LocalPosition());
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

void Transform::MarkMoved() {
    if (_isStale) return;
    _isStale = true;
    _hasChanged = true;
    ReportToWatchers();
    for (Transform* child : _children) child->MarkMoved();
}

void Transform::ReportToWatchers() {
    if (const int unreported = _watches & ~_reported) {
        for (PoseWatch watch : AllWatches)
            if (unreported & static_cast<int>(watch)) MovedFor(watch).push_back(this);
        _reported |= static_cast<std::uint8_t>(unreported);
    }
}

void Transform::SetHasChanged(bool changed) {
    if (!changed) LocalToWorld();  // updates the matrix, because MarkMoved() ignores transforms that are stale already
    _hasChanged = changed;
}

void WatchPose(Transform& transform, PoseWatch watch) {
    transform.LocalToWorld();  // updates the matrix, because MarkMoved() ignores transforms that are stale already
    transform._watches |= static_cast<std::uint8_t>(watch);
}

std::span<Transform* const> ConsumeMovedTransforms(PoseWatch watch) {
    std::vector<Transform*>& moved = MovedFor(watch);
    std::vector<Transform*>& taken = Moved().Taken;
    taken.clear();
    for (Transform* transform : moved) {
        if (!transform) continue;
        transform->LocalToWorld();  // so that the next change is reported again
        transform->_reported &= static_cast<std::uint8_t>(~static_cast<int>(watch));
        taken.push_back(transform);
    }
    moved.clear();
    return taken;
}

void SceneInternals::StopWatching(Transform& transform) {
    for (PoseWatch watch : AllWatches)
        if (transform._reported & static_cast<int>(watch)) {
            auto& moved = MovedFor(watch);
            std::replace(moved.begin(), moved.end(), &transform, static_cast<Transform*>(nullptr));
        }
    transform._watches = transform._reported = 0;
}

// ---- World pose

const Mat4& Transform::LocalToWorld() const {
    if (_isStale) {
        Mat4 local = glm::mat4_cast(_rotation);
        local[0] *= _scale.x;
        local[1] *= _scale.y;
        local[2] *= _scale.z;
        local[3] = Vec4(_position, 1);
        _toWorld = _parent ? _parent->LocalToWorld() * local : local;
        _isStale = false;
    }
    return _toWorld;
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
    const Quat inParent = _parent ? _parent->ToLocalRotation(worldRotation) : worldRotation;
    return Mirror(_scale, glm::conjugate(_rotation) * inParent);
}
void Transform::SetRotation(Quat rotation) { SetLocalRotation(_parent ? _parent->ToLocalRotation(rotation) : rotation); }

Vec3 Transform::WorldScale() const {
    const glm::mat3 scale = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(LocalToWorld());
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

void Transform::SetParent(Ref<Transform> parent, bool keepWorldPose) {
    SceneObject& object = GetSceneObject();
    if (parent.Get() == _parent || object._isBeingDestroyed) return;
    if (parent && (parent.Get() == this || parent->IsDescendantOf(*this)))
        throw ArgumentError("parent", "'" + object.Name() + "' cannot be a child of itself or of its descendants");
    if (parent && parent->IsTemplate() != IsTemplate())
        throw ArgumentError("parent", "'" + object.Name() + "' cannot be moved from a template to a scene or back");

    Scene* scene = object.GetScene().Get();
    if (object._scene) SceneInternals::MoveToScene(object, nullptr);
    SceneInternals::Reparent(*this, parent.Get(), keepWorldPose);
    if (!parent && scene) SceneInternals::MoveToScene(object, scene);
    SceneInternals::CallOnParentChanged(object);
    SceneInternals::UpdateActiveState(object);
}

void SceneInternals::Reparent(Transform& child, Transform* parent, bool keepWorldPose) {
    const Vec3 position = child.Position(), scale = child.WorldScale();
    const Quat rotation = child.Rotation();
    child.OnLeavingParent();
    AttachWithoutHooks(child, parent);
    child._isStale = false;
    child.MarkMoved();
    if (keepWorldPose) {
        child.SetPosition(position);
        child.SetRotation(rotation);
        child._scale = Vec3(1);
        child._isStale = true;
        const Vec3 unitScale = child.WorldScale();  // world scale for a local scale of 1; can be 0, then no local scale restores the size
        for (int axis = 0; axis < 3; ++axis) child._scale[axis] = std::abs(unitScale[axis]) > 1e-9f ? scale[axis] / unitScale[axis] : 1;
        child._isStale = false;
        child.MarkMoved();
    }
    child.OnParentSet(keepWorldPose);
}

void SceneInternals::CopyPose(Transform& to, const Transform& from) {
    to._position = from._position;
    to._rotation = from._rotation;
    to._scale = from._scale;
    to._isStale = false;
    to.MarkMoved();
}

int Transform::SiblingIndex() const {
    if (_parent)
        return static_cast<int>(std::find(_parent->_children.begin(), _parent->_children.end(), this) - _parent->_children.begin());
    Scene* scene = GetSceneObject()._scene;
    if (!scene) return 0;
    const auto& roots = SceneInternals::RootsOf(*scene);
    return static_cast<int>(std::find(roots.begin(), roots.end(), &GetSceneObject()) - roots.begin());
}

namespace {
template <class T> void MoveTo(std::vector<T*>& siblings, T* sibling, int index) {
    std::erase(siblings, sibling);
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), sibling);
}
}  // namespace

void Transform::SetSiblingIndex(int index) {
    if (_parent)
        MoveTo(_parent->_children, this, index);
    else if (Scene* scene = GetSceneObject()._scene)
        MoveTo(SceneInternals::RootsOf(*scene), &GetSceneObject(), index);
    OnReordered();
}

}  // namespace Engine
