#pragma once
#include "engine/render/Renderer.h"
#include "visuals/render/MaterialMeshGroup.h"

namespace Orvik::Render::MeshMerge {

struct RendererSettings {  // for the renderers of merged meshes
    static void Describe(Engine::TypeBuilder<RendererSettings>& type);
    Engine::ShadowCasting CastShadows = Engine::ShadowCasting::Off;
    bool ChangeMaterial = false;  // draw them with NewMaterial
    Engine::Ref<Engine::Material> NewMaterial;
};
struct MaterialRendererSettings {  // replaces the settings for one material
    static void Describe(Engine::TypeBuilder<MaterialRendererSettings>& type);
    Engine::Ref<Engine::Material> TargetMaterial;
    RendererSettings Settings;
};

// Merges many static meshes into a few large ones, one or more for each material, to save draw calls:
//
//     const MergedMeshID id = merger.EnqueueFilter(wall);
//     merger.Apply(OnMergeAction::DisableRenderer);  // or AutoApply, which leaves the sources as they are
//     merger.EnqueueMeshRemoval(id);
//
// A source is merged with the transform and the first material that it has when it is queued. Only the first part of its mesh is used. The
// merged meshes are children of the merger; they are rebuilt only when they change, and kept when they are empty. Queuing a source with
// more than 65,534 vertices throws an Error.
class MeshMerger : public Engine::Component {
public:
    using Filters = std::vector<Engine::Ref<Engine::MeshHolder>>;
    static void Describe(Engine::TypeBuilder<MeshMerger>& type);

    // Returns the invalid id if there is no mesh or no renderer, or if the mesh was made at run time.
    MergedMeshID EnqueueFilter(Engine::Ref<Engine::MeshHolder> meshFilter, Modification meshModification = {});
    MergedMeshID EnqueueMesh(Engine::Ref<Engine::Material> material, Engine::Ref<Engine::Mesh> mesh, const Engine::Mat4& localToWorld,
                             Modification meshModification = {});
    // Returns false if the id is unknown. A mesh that is still queued is merged first, and removed when its material's meshes next change.
    bool EnqueueMeshRemoval(MergedMeshID mergedMeshID);
    void InitializeMaterialMergedMesh(Engine::Ref<Engine::Material> material);  // creates the first merged mesh, still empty
    void Apply(OnMergeAction onMergeAction = OnMergeAction::None);

    void GetMergedMeshForMaterial(Engine::Ref<Engine::Material> material, Filters& destList) const;
    void GetMergedMeshes(Filters& destList) const;
    Engine::Transform& GetTargetTransform() const;
    Engine::Ref<Engine::MeshHolder> DefaultMeshContainerFactory(Engine::Transform& parentTransform,
                                                                Engine::Ref<Engine::Material> material) const;

    bool SpecifyTargetTransform = false;
    Engine::Ref<Engine::Transform> TargetTransform;  // if specified, the vertices are in its local space, not in the merger's
    bool MarkMeshDynamic = true;
    bool AutoApply = true;                // calls Apply() in each frame, after all updates
    bool ApplyWorldToLocalMatrix = true;  // if false, the vertices are in world space
    MeshMerge::RendererSettings RendererSettings;
    std::vector<MaterialRendererSettings> CustomSettings;

protected:
    void OnLateFrame() override;

private:
    MaterialMeshGroup* FindGroup(Engine::Ref<Engine::Material> material) const;
    MaterialMeshGroup& FindOrAddGroup(Engine::Ref<Engine::Material> material, bool initializeFirstContainer = false);

    bool _dirtyFlag = false;
    std::vector<std::unique_ptr<MaterialMeshGroup>> _materialGroups;
};

// Creates a child object with a renderer and an empty mesh, which has the name of the parent.
Engine::MeshHolder& MakeMeshContainer(Engine::Transform& parentTransform, Engine::Ref<Engine::Material> material);

}  // namespace Orvik::Render::MeshMerge
