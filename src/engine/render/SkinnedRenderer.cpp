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
    for (Transform& child : top.Children())
        if (Transform* found = FindBelow(child, name)) return found;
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

// Each matrix moves the vertices of one bone from the mesh's space to the world. That of a missing bone is 0: its vertices collapse to a
// point and are not visible.
const std::vector<Mat4>& SkinnedRenderer::UpdateBoneMatrices() const {
    const std::vector<Mat4>& bindPoses = _Mesh->BindPoses();
    _boneMatrices.clear();
    for (std::size_t i = 0; i < _Bones.size(); ++i) {
        const Transform* bone = _Bones[i].Get();
        _boneMatrices.push_back(bone ? bone->LocalToWorld() : Mat4(0));
        if (bone && i < bindPoses.size()) _boneMatrices.back() = _boneMatrices.back() * bindPoses[i];
    }
    return _boneMatrices;
}

void SkinnedRenderer::Bake(Engine::Mesh& result) const {
    if (!_Mesh) return result.Clear();
    const Engine::Mesh& mesh = *_Mesh;
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    const Transform& transform = GetTransform();
    const glm::mat3 inverseRotation = glm::mat3_cast(glm::conjugate(transform.Rotation()));
    const Vec3 position = transform.Position();
    const Mat4 defaultMatrix = boneMatrices.empty() ? transform.LocalToWorld() : Mat4(0);  // for vertices without a bone

    std::vector<Vec3>&positions = result._positions, &normals = result._normals;  // written in place, so that their memory is reused
    std::vector<Vec4>& outward = result._tangents;
    positions = mesh._positions;
    normals = mesh._normals;
    outward = mesh._tangents;
    result._colors = mesh._colors;
    std::copy(std::begin(mesh._textureCoordinates), std::end(mesh._textureCoordinates), std::begin(result._textureCoordinates));
    result._triangles = mesh._triangles;
    result._boneIndices.clear();
    result._bindPoses.clear();

    bool isMirrored = false;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const std::size_t bone = i < mesh.BoneIndices().size() ? static_cast<std::size_t>(mesh.BoneIndices()[i]) : 0;
        const Mat4& toWorld = bone < boneMatrices.size() ? boneMatrices[bone] : defaultMatrix;
        positions[i] = inverseRotation * (Vec3(toWorld * Vec4(positions[i], 1)) - position);
        const glm::mat3 normalMatrix(glm::cross(Vec3(toWorld[1]), Vec3(toWorld[2])), glm::cross(Vec3(toWorld[2]), Vec3(toWorld[0])),
                                     glm::cross(Vec3(toWorld[0]), Vec3(toWorld[1])));
        const float sign = glm::dot(Vec3(toWorld[0]), normalMatrix[0]) < 0 ? -1.0f : 1.0f;
        isMirrored |= sign < 0;
        const auto transformed = [&](Vec3 normal) { return Math::Normalize(inverseRotation * (normalMatrix * normal) * sign); };
        if (i < normals.size()) normals[i] = transformed(normals[i]);
        if (i < outward.size()) outward[i] = Vec4(transformed(outward[i]) * glm::length(Vec3(outward[i])), outward[i].w);
    }
    if (isMirrored)  // mirroring swaps front and back faces
        for (std::vector<int>& triangles : result._triangles)
            for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
    result.UpdateBounds();
    result.MarkChanged();
}

Bounds SkinnedRenderer::WorldBounds() const {
    const Vec3 position = GetTransform().Position();
    Bounds bounds{position, position};
    if (!_Mesh) return bounds;
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    const std::vector<Bounds>& boneBounds = _Mesh->BoneBounds();
    bool isFirst = true;
    for (std::size_t i = 0; i < std::min(boneMatrices.size(), boneBounds.size()); ++i) {
        if (!_Bones[i] || boneBounds[i].min.x > boneBounds[i].max.x) continue;
        const Bounds part = TransformedBounds(boneBounds[i], boneMatrices[i]);
        if (isFirst)
            bounds = part;
        else
            bounds.Enclose(part);
        isFirst = false;
    }
    return bounds;
}

// Tests a sphere for each bone that contains all of its vertices. Uses the matrices of the last UpdateBoneMatrices().
bool SkinnedRenderer::IsVisibleFrom(const ViewPoint& view) const {
    const float radius = _Mesh->RadiusAroundOrigin();
    return std::any_of(_boneMatrices.begin(), _boneMatrices.end(), [&](const Mat4& toWorld) {
        const float squaredScale =
            std::max({glm::dot(toWorld[0], toWorld[0]), glm::dot(toWorld[1], toWorld[1]), glm::dot(toWorld[2], toWorld[2])});
        return view.IsSphereVisible(Vec3(toWorld[3]), squaredScale * radius * radius);
    });
}

void SkinnedRenderer::Collect(const Camera&, DrawList& list) {
    if (!_Mesh) return;
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    if (!boneMatrices.empty() && !IsVisibleFrom(list.View())) return;
    const Mat4& toWorld = GetTransform().LocalToWorld();
    MeshDraw draw{.PropertyOverrides = &PropertyOverrides(),
                  .LocalToWorld = &toWorld,
                  .BoneMatrices = boneMatrices,
                  .SortingOrder = _SortingOrder,
                  .Depth = list.View().Depth(Vec3(toWorld[3])),
                  .CastsShadows = _CastsShadows != ShadowCasting::Off};
    for (int part = 0; part < _Mesh->PartCount(); ++part) {
        draw.Material = MaterialOf(part);
        list.Add(*_Mesh, part, draw);
    }
}

}  // namespace Engine
