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

static Detail DetailOf(const Mesh& mesh, MergedMeshID id, const Modification& modification) {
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
      SubMesh(DetailOf(*mesh, id, meshModification)),
      MeshModification(std::move(meshModification)) {}

// ---- SubMeshContainerUpdater

SubMeshContainerUpdater::SubMeshContainerUpdater(SubMeshContainer& targetContainer) : _targetContainer(&targetContainer) {
    for (const Detail& detail : targetContainer.SubMeshInfos) {
        const bool leaves = detail->IsMarkedForDeletion;
        (leaves ? _removingVertexCount : _currentVertexCount) += detail->VertexCount;
        (leaves ? _removingIndexCount : _currentIndexCount) += detail->IndexCount;
        _hasMeshesToRemove |= leaves;
    }
    _needsUpdate = _hasMeshesToRemove;
}

bool SubMeshContainerUpdater::TryToAddNewMesh(const EnqueuedMesh& newMesh) {
    if (!_targetContainer->MeshFilter || _currentVertexCount + newMesh.SubMesh->VertexCount > MeshArrays::MostVertices) return false;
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
    meshArrays.GiveTo(*_targetContainer->MeshFilter->Mesh());
    _targetContainer->VertexCount = static_cast<int>(meshArrays.Vertices.size());
    _targetContainer->IndexCount = static_cast<int>(meshArrays.Triangles.size());
    _targetContainer->MeshCount = meshArrays.MeshOffset;
    _needsUpdate = false;
}

void SubMeshContainerUpdater::CopyExistingMeshes(MeshArrays& meshArrays) {
    std::vector<Detail>& infos = _targetContainer->SubMeshInfos;
    if (infos.empty()) return;
    meshArrays.TakeFrom(*_targetContainer->MeshFilter->Mesh());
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
    const Mat4& place = addition.LocalToWorldMatrix;
    if (!addition.MeshModification)
        meshArrays.Append(*addition.Mesh, *addition.SubMesh, containerWorldToLocal ? *containerWorldToLocal * place : place);
    else if (containerWorldToLocal)
        addition.MeshModification->Apply(*addition.Mesh, *addition.SubMesh, meshArrays, place, *containerWorldToLocal);
    else
        addition.MeshModification->Apply(*addition.Mesh, *addition.SubMesh, meshArrays, place);
    _targetContainer->SubMeshInfos.push_back(addition.SubMesh);
    addition.SubMesh->IsMerged = true;
}

// ---- MaterialMeshGroup

namespace {

using GroupNumbers = std::bitset<65536>;
GroupNumbers& UsedNumbers() {
    static GroupNumbers used(1);  // 0 stands for "none"
    return used;
}
std::uint16_t TakeNumber() {
    static std::uint16_t last = 0;
    if (UsedNumbers().all()) throw InvalidOperationError("There are too many groups of merged meshes.");
    while (UsedNumbers()[++last]) {}
    UsedNumbers().set(last);
    return last;
}

}  // namespace

MaterialMeshGroup::MaterialMeshGroup(Ref<Engine::Material> material, Transform& parentTransform, MeshContainerFactory factoryMethod,
                                     bool initializeFirstContainer)
    : ID(TakeNumber()), Material(material), _parentTransform(&parentTransform), _containerFactory(std::move(factoryMethod)) {
    if (initializeFirstContainer) GetNewMaterialGroupContainer();
}
MaterialMeshGroup::~MaterialMeshGroup() { UsedNumbers().reset(ID); }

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
    const auto known = _subMeshInfos.find(mergedMeshID.ID());
    if (known == _subMeshInfos.end()) return false;
    known->second->IsMarkedForDeletion = true;
    _subMeshInfos.erase(known);
    _dirtyFlag = true;
    return true;
}

SubMeshContainer& MaterialMeshGroup::GetNewMaterialGroupContainer() {
    _containers.push_back(std::make_unique<SubMeshContainer>());
    _containers.back()->MeshFilter = _containerFactory(*_parentTransform, Material);
    return *_containers.back();
}

void MaterialMeshGroup::Place(const EnqueuedMesh& addition, std::vector<SubMeshContainerUpdater>& updaters) {
    for (SubMeshContainerUpdater& updater : updaters)
        if (updater.TryToAddNewMesh(addition)) return;
    updaters.emplace_back(GetNewMaterialGroupContainer()).TryToAddNewMesh(addition);
}

void MaterialMeshGroup::Apply(const std::optional<Mat4>& containerWorldToLocal, OnMergeAction onMergeAction) {
    std::vector<SubMeshContainerUpdater> updaters;
    for (const auto& container : _containers) updaters.emplace_back(*container);
    for (const EnqueuedMesh& addition : _subMeshAdditions) {
        Place(addition, updaters);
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
