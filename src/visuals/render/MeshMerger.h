#pragma once
#include "engine/render/Renderer.h"
#include "visuals/render/MaterialMeshGroup.h"

namespace Orvik::Render::MeshMerge {

struct RendererSettings {  // of the merged meshes
    static void Describe(Engine::TypeBuilder<RendererSettings>& type);
    Engine::ShadowCasting CastShadows = Engine::ShadowCasting::Off;
    bool ChangeMaterial = false;  // drawn with the new one
    Engine::Ref<Engine::Material> NewMaterial;
};
struct MaterialRendererSettings {  // for what is drawn with one material
    static void Describe(Engine::TypeBuilder<MaterialRendererSettings>& type);
    Engine::Ref<Engine::Material> TargetMaterial;
    RendererSettings Settings;
};

// Makes few large meshes of many that stand still, one or more for each material, so that a frame has fewer draws:
//
//     const MergedMeshID id = merger.EnqueueFilter(wall);
//     merger.Apply(OnMergeAction::DisableRenderer);  // or AutoApply, which leaves the sources as they are
//     merger.EnqueueMeshRemoval(id);
//
// A source is taken as it stands when it is queued: the first part of its mesh, with its first material. Only merged meshes that change
// are rebuilt. They stand below the merger and stay when they are empty. A source of more than 65,534 vertices is an Error.
class MeshMerger : public Engine::Component {
public:
    using Filters = std::vector<Engine::Ref<Engine::MeshHolder>>;
    static void Describe(Engine::TypeBuilder<MeshMerger>& type);

    // The invalid id: there is no mesh, no renderer, or the mesh was made at run time.
    MergedMeshID EnqueueFilter(Engine::Ref<Engine::MeshHolder> meshFilter, Modification meshModification = {});
    MergedMeshID EnqueueMesh(Engine::Ref<Engine::Material> material, Engine::Ref<Engine::Mesh> mesh, const Engine::Mat4& localToWorld,
                             Modification meshModification = {});
    // False: unknown. One that still waits is merged first and leaves with the next change.
    bool EnqueueMeshRemoval(MergedMeshID mergedMeshID);
    void InitializeMaterialMergedMesh(Engine::Ref<Engine::Material> material);  // its first, empty one
    void Apply(OnMergeAction onMergeAction = OnMergeAction::None);

    void GetMergedMeshForMaterial(Engine::Ref<Engine::Material> material, Filters& destList) const;
    void GetMergedMeshes(Filters& destList) const;
    Engine::Transform& GetTargetTransform() const;
    Engine::Ref<Engine::MeshHolder> DefaultMeshContainerFactory(Engine::Transform& parentTransform,
                                                                Engine::Ref<Engine::Material> material) const;

    bool SpecifyTargetTransform = false;
    Engine::Ref<Engine::Transform> TargetTransform;  // whose space the vertices are in; else the merger's
    bool MarkMeshDynamic = true;
    bool AutoApply = true;                // each frame, after all updates
    bool ApplyWorldToLocalMatrix = true;  // else in the world's space
    MeshMerge::RendererSettings RendererSettings;
    std::vector<MaterialRendererSettings> CustomSettings;

protected:
    void OnLateFrame() override;

private:
    MaterialMeshGroup* Find(Engine::Ref<Engine::Material> material) const;
    MaterialMeshGroup& GroupFor(Engine::Ref<Engine::Material> material, bool initializeFirstContainer = false);

    bool _dirtyFlag = false;
    std::vector<std::unique_ptr<MaterialMeshGroup>> _materialGroups;
};

// Below the parent, at its place: an empty mesh, named after the parent, and who draws it.
Engine::MeshHolder& MakeMeshContainer(Engine::Transform& parentTransform, Engine::Ref<Engine::Material> material);

}  // namespace Orvik::Render::MeshMerge
