#include "engine/render/SkinnedRenderer.h"

#include <algorithm>
#include <optional>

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

// Searches the transform and everything below it, depth first.
static Transform* FindByName(Transform& root, const std::string& name) {
    if (root.Name() == name) return &root;
    for (Transform& child : root.Children())
        if (Transform* found = FindByName(child, name)) return found;
    return nullptr;
}

void SkinnedRenderer::FindBones() {
    if (!_Mesh || !_Bones.empty()) return;
    Transform& root = _RootBone ? *_RootBone : GetTransform();
    for (const std::string& name : _Mesh->BoneNames()) _Bones.emplace_back(FindByName(root, name));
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

// Returns a matrix for each bone, which transforms the vertices of the bone from the mesh's space to the world. The matrix of a missing
// bone is zero: it moves all vertices of the bone to the same point.
const std::vector<Mat4>& SkinnedRenderer::UpdateBoneMatrices() const {
    const std::vector<Mat4>& bindPoses = _Mesh->BindPoses();
    _boneMatrices.clear();
    for (std::size_t i = 0; i < _Bones.size(); ++i) {
        const Transform* bone = _Bones[i].Get();
        Mat4& matrix = _boneMatrices.emplace_back(bone ? bone->LocalToWorld() : Mat4(0));
        if (bone && i < bindPoses.size()) matrix = matrix * bindPoses[i];
    }
    return _boneMatrices;
}

// Transforms normals from the mesh's space to the world and then rotates them. Uses the cofactor matrix, which transforms normals like the
// inverse transpose, but also works if a scale is 0.
struct SkinnedRenderer::NormalTransform {
    NormalTransform(const Mat4& meshToWorld, const glm::mat3& rotation) : Rotation(rotation) {
        const Vec3 x(meshToWorld[0]), y(meshToWorld[1]), z(meshToWorld[2]);
        Cofactors = {glm::cross(y, z), glm::cross(z, x), glm::cross(x, y)};
        const float determinant = glm::dot(x, Cofactors[0]);
        IsMirrored = determinant < 0;
    }

    Vec3 Apply(Vec3 normal) const {
        const float sign = IsMirrored ? -1.0f : 1.0f;  // the cofactors of a mirrored bone turn normals inwards, so turn them back
        return Math::Normalize(Rotation * (Cofactors * normal) * sign);
    }

    const glm::mat3& Rotation;
    glm::mat3 Cofactors;
    bool IsMirrored;
};

// Mirroring turns front faces into back faces. Swapping two corners of each triangle turns them into front faces again.
static void ReverseTriangles(std::vector<std::vector<int>>& parts) {
    for (std::vector<int>& triangles : parts)
        for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
}

// Copies each list separately, because an assignment to an existing list of `result` reuses its memory.
void SkinnedRenderer::CopyWithoutBones(const Engine::Mesh& mesh, Engine::Mesh& result) {
    result._positions = mesh._positions;
    result._normals = mesh._normals;
    result._tangents = mesh._tangents;
    result._colors = mesh._colors;
    std::copy(std::begin(mesh._textureCoordinates), std::end(mesh._textureCoordinates), std::begin(result._textureCoordinates));
    result._triangles = mesh._triangles;
    result._boneIndices.clear();
    result._nextBoneWeights.clear();
    result._bindPoses.clear();
}

void SkinnedRenderer::Bake(Engine::Mesh& result) const {
    if (!_Mesh) {
        result.Clear();
        return;
    }
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    CopyWithoutBones(*_Mesh, result);
    const bool isMirrored = SkinVertices(result, boneMatrices);
    if (isMirrored) ReverseTriangles(result._triangles);
    result.UpdateBounds();
    result.MarkChanged();
}

bool SkinnedRenderer::SkinVertices(Engine::Mesh& result, std::span<const Mat4> boneMatrices) const {
    std::vector<Vec3>& positions = result._positions;
    const Transform& transform = GetTransform();
    const Vec3 origin = transform.Position();
    const glm::mat3 inverseRotation = glm::mat3_cast(glm::conjugate(transform.Rotation()));

    // A mesh without bones follows the object. If there are bones, vertices with an invalid bone index are moved to the same point.
    const Mat4 fallbackMatrix = boneMatrices.empty() ? transform.LocalToWorld() : Mat4(0);

    bool isAnyBoneMirrored = false;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const auto bone = static_cast<std::size_t>(ItemOr(_Mesh->_boneIndices, i, 0));
        Mat4 meshToWorld = bone < boneMatrices.size() ? boneMatrices[bone] : fallbackMatrix;
        const float nextBoneWeight = ItemOr(_Mesh->_nextBoneWeights, i, 0.0f);
        if (nextBoneWeight > 0 && bone + 1 < boneMatrices.size())
            meshToWorld = meshToWorld * (1 - nextBoneWeight) + boneMatrices[bone + 1] * nextBoneWeight;
        const Vec3 worldPosition(meshToWorld * Vec4(positions[i], 1));
        positions[i] = inverseRotation * (worldPosition - origin);

        const NormalTransform normalTransform(meshToWorld, inverseRotation);
        TransformNormals(result, i, normalTransform);
        isAnyBoneMirrored |= normalTransform.IsMirrored;
    }
    return isAnyBoneMirrored;
}

