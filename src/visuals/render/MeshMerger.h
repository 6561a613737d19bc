#pragma once
#include "engine/render/Renderer.h"
#include "visuals/render/MaterialMeshGroup.h"

namespace Orvik::Render::MeshMerge {

struct RendererSettings {
    static void Describe(Engine::TypeBuilder<RendererSettings>& type);
    Engine::ShadowCasting CastShadows = Engine::ShadowCasting::Off;
    bool ChangeMaterial = false;  // whether merged meshes are drawn with NewMaterial instead of the material of their source meshes
    Engine::Ref<Engine::Material> NewMaterial;
};
// The settings that replace the general RendererSettings for one material.
struct MaterialRendererSettings {
    static void Describe(Engine::TypeBuilder<MaterialRendererSettings>& type);
    Engine::Ref<Engine::Material> TargetMaterial;
    RendererSettings Settings;
};

// Merges many static meshes into a few large ones, at least one for each material:
//
//     const MergedMeshID id = merger.EnqueueFilter(wall);
//     merger.Apply(OnMergeAction::DisableRenderer);  // hides the wall itself; AutoApply would leave its renderer enabled
//     merger.EnqueueMeshRemoval(id);
//
// Of each source mesh, only the first part is merged. EnqueueFilter() uses the first material and the current transform of the source
// object. If this object moves later, the merged mesh stays unchanged. Enqueuing a mesh with more than 65,534 vertices throws an Error.
class MeshMerger : public Engine::Component {
public:
    using Filters = std::vector<Engine::Ref<Engine::MeshHolder>>;
    static void Describe(Engine::TypeBuilder<MeshMerger>& type);

    // Returns the invalid id if the object has no mesh or no renderer, or if its mesh was created at run time.
    MergedMeshID EnqueueFilter(Engine::Ref<Engine::MeshHolder> meshFilter, Modification meshModification = {});
    MergedMeshID EnqueueMesh(Engine::Ref<Engine::Material> material, Engine::Ref<Engine::Mesh> mesh, const Engine::Mat4& localToWorld,
                             Modification meshModification = {});
    // Returns false if the id is unknown.
    bool EnqueueMeshRemoval(MergedMeshID mergedMeshID);
    void InitializeMaterialMergedMesh(Engine::Ref<Engine::Material> material);  // creates an empty merged mesh for a new material
    void Apply(OnMergeAction onMergeAction = OnMergeAction::None);

    void GetMergedMeshForMaterial(Engine::Ref<Engine::Material> material, Filters& destList) const;
    void GetMergedMeshes(Filters& destList) const;
    Engine::Transform& GetTargetTransform() const;
    Engine::Ref<Engine::MeshHolder> DefaultMeshContainerFactory(Engine::Transform& parentTransform,
                                                                Engine::Ref<Engine::Material> material) const;

    bool SpecifyTargetTransform = false;
    // With SpecifyTargetTransform and ApplyWorldToLocalMatrix, the vertices are in the local space of this transform.
    Engine::Ref<Engine::Transform> TargetTransform;
    bool MarkMeshDynamic = true;
    bool AutoApply = true;                // whether OnLateFrame() calls Apply()
    bool ApplyWorldToLocalMatrix = true;  // whether the vertices are in local space instead of world space
    MeshMerge::RendererSettings RendererSettings;
    std::vector<MaterialRendererSettings> CustomSettings;

protected:
    void OnLateFrame() override;

private:
    MaterialMeshGroup* FindGroup(Engine::Ref<Engine::Material> material) const;
    MaterialMeshGroup& FindOrAddGroup(Engine::Ref<Engine::Material> material, bool initializeFirstContainer = false);
    const MeshMerge::RendererSettings& SettingsFor(Engine::Ref<Engine::Material> material) const;

    bool _dirtyFlag = false;
    std::vector<std::unique_ptr<MaterialMeshGroup>> _materialGroups;
};

// Returns whether the object has a renderer and a mesh that was not created at run time.
bool IsMergeable(Engine::Ref<Engine::MeshHolder> meshFilter);

// Creates a child object with a renderer and an empty mesh. The mesh has the name of the parent object.
Engine::MeshHolder& MakeMeshContainer(Engine::Transform& parentTransform, Engine::Ref<Engine::Material> material);

}  // namespace Orvik::Render::MeshMerge
