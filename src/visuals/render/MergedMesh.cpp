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

// The merged meshes of one material, each with the sources that are queued for it.
class MaterialMergedGroup {
public:
    MaterialMergedGroup(Ref<Engine::Material> material, Transform& parentTransform)
        : Material(material), _parentTransform(&parentTransform) {}

    void EnqueueMesh(Ref<MeshHolder> meshFilter) {
        const int count = meshFilter->Mesh()->VertexCount();
        if (count > MaxVertices) throw Error("Model is too large (>65,535)");
        Container& container = FindOrMakeContainer(count);
        container.Waiting.push_back(meshFilter);
        container.VertCount += count;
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
        int VertCount = 0;  // including the sources in Waiting
        int MeshCount = 0;
        std::vector<Ref<MeshHolder>> Waiting;
    };

    Container& FindOrMakeContainer(int vertexCount) {
        for (Container& container : _containers)
            if (container.MeshFilter && container.VertCount + vertexCount <= MaxVertices) return container;
        return _containers.emplace_back(Container{&MeshMerge::MakeMeshContainer(*_parentTransform, Material)});
    }

    void AddMeshesTo(Container& container, OnMergeAction onMergeAction) {
        const std::vector<Ref<MeshHolder>> sources = std::exchange(container.Waiting, {});
        if (sources.empty() || !container.MeshFilter) return;

        Mesh& merged = *container.MeshFilter->Mesh();
        MeshMerge::MeshArrays arrays(container.VertCount, 0);
        arrays.CopyFrom(merged);
        arrays.VertexOffset = merged.VertexCount();
        arrays.TriangleOffset = static_cast<int>(arrays.Triangles.size());
        std::vector<int> bones = merged.BoneIndices();

        const Mat4 worldToLocal = _parentTransform->WorldToLocal();
        for (const Ref<MeshHolder>& source : sources) {
            if (!source || !source->Mesh()) continue;  // destroyed since it was queued
            MeshMerge::SubMeshDetail detail;
            arrays.Append(*source->Mesh(), detail, worldToLocal * source->GetTransform().LocalToWorld(), {}, MeshMerge::Parts::All);
            bones.resize(arrays.Vertices.size(), container.MeshCount++);
            Perform(onMergeAction, *source);
        }

        arrays.CopyTo(merged);
        merged.SetBoneIndices(std::move(bones));
        merged.SetBindPoses(std::vector<Mat4>(static_cast<std::size_t>(container.MeshCount), Mat4(1)));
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
    std::vector<MeshHolder*> found;
    GetSceneObject().GetAllInTree(found);
    MergeCustomOldschool({found.begin(), found.end()}, onMergeAction);
}

MergedMesh& MergedMesh::EnqueueFilter(Ref<SceneObject> parent) {
    std::vector<MeshHolder*> found;
    if (parent) parent->GetAllInTree(found);
    for (MeshHolder* meshFilter : found) EnqueueFilter(Filter(meshFilter));
    return *this;
}
MergedMesh& MergedMesh::EnqueueFilter(Filter meshFilter) {
    Enqueue(meshFilter, GetTargetTransform());
    return *this;
}
void MergedMesh::Enqueue(Filter meshFilter, Transform& parent) {
    const Ref<Mesh> mesh = meshFilter ? meshFilter->Mesh() : Ref<Mesh>();
    const auto* renderer = meshFilter ? meshFilter->Get<Renderer>() : nullptr;
    if (!mesh || mesh->InstanceId() < 0 || !renderer) return;
    const Ref<Material> material = renderer->Material();
    for (const auto& group : _materialGroups)
        if (group->Material == material) return group->EnqueueMesh(meshFilter);
    _materialGroups.push_back(std::make_unique<MaterialMergedGroup>(material, parent));
    _materialGroups.back()->EnqueueMesh(meshFilter);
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