void SkinnedRenderer::TransformNormals(Engine::Mesh& mesh, std::size_t vertex, const NormalTransform& normalTransform) {
    if (vertex < mesh._normals.size()) mesh._normals[vertex] = normalTransform.Apply(mesh._normals[vertex]);
    if (vertex < mesh._tangents.size()) {
        // The tangent is the direction to the ink outline. Keep its length, which scales the width of the outline.
        Vec4& tangent = mesh._tangents[vertex];
        const float length = glm::length(Vec3(tangent));
        tangent = Vec4(normalTransform.Apply(tangent) * length, tangent.w);
    }
}

Bounds SkinnedRenderer::WorldBounds() const {
    const Vec3 position = GetTransform().Position();
    const Bounds emptyBounds{position, position};
    if (!_Mesh) return emptyBounds;

    // Enclose the bounds of all bones that move vertices.
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    const std::vector<Bounds>& boneBounds = _Mesh->BoneBounds();
    std::optional<Bounds> bounds;
    for (std::size_t i = 0; i < std::min(boneMatrices.size(), boneBounds.size()); ++i) {
        const bool hasVertices = boneBounds[i].min.x <= boneBounds[i].max.x;
        if (!_Bones[i] || !hasVertices) continue;

        const Bounds worldBounds = TransformedBounds(boneBounds[i], boneMatrices[i]);
        if (!bounds) bounds = worldBounds;
        bounds->Enclose(worldBounds);
    }
    return bounds.value_or(emptyBounds);
}

// Tests one sphere for each bone. The sphere is large enough for all vertices of the mesh. Call UpdateBoneMatrices() first.
bool SkinnedRenderer::IsVisibleFrom(const ViewPoint& view) const {
    const float radius = _Mesh->RadiusAroundOrigin();
    return std::any_of(_boneMatrices.begin(), _boneMatrices.end(), [&](const Mat4& toWorld) {
        return view.IsSphereVisible(Vec3(toWorld[3]), MaxSquaredScale(toWorld) * radius * radius);
    });
}

void SkinnedRenderer::AddToDrawList(const Camera&, DrawList& list) {
    if (!_Mesh) return;

    // Skip the mesh if all bones are out of view.
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    const bool hasBones = !boneMatrices.empty();  // a mesh without bones is always drawn
    if (hasBones && !IsVisibleFrom(list.View())) return;

    const Mat4& toWorld = GetTransform().LocalToWorld();
    const Vec3 position(toWorld[3]);
    AddMesh(list, *_Mesh, toWorld, position, boneMatrices);
}

}  // namespace Engine
