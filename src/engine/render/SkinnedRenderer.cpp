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

// Returns the cofactor matrix, which transforms normals like the inverse transpose, but also works if a scale is 0. If the matrix
// mirrors, the transformed normals point inwards, and the caller has to reverse them.
static glm::mat3 CofactorsOf(const Mat4& matrix) {
    const Vec3 x(matrix[0]), y(matrix[1]), z(matrix[2]);
    return {glm::cross(y, z), glm::cross(z, x), glm::cross(x, y)};
}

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
    result._bindPoses.clear();
}

void SkinnedRenderer::Bake(Engine::Mesh& result) const {
    if (!_Mesh) {
        result.Clear();
        return;
    }
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    CopyWithoutBones(*_Mesh, result);
    const bool isMirrored = TransformVertices(result, boneMatrices);
    if (isMirrored) ReverseTriangles(result._triangles);
    result.UpdateBounds();
    result.MarkChanged();
}

bool SkinnedRenderer::TransformVertices(Engine::Mesh& result, std::span<const Mat4> boneMatrices) const {
    std::vector<Vec3>& positions = result._positions;
    std::vector<Vec3>& normals = result._normals;
    std::vector<Vec4>& outlineDirections = result._tangents;

    const Transform& transform = GetTransform();
    const Mat4 matrixWithoutBone = boneMatrices.empty() ? transform.LocalToWorld() : Mat4(0);
    const glm::mat3 inverseRotation = glm::mat3_cast(glm::conjugate(transform.Rotation()));
    const Vec3 origin = transform.Position();
    bool isMirrored = false;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const auto bone = static_cast<std::size_t>(ItemOr(_Mesh->_boneIndices, i, 0));
        const Mat4& toWorld = bone < boneMatrices.size() ? boneMatrices[bone] : matrixWithoutBone;
        positions[i] = inverseRotation * (Vec3(toWorld * Vec4(positions[i], 1)) - origin);

        const glm::mat3 cofactors = CofactorsOf(toWorld);
        const bool isBoneMirrored = glm::dot(Vec3(toWorld[0]), cofactors[0]) < 0;
        const float sign = isBoneMirrored ? -1.0f : 1.0f;
        isMirrored |= isBoneMirrored;
        const auto transformNormal = [&](Vec3 normal) { return Math::Normalize(inverseRotation * (cofactors * normal) * sign); };
        if (i < normals.size()) normals[i] = transformNormal(normals[i]);
        if (i < outlineDirections.size()) {
            Vec4& direction = outlineDirections[i];
            direction = Vec4(transformNormal(direction) * glm::length(Vec3(direction)), direction.w);
        }
    }
    return isMirrored;
}

Bounds SkinnedRenderer::WorldBounds() const {
    const Vec3 position = GetTransform().Position();
    Bounds bounds{position, position};
    if (!_Mesh) return bounds;

    // Enclose the bounds of all bones that move vertices.
    const std::vector<Mat4>& boneMatrices = UpdateBoneMatrices();
    const std::vector<Bounds>& boneBounds = _Mesh->BoneBounds();
    bool isFirst = true;
    for (std::size_t i = 0; i < std::min(boneMatrices.size(), boneBounds.size()); ++i) {
        const bool hasVertices = boneBounds[i].min.x <= boneBounds[i].max.x;
        if (!_Bones[i] || !hasVertices) continue;
        const Bounds worldBounds = TransformedBounds(boneBounds[i], boneMatrices[i]);
        if (isFirst) {
            bounds = worldBounds;
            isFirst = false;
        } else {
            bounds.Enclose(worldBounds);
        }
    }
    return bounds;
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
