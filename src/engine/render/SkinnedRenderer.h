#pragma once
#include <string>

#include "engine/render/Renderer.h"

namespace Engine {

// A mesh over moving bones: one bone a vertex, numbered in the order of Bones. All meshes of one rig share that order, so a skin or
// an outfit changes the mesh alone. Authored without bones it finds them at its wake by the mesh's names below RootBone, depth first. What
// hangs on a missing bone is not drawn.
class SkinnedRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SkinnedRenderer>& type);

    Ref<Engine::Mesh> Mesh() const;
    void SetMesh(Ref<Engine::Mesh> mesh);
    void Bake(Engine::Mesh& into) const;  // undoes the object's position and rotation, not its scale
    const std::vector<Ref<Transform>>& Bones() const { return _Bones; }
    void SetBones(std::vector<Ref<Transform>> bones);
    Ref<Transform> RootBone() const;
    void SetRootBone(Ref<Transform> bone);
    Bounds WorldBounds() const override;
    void Collect(const Camera& camera, DrawList& into) override;

protected:
    void OnWake() override;

private:
    void FindBones();
    const std::vector<Mat4>& Places() const;
    bool IsSeenBy(const ViewPoint& view) const;

    Held<Engine::Mesh> _Mesh;
    std::vector<Ref<Transform>> _Bones;
    Ref<Transform> _RootBone;
    mutable std::vector<Mat4> _places;  // of the last call
};

}  // namespace Engine
