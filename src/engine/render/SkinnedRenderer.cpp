#include "engine/render/SkinnedRenderer.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

void SkinnedRenderer::Describe(TypeBuilder<SkinnedRenderer>& type) {
    type.Base<Renderer>()
        .Field<&SkinnedRenderer::_Mesh>("_Mesh")
        .Field<&SkinnedRenderer::_Bones>("_Bones")
        .Field<&SkinnedRenderer::_RootBone>("_RootBone");
}

static Transform* FindBelow(Transform& top, const std::string& name) {  // depth first
    if (top.Name() == name) return &top;
    for (int i = 0; i < top.ChildCount(); ++i)
        if (Transform* found = FindBelow(top.Child(i), name)) return found;
    return nullptr;
}

void SkinnedRenderer::FindBones() {
    if (!_Mesh || !_Bones.empty()) return;
    Transform& top = _RootBone ? *_RootBone : GetTransform();
    for (const std::string& name : _Mesh->BoneNames()) _Bones.emplace_back(FindBelow(top, name));
}

void SkinnedRenderer::OnWake() { FindBones(); }

Ref<Mesh> SkinnedRenderer::Mesh() const { return _Mesh; }
void SkinnedRenderer::SetMesh(Ref<Engine::Mesh> mesh) {
    _Mesh = mesh;
    FindBones();
}

void SkinnedRenderer::SetBones(std::vector<Ref<Transform>> bones) { _Bones = std::move(bones); }
Ref<Transform> SkinnedRenderer::RootBone() const { return _RootBone; }
void SkinnedRenderer::SetRootBone(Ref<Transform> bone) { _RootBone = bone; }

// From the mesh's space to the world, through each bone. A missing one has no size: what hangs on it vanishes.
const std::vector<Mat4>& SkinnedRenderer::Places() const {
    const std::vector<Mat4>& rest = _Mesh->BindPoses();
    _places.clear();
    for (std::size_t i = 0; i < _Bones.size(); ++i) {
        const Transform* bone = _Bones[i].Get();
        _places.push_back(bone ? bone->LocalToWorld() : Mat4(0));
        if (bone && i < rest.size()) _places.back() = _places.back() * rest[i];
    }
    return _places;
}

void SkinnedRenderer::Bake(Engine::Mesh& into) const {
    if (!_Mesh) return into.Clear();
    const Engine::Mesh& mesh = *_Mesh;
    const std::vector<Mat4>& places = Places();
    const Transform& own = GetTransform();
    const glm::mat3 turnBack = glm::mat3_cast(glm::conjugate(own.Rotation()));
    const Vec3 position = own.Position();

    std::vector<Vec3>&positions = into._positions, &normals = into._normals;  // which keep their memory
    std::vector<Vec4>& outward = into._tangents;
    positions = mesh._positions;
    normals = mesh._normals;
    outward = mesh._tangents;
    into._colors = mesh._colors;
    std::copy(std::begin(mesh._coordinates), std::end(mesh._coordinates), std::begin(into._coordinates));
    into._triangles = mesh._triangles;
    into._bones.clear();
    into._bindPoses.clear();
    bool isMirrored = false;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const std::size_t bone = i < mesh.BoneIndices().size() ? static_cast<std::size_t>(mesh.BoneIndices()[i]) : 0;
        const Mat4 place = bone < places.size() ? places[bone] : places.empty() ? own.LocalToWorld() : Mat4(0);
        positions[i] = turnBack * (Vec3(place * Vec4(positions[i], 1)) - position);
        const glm::mat3 sides(glm::cross(Vec3(place[1]), Vec3(place[2])), glm::cross(Vec3(place[2]), Vec3(place[0])),
                              glm::cross(Vec3(place[0]), Vec3(place[1])));
        const float sign = glm::dot(Vec3(place[0]), sides[0]) < 0 ? -1.0f : 1.0f;
        isMirrored |= sign < 0;
        const auto turned = [&](Vec3 normal) { return Math::Normalize(turnBack * (sides * normal) * sign); };
        if (i < normals.size()) normals[i] = turned(normals[i]);
        if (i < outward.size()) outward[i] = Vec4(turned(outward[i]) * glm::length(Vec3(outward[i])), outward[i].w);
    }
    if (isMirrored)  // the mirror has turned the fronts away
        for (std::vector<int>& triangles : into._triangles)
            for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
    into.RenewBounds();
    into.MarkChanged();
}

Bounds SkinnedRenderer::WorldBounds() const {
    const Vec3 position = GetTransform().Position();
    Bounds bounds{position, position};
    if (!_Mesh) return bounds;
    const std::vector<Mat4>& places = Places();
    const std::vector<Bounds>& parts = _Mesh->BoneBounds();
    bool isFirst = true;
    for (std::size_t i = 0; i < std::min(places.size(), parts.size()); ++i) {
        if (!_Bones[i] || parts[i].min.x > parts[i].max.x) continue;
        const Bounds part = BoundsAt(parts[i], places[i]);
        if (isFirst)
            bounds = part;
        else
            bounds.Enclose(part);
        isFirst = false;
    }
    return bounds;
}

// Whether anything that hangs on a bone could be.
bool SkinnedRenderer::IsSeenBy(const ViewPoint& view) const {
    const float reach = _Mesh->BoneReach();
    return std::any_of(_places.begin(), _places.end(), [&](const Mat4& place) {
        const float squaredScale = std::max({glm::dot(place[0], place[0]), glm::dot(place[1], place[1]), glm::dot(place[2], place[2])});
        return view.Sees(Vec3(place[3]), squaredScale * reach * reach);
    });
}

void SkinnedRenderer::Collect(const Camera&, DrawList& into) {
    if (!_Mesh) return;
    const std::vector<Mat4>& bones = Places();
    if (!bones.empty() && !IsSeenBy(into.View())) return;
    const Mat4& place = GetTransform().LocalToWorld();
    MeshDraw how{.Block = &Block(),
                 .Place = &place,
                 .Bones = bones,
                 .SortingOrder = _SortingOrder,
                 .Depth = into.View().Depth(Vec3(place[3])),
                 .CastsShadows = _CastsShadows != ShadowCasting::Off};
    for (int part = 0; part < _Mesh->PartCount(); ++part) {
        how.Look = MaterialOf(part);
        into.Add(*_Mesh, part, how);
    }
}

}  // namespace Engine
