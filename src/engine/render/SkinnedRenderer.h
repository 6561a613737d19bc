#pragma once
#include <string>

#include "engine/render/Renderer.h"

namespace Engine {

// Draws a mesh that is deformed by bones. Each vertex follows a single bone, given by its index in Bones(). All meshes of a rig use the
// same order of bones, so a skin or an outfit only replaces the mesh. If content lists no bones, they are found by the mesh's bone names
// below RootBone, or below this object if there is no RootBone. Parts of the mesh that belong to a missing bone are not drawn.
class SkinnedRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SkinnedRenderer>& type);

    Ref<Engine::Mesh> Mesh() const;
    void SetMesh(Ref<Engine::Mesh> mesh);
    void Bake(Engine::Mesh& result) const;  // stores the deformed mesh in the object's space, but with the object's scale applied
    const std::vector<Ref<Transform>>& Bones() const { return _Bones; }
    void SetBones(std::vector<Ref<Transform>> bones);
    Ref<Transform> RootBone() const;
    void SetRootBone(Ref<Transform> bone);
    Bounds WorldBounds() const override;
    void Collect(const Camera& camera, DrawList& list) override;

protected:
    void OnWake() override;

private:
    void FindBones();
    const std::vector<Mat4>& UpdateBoneMatrices() const;
    bool IsVisibleFrom(const ViewPoint& view) const;

    Held<Engine::Mesh> _Mesh;
    std::vector<Ref<Transform>> _Bones;
    Ref<Transform> _RootBone;
    mutable std::vector<Mat4> _boneMatrices;  // a member so that its memory is reused
};

}  // namespace Engine
