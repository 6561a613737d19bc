#pragma once
#include "engine/scene/Component.h"
#include "visuals/render/MaterialMeshGroup.h"

namespace Orvik::Render {

class MaterialMergedGroup;

// Merges meshes that have the same material. All parts of a source mesh are merged, and the source mesh gets its own bone in the merged
// mesh. Use a MeshMerger if source meshes have to be removed later.
class MergedMesh : public Engine::Component {
public:
    using Filter = Engine::Ref<Engine::MeshHolder>;
    static void Describe(Engine::TypeBuilder<MergedMesh>& type);
    MergedMesh();
    ~MergedMesh() override;

    void MergeMeshFilters() { MergeCustomOldschool(Filters, OnMergeAction::None); }
    void MergeChildren() { MergeChildren(OnMergeAction::None); }
    void MergeChildrenAndDisableRenderer() { MergeChildren(OnMergeAction::DisableRenderer); }
    void MergeChildrenAndDeactivate() { MergeChildren(OnMergeAction::DeactivateParentObject); }
    void MergeChildrenAndDestroy() { MergeChildren(OnMergeAction::DestroyParentObject); }
    void MergeCustomOldschool(const std::vector<Filter>& meshFilters, OnMergeAction onMergeAction);

    MergedMesh& EnqueueFilter(Engine::Ref<Engine::SceneObject> parent);  // queues the active meshes on the object and its descendants
    MergedMesh& EnqueueFilter(Filter meshFilter);
    void MergeEnqueued(OnMergeAction onMergeAction);
    void Clear();  // destroys the merged meshes and empties Filters
    Engine::Transform& GetTargetTransform() const;

    std::vector<Filter> Filters;
    bool SpecifyTargetTransform = false;
    Engine::Ref<Engine::Transform> TargetTransform;

private:
    void MergeChildren(OnMergeAction onMergeAction);
    void Enqueue(Filter meshFilter, Engine::Transform& parent);
    MaterialMergedGroup& FindOrAddGroup(Engine::Ref<Engine::Material> material, Engine::Transform& parent);

    std::vector<std::unique_ptr<MaterialMergedGroup>> _materialGroups;
};

}  // namespace Orvik::Render
