#include "visuals/render/MergedMesh.h"

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "visuals/render/MeshMerger.h"

using namespace Engine;

namespace Orvik::Render {

// The merged meshes of one material, each with the source meshes that wait to be added.
class MaterialMergedGroup {
public:
    MaterialMergedGroup(Ref<Engine::Material> material, Transform& parentTransform)
        : Material(material), _parentTransform(&parentTransform) {}

    void EnqueueMesh(Ref<MeshHolder> meshFilter) {
        const int vertexCount = meshFilter->Mesh()->VertexCount();
        if (vertexCount > MaxVertices) throw Error("Model is too large (>65,535)");
        Container& container = FindOrMakeContainer(vertexCount);
        container.QueuedSources.push_back(meshFilter);
        container.VertCount += vertexCount;
    }
    void AddMeshes(OnMergeAction onMergeAction) {
        for (Container& container : _containers) AddMeshesTo(container, onMergeAction);
    }
    void Clear() {
        for (const Container& container : _containers)
            if (container.MeshFilter) Destroy(&container.MeshFilter->GetSceneObject());
    }

    const Ref<Engine::Material> Material;

private:
    static constexpr int MaxVertices = 65535;
    struct Container {
        Ref<MeshHolder> MeshFilter;
        int VertCount = 0;  // including QueuedSources
        int MeshCount = 0;  // without QueuedSources
        std::vector<Ref<MeshHolder>> QueuedSources;
    };

    Container& FindOrMakeContainer(int vertexCount) {
        for (Container& container : _containers)
            if (container.MeshFilter && container.VertCount + vertexCount <= MaxVertices) return container;
        return _containers.emplace_back(Container{&MeshMerge::MakeMeshContainer(*_parentTransform, Material)});
    }

    void AddMeshesTo(Container& container, OnMergeAction onMergeAction) {
        const std::vector<Ref<MeshHolder>> sources = std::move(container.QueuedSources);
        container.QueuedSources.clear();
        if (sources.empty() || !container.MeshFilter) return;

        Mesh& merged = *container.MeshFilter->Mesh();
        MeshMerge::MeshArrays arrays(container.VertCount, 0);
        arrays.CopyFrom(merged);
        arrays.VertexOffset = merged.VertexCount();
        arrays.TriangleOffset = static_cast<int>(arrays.Triangles.size());
        std::vector<int> boneIndices = merged.BoneIndices();

        const Mat4 worldToParent = _parentTransform->WorldToLocal();
        for (const Ref<MeshHolder>& source : sources) {
            const bool wasDestroyed = !source || !source->Mesh();
            if (wasDestroyed) continue;
            const Mat4 sourceToParent = worldToParent * source->GetTransform().LocalToWorld();
            MeshMerge::SubMeshDetail detail;
            arrays.Append(*source->Mesh(), detail, sourceToParent, {}, MeshMerge::Parts::All);
            const int boneIndex = container.MeshCount;
            boneIndices.resize(arrays.Vertices.size(), boneIndex);
            ++container.MeshCount;
            ApplyMergeAction(onMergeAction, *source);
        }

        arrays.CopyTo(merged);
        merged.SetBoneIndices(std::move(boneIndices));
        const Mat4 identity(1);
        merged.SetBindPoses(std::vector<Mat4>(static_cast<std::size_t>(container.MeshCount), identity));
        container.VertCount = merged.VertexCount();
    }

    Ref<Transform> _parentTransform;
    std::vector<Container> _containers;
};

void MergedMesh::Describe(TypeBuilder<MergedMesh>& type) {
    type.Base<Component>()
        .Field<&MergedMesh::Filters>("Filters")
        .Field<&MergedMesh::SpecifyTargetTransform>("SpecifyTargetTransform")
        .Field<&MergedMesh::TargetTransform>("TargetTransform");
}
MergedMesh::MergedMesh() = default;
MergedMesh::~MergedMesh() = default;

void MergedMesh::MergeCustomOldschool(const std::vector<Filter>& meshFilters, OnMergeAction onMergeAction) {
    for (const Filter& meshFilter : meshFilters) Enqueue(meshFilter, GetTransform());
    MergeEnqueued(onMergeAction);
}
void MergedMesh::MergeChildren(OnMergeAction onMergeAction) {
    std::vector<MeshHolder*> meshFilters;
    GetSceneObject().GetAllInTree(meshFilters);
    MergeCustomOldschool({meshFilters.begin(), meshFilters.end()}, onMergeAction);
}

MergedMesh& MergedMesh::EnqueueFilter(Ref<SceneObject> parent) {
    std::vector<MeshHolder*> meshFilters;
    if (parent) parent->GetAllInTree(meshFilters);
    for (MeshHolder* meshFilter : meshFilters) EnqueueFilter(Filter(meshFilter));
    return *this;
}
MergedMesh& MergedMesh::EnqueueFilter(Filter meshFilter) {
    Enqueue(meshFilter, GetTargetTransform());
    return *this;
}
void MergedMesh::Enqueue(Filter meshFilter, Transform& parent) {
    if (!MeshMerge::IsMergeable(meshFilter)) return;
    const Ref<Material> material = meshFilter->Get<Renderer>()->Material();
    FindOrAddGroup(material, parent).EnqueueMesh(meshFilter);
}
MaterialMergedGroup& MergedMesh::FindOrAddGroup(Ref<Material> material, Transform& parent) {
    for (const auto& group : _materialGroups)
        if (group->Material == material) return *group;
    _materialGroups.push_back(std::make_unique<MaterialMergedGroup>(material, parent));
    return *_materialGroups.back();
}
void MergedMesh::MergeEnqueued(OnMergeAction onMergeAction) {
    for (const auto& group : _materialGroups) group->AddMeshes(onMergeAction);
}

void MergedMesh::Clear() {
    for (const auto& group : _materialGroups) group->Clear();
    _materialGroups.clear();
    Filters.clear();
}
Transform& MergedMesh::GetTargetTransform() const { return SpecifyTargetTransform && TargetTransform ? *TargetTransform : GetTransform(); }

}  // namespace Orvik::Render
