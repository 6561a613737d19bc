#pragma once
#include "engine/scene/Component.h"
#include "visuals/render/MaterialMeshGroup.h"

namespace Orvik::Render {

class MaterialMergedGroup;

// Merges meshes once, by material, without a way to take one out again; merging once more adds to the same merged meshes. Each source
// hangs on a bone of its own, numbered in the order of merging. All parts of a source become one. Otherwise see MeshMerger.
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

    MergedMesh& EnqueueFilter(Engine::Ref<Engine::SceneObject> parent);  // every active one there and below
    MergedMesh& EnqueueFilter(Filter meshFilter);
    void MergeEnqueued(OnMergeAction onMergeAction);
    void Clear();  // the merged meshes go
    Engine::Transform& GetTargetTransform() const;

    std::vector<Filter> Filters;
    bool SpecifyTargetTransform = false;
    Engine::Ref<Engine::Transform> TargetTransform;

private:
    void MergeChildren(OnMergeAction onMergeAction);
    void Enqueue(Filter meshFilter, Engine::Transform& parent);

    std::vector<std::unique_ptr<MaterialMergedGroup>> _materialGroups;
};

}  // namespace Orvik::Render
