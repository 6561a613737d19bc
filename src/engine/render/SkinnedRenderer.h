#pragma once
#include <string>

#include "engine/render/Renderer.h"

namespace Engine {

// Draws a mesh that is deformed by bones. Mesh::BoneIndices() says which of the Bones() each vertex follows. Near a joint, a vertex can
// also follow the next bone; see Mesh::NextBoneWeights().
//
// If Bones() is empty, OnWake() and SetMesh() find the bones by the names in Mesh::BoneNames(). The search begins at RootBone(), or at this
// object if there is no RootBone(). SetMesh() keeps existing bones, so the new mesh must have the same order of bones as the old one.
class SkinnedRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SkinnedRenderer>& type);

    Ref<Engine::Mesh> Mesh() const;
    void SetMesh(Ref<Engine::Mesh> mesh);
    // Writes the deformed mesh to `result`. The vertices are relative to the position and rotation of this object, but include its scale.
    void Bake(Engine::Mesh& result) const;
    const std::vector<Ref<Transform>>& Bones() const { return _Bones; }
    void SetBones(std::vector<Ref<Transform>> bones);
    Ref<Transform> RootBone() const;
    void SetRootBone(Ref<Transform> bone);
    Bounds WorldBounds() const override;
    void AddToDrawList(const Camera& camera, DrawList& list) override;

protected:
    void OnWake() override;

private:
    struct NormalTransform;
    static void CopyWithoutBones(const Engine::Mesh& mesh, Engine::Mesh& result);
    // Moves the vertices of the copied mesh to the current pose. Returns whether a bone is mirrored.
    bool SkinVertices(Engine::Mesh& result, std::span<const Mat4> boneMatrices) const;
    static void TransformNormals(Engine::Mesh& mesh, std::size_t vertex, const NormalTransform& normalTransform);
    void FindBones();
    const std::vector<Mat4>& UpdateBoneMatrices() const;
    bool IsVisibleFrom(const ViewPoint& view) const;

    StrongRef<Engine::Mesh> _Mesh;
    std::vector<Ref<Transform>> _Bones;
    Ref<Transform> _RootBone;
    mutable std::vector<Mat4> _boneMatrices;  // result of UpdateBoneMatrices(); a member, because the DrawList refers to the matrices
};

}  // namespace Engine
