#include "visuals/render/MaterialMeshGroup.h"

#include <algorithm>
#include <bitset>

#include "engine/core/Error.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "visuals/render/MeshModifications.h"

using namespace Engine;

namespace Orvik::Render {

void Perform(OnMergeAction onMergeAction, MeshHolder& meshFilter) {
    switch (onMergeAction) {
        case OnMergeAction::None:
            return;
        case OnMergeAction::DisableRenderer:
            if (auto* renderer = meshFilter.Get<MeshRenderer>()) renderer->SetEnabled(false);
            return;
        case OnMergeAction::DeactivateParentObject:
            meshFilter.GetSceneObject().SetActive(false);
            return;
        case OnMergeAction::DestroyParentObject:
            Destroy(&meshFilter);
            return;
    }
    throw ArgumentRangeError("onMergeAction", static_cast<int>(onMergeAction));
}

}  // namespace Orvik::Render

namespace Orvik::Render::MeshMerge {

// ---- EnqueuedMesh

static Detail MakeDetail(const Mesh& mesh, MergedMeshID id, const Modification& modification) {
    auto detail = std::make_shared<SubMeshDetail>();
    detail->MergedMeshId = id;
    detail->VertexCount = modification ? modification->GetFinalVertexCount(mesh) : mesh.VertexCount();
    detail->IndexCount = modification ? modification->GetFinalIndexCount(mesh) : static_cast<int>(mesh.Triangles(0).size());
    return detail;
}

EnqueuedMesh::EnqueuedMesh(Ref<MeshHolder> filter, MergedMeshID id, Modification meshModification)
    : EnqueuedMesh(filter->Mesh(), filter->GetTransform().LocalToWorld(), id, std::move(meshModification)) {
    Filter = filter;
}
EnqueuedMesh::EnqueuedMesh(Ref<Engine::Mesh> mesh, const Mat4& localToWorld, MergedMeshID id, Modification meshModification)
    : Mesh(mesh),
      LocalToWorldMatrix(localToWorld),
      SubMesh(MakeDetail(*mesh, id, meshModification)),
      MeshModification(std::move(meshModification)) {}

// ---- SubMeshContainerUpdater

SubMeshContainerUpdater::SubMeshContainerUpdater(SubMeshContainer& targetContainer) : _targetContainer(&targetContainer) {
    for (const Detail& detail : targetContainer.SubMeshInfos) {
        if (detail->IsMarkedForDeletion) {
            _removingVertexCount += detail->VertexCount;
            _removingIndexCount += detail->IndexCount;
            _hasMeshesToRemove = true;
        } else {
            _currentVertexCount += detail->VertexCount;
            _currentIndexCount += detail->IndexCount;
        }
    }
    _needsUpdate = _hasMeshesToRemove;
}

bool SubMeshContainerUpdater::TryToAddNewMesh(const EnqueuedMesh& newMesh) {
    if (!_targetContainer->MeshFilter || _currentVertexCount + newMesh.SubMesh->VertexCount > MeshArrays::MaxVertices) return false;
    _additions.push_back(&newMesh);
    _currentVertexCount += newMesh.SubMesh->VertexCount;
    _currentIndexCount += newMesh.SubMesh->IndexCount;
    _needsUpdate = true;
    return true;
}

void SubMeshContainerUpdater::ApplyUpdate(const std::optional<Mat4>& worldToLocalMatrix, MeshArrays& meshArrays) {
    if (!_needsUpdate || !_targetContainer->MeshFilter) return;
    CopyExistingMeshes(meshArrays);
    for (const EnqueuedMesh* addition : _additions) AddMeshToContainer(*addition, meshArrays, worldToLocalMatrix);
    meshArrays.CopyTo(*_targetContainer->MeshFilter->Mesh());
    _targetContainer->VertexCount = static_cast<int>(meshArrays.Vertices.size());
    _targetContainer->IndexCount = static_cast<int>(meshArrays.Triangles.size());
    _targetContainer->MeshCount = meshArrays.MeshOffset;
    _needsUpdate = false;
}

void SubMeshContainerUpdater::CopyExistingMeshes(MeshArrays& meshArrays) {
    std::vector<Detail>& infos = _targetContainer->SubMeshInfos;
    if (infos.empty()) return;
    meshArrays.CopyFrom(*_targetContainer->MeshFilter->Mesh());
    for (const Detail& detail : infos) {
        if (detail->IsMarkedForDeletion)
            detail->IsReleased = true;
        else
            meshArrays.CopyMeshToCurrentOffset(*detail);
    }
    if (!_hasMeshesToRemove) return;
    std::erase_if(infos, [](const Detail& detail) { return detail->IsMarkedForDeletion; });
    meshArrays.CutOffUnusedListRange();
}

void SubMeshContainerUpdater::AddMeshToContainer(const EnqueuedMesh& addition, MeshArrays& meshArrays,
                                                 const std::optional<Mat4>& containerWorldToLocal) {
    const Mat4& localToWorld = addition.LocalToWorldMatrix;
    if (!addition.MeshModification)
        meshArrays.Append(*addition.Mesh, *addition.SubMesh, containerWorldToLocal ? *containerWorldToLocal * localToWorld : localToWorld);
    else if (containerWorldToLocal)
        addition.MeshModification->Apply(*addition.Mesh, *addition.SubMesh, meshArrays, localToWorld, *containerWorldToLocal);
    else
        addition.MeshModification->Apply(*addition.Mesh, *addition.SubMesh, meshArrays, localToWorld);
    _targetContainer->SubMeshInfos.push_back(addition.SubMesh);
    addition.SubMesh->IsMerged = true;
}

// ---- MaterialMeshGroup

namespace {

using GroupIds = std::bitset<65536>;
GroupIds& UsedGroupIds() {
    static GroupIds used(1);  // sets bit 0, because 0 is the invalid id
    return used;
}
std::uint16_t AllocateGroupId() {
    static std::uint16_t last = 0;
    if (UsedGroupIds().all()) throw InvalidOperationError("There are too many groups of merged meshes.");
    do ++last;  // wraps around to 0, which is always in use
    while (UsedGroupIds()[last]);
    UsedGroupIds().set(last);
    return last;
}

}  // namespace

MaterialMeshGroup::MaterialMeshGroup(Ref<Engine::Material> material, Transform& parentTransform, MeshContainerFactory factoryMethod,
                                     bool initializeFirstContainer)
    : ID(AllocateGroupId()), Material(material), _parentTransform(&parentTransform), _containerFactory(std::move(factoryMethod)) {
    if (initializeFirstContainer) GetNewMaterialGroupContainer();
}
MaterialMeshGroup::~MaterialMeshGroup() { UsedGroupIds().reset(ID); }

MergedMeshID MaterialMeshGroup::EnqueueMesh(Ref<MeshHolder> meshFilter, Modification meshModification) {
    return RegisterEnqueuedMesh({meshFilter, GetNewMeshID(), std::move(meshModification)});
}
MergedMeshID MaterialMeshGroup::EnqueueMesh(Ref<Mesh> mesh, const Mat4& localToWorld, Modification meshModification) {
    return RegisterEnqueuedMesh({mesh, localToWorld, GetNewMeshID(), std::move(meshModification)});
}
MergedMeshID MaterialMeshGroup::RegisterEnqueuedMesh(EnqueuedMesh enqueuedMesh) {
    const MergedMeshID id = enqueuedMesh.SubMesh->MergedMeshId;
    _subMeshInfos[id.ID()] = enqueuedMesh.SubMesh;
    _subMeshAdditions.push_back(std::move(enqueuedMesh));
    _dirtyFlag = true;
    return id;
}
bool MaterialMeshGroup::EnqueueMeshRemoval(MergedMeshID mergedMeshID) {
    const auto existing = _subMeshInfos.find(mergedMeshID.ID());
    if (existing == _subMeshInfos.end()) return false;
    existing->second->IsMarkedForDeletion = true;
    _subMeshInfos.erase(existing);
    _dirtyFlag = true;
    return true;
}

SubMeshContainer& MaterialMeshGroup::GetNewMaterialGroupContainer() {
    _containers.push_back(std::make_unique<SubMeshContainer>());
    _containers.back()->MeshFilter = _containerFactory(*_parentTransform, Material);
    return *_containers.back();
}

void MaterialMeshGroup::AddToContainer(const EnqueuedMesh& addition, std::vector<SubMeshContainerUpdater>& updaters) {
    for (SubMeshContainerUpdater& updater : updaters)
        if (updater.TryToAddNewMesh(addition)) return;
    updaters.emplace_back(GetNewMaterialGroupContainer()).TryToAddNewMesh(addition);
}

void MaterialMeshGroup::Apply(const std::optional<Mat4>& containerWorldToLocal, OnMergeAction onMergeAction) {
    std::vector<SubMeshContainerUpdater> updaters;
    for (const auto& container : _containers) updaters.emplace_back(*container);
    for (const EnqueuedMesh& addition : _subMeshAdditions) {
        AddToContainer(addition, updaters);
        if (addition.Filter) Perform(onMergeAction, *addition.Filter);
    }

    int vertexCount = 0, indexCount = 0;
    for (const SubMeshContainerUpdater& updater : updaters) {
        if (!updater.NeedsUpdate()) continue;
        vertexCount = std::max(vertexCount, updater.VertexCount() + updater.RemovingVertexCount());
        indexCount = std::max(indexCount, updater.IndexCount() + updater.RemovingIndexCount());
    }
    MeshArrays meshArrays(vertexCount, indexCount);
    for (SubMeshContainerUpdater& updater : updaters) {
        updater.ApplyUpdate(containerWorldToLocal, meshArrays);
        meshArrays.Reset();
    }
    _subMeshAdditions.clear();
    _dirtyFlag = false;
}

}  // namespace Orvik::Render::MeshMerge
