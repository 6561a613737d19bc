#include "engine/scene/Transform.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Stage.h"

namespace Engine {
namespace {

struct Moves {
    std::vector<Transform*> Reported[2];
    std::vector<Transform*> Taken;
};
Moves& All() {
    static constinit ProcessState<Moves> moves;
    return *moves;
}
std::vector<Transform*>& ReportedTo(PoseWatch watch) { return All().Reported[watch == PoseWatch::Physics ? 0 : 1]; }
constexpr PoseWatch Watches[] = {PoseWatch::Physics, PoseWatch::Canvas};

// A rotation below a mirrored parent turns the other way around the axes that the mirror touches.
Quat Mirror(Vec3 scale, Quat rotation) {
    const auto sign = [](float value) { return value < 0 ? -1.0f : 1.0f; };
    const Vec3 s{sign(scale.x), sign(scale.y), sign(scale.z)};
    return {rotation.w, rotation.x * s.y * s.z, rotation.y * s.x * s.z, rotation.z * s.x * s.y};
}

// 0 along an axis that is flattened at the moment: there is no way back.
Vec3 PositionBelow(const Transform* parent, Vec3 position) {
    if (!parent) return position;
    Vec3 local = glm::conjugate(parent->LocalRotation()) * (PositionBelow(parent->Parent(), position) - parent->LocalPosition());
    const Vec3 scale = parent->LocalScale();
    for (int axis = 0; axis < 3; ++axis) local[axis] = scale[axis] != 0 ? local[axis] / scale[axis] : 0;
    return local;
}

}  // namespace

void Transform::Describe(TypeBuilder<Transform>& type) { type.Base<Component>(); }

// ---- The local pose

void Transform::SetLocalPosition(Vec3 position) {
    PlaceLocally(position);
    OnLocalPoseSet();
}
void Transform::PlaceLocally(Vec3 position) {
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
    if (const int news = _watches & ~_reported) {
        for (PoseWatch watch : Watches)
            if (news & static_cast<int>(watch)) ReportedTo(watch).push_back(this);
        _reported |= static_cast<std::uint8_t>(news);
    }
}

void Transform::SetHasChanged(bool changed) {
    if (!changed) LocalToWorld();  // only a fresh one reports its next change
    _hasChanged = changed;
}

void Watch(Transform& transform, PoseWatch watch) {
    transform.LocalToWorld();
    transform._watches |= static_cast<std::uint8_t>(watch);
}

std::span<Transform* const> TakeMoved(PoseWatch watch) {
    std::vector<Transform*>& reported = ReportedTo(watch);
    std::vector<Transform*>& taken = All().Taken;
    taken.clear();
    for (Transform* transform : reported) {
        if (!transform) continue;
        transform->LocalToWorld();
        transform->_reported &= static_cast<std::uint8_t>(~static_cast<int>(watch));
        taken.push_back(transform);
    }
    reported.clear();
    return taken;
}

void Stage::WatchEnded(Transform& transform) {
    for (PoseWatch watch : Watches)
        if (transform._reported & static_cast<int>(watch)) {
            auto& reported = ReportedTo(watch);
            std::replace(reported.begin(), reported.end(), &transform, static_cast<Transform*>(nullptr));
        }
    transform._watches = transform._reported = 0;
}

// ---- The world pose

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
void Transform::SetPosition(Vec3 position) { SetLocalPosition(PositionBelow(_parent, position)); }

Quat Transform::Rotation() const {
    Quat rotation = _rotation;
    for (const Transform* above = _parent; above; above = above->_parent) rotation = above->_rotation * Mirror(above->_scale, rotation);
    return rotation;
}
Quat Transform::ToLocalRotation(Quat worldRotation) const {
    const Quat above = _parent ? _parent->ToLocalRotation(worldRotation) : worldRotation;
    return Mirror(_scale, glm::conjugate(_rotation) * above);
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

// ---- Kinship

Transform& Transform::Child(int index) const {
    if (index < 0 || index >= ChildCount()) throw ArgumentRangeError("index", index);
    return *_children[static_cast<std::size_t>(index)];
}

bool Transform::IsBelow(const Transform& other) const {
    for (const Transform* above = _parent; above; above = above->_parent)
        if (above == &other) return true;
    return false;
}

void Transform::SetParent(Ref<Transform> parent, bool keepWorldPose) {
    SceneObject& object = GetSceneObject();
    if (parent.Get() == _parent || object._isDying) return;
    if (parent && (parent.Get() == this || parent->IsBelow(*this)))
        throw ArgumentError("parent", "'" + object.Name() + "' cannot stand below itself");
    if (parent && parent->IsTemplate() != IsTemplate())
        throw ArgumentError("parent", "'" + object.Name() + "' cannot change between a template and a scene");

    Scene* scene = object.GetScene().Get();
    if (object._scene) Stage::PutInto(object, nullptr);
    Stage::PlaceBelow(*this, parent.Get(), keepWorldPose);
    if (!parent && scene) Stage::PutInto(object, scene);
    Stage::ParentChanged(object);
    Stage::Refresh(object);
}

void Stage::PlaceBelow(Transform& child, Transform* parent, bool keepWorldPose) {
    const Vec3 position = child.Position(), scale = child.WorldScale();
    const Quat rotation = child.Rotation();
    child.OnLeavingParent();
    AttachBare(child, parent);
    child._isStale = false;
    child.MarkMoved();
    if (keepWorldPose) {
        child.SetPosition(position);
        child.SetRotation(rotation);
        child._scale = Vec3(1);
        child._isStale = true;
        const Vec3 one = child.WorldScale();  // what a scale of 1 amounts to here; nothing brings size back below a flattened parent
        for (int axis = 0; axis < 3; ++axis) child._scale[axis] = std::abs(one[axis]) > 1e-9f ? scale[axis] / one[axis] : 1;
        child._isStale = false;
        child.MarkMoved();
    }
    child.OnPlacedBelow(keepWorldPose);
}

void Stage::CopyPose(Transform& to, const Transform& from) {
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
    const auto& roots = Stage::RootsOf(*scene);
    return static_cast<int>(std::find(roots.begin(), roots.end(), &GetSceneObject()) - roots.begin());
}

namespace {
template <class T> void MoveTo(std::vector<T*>& siblings, T* one, int index) {
    std::erase(siblings, one);
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), one);
}
}  // namespace

void Transform::SetSiblingIndex(int index) {
    if (_parent)
        MoveTo(_parent->_children, this, index);
    else if (Scene* scene = GetSceneObject()._scene)
        MoveTo(Stage::RootsOf(*scene), &GetSceneObject(), index);
    OnReordered();
}

}  // namespace Engine
