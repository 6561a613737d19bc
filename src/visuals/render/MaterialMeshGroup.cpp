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

void ApplyMergeAction(OnMergeAction onMergeAction, MeshHolder& meshHolder) {
    switch (onMergeAction) {
        case OnMergeAction::None:
            return;
        case OnMergeAction::DisableRenderer: {
            auto* renderer = meshHolder.Get<MeshRenderer>();
            if (renderer) renderer->SetEnabled(false);
            return;
        }
        case OnMergeAction::DeactivateParentObject:
            meshHolder.GetSceneObject().SetActive(false);
            return;
        case OnMergeAction::DestroyParentObject:
            Destroy(&meshHolder);  // destroys the MeshHolder and keeps its object
            return;
    }
    throw ArgumentRangeError("onMergeAction", static_cast<int>(onMergeAction));
}

}  // namespace Orvik::Render

namespace Orvik::Render::MeshMerge {

// ---- EnqueuedMesh

static SubMeshDetailPtr MakeSubMeshDetail(const Mesh& mesh, MergedMeshID id, const Modification& modification) {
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
      SubMesh(MakeSubMeshDetail(*mesh, id, meshModification)),
      MeshModification(std::move(meshModification)) {}

// ---- SubMeshContainerUpdater

SubMeshContainerUpdater::SubMeshContainerUpdater(SubMeshContainer& targetContainer) : _targetContainer(&targetContainer) {
    // Compute the size of the merged mesh without the source meshes that will be removed.
    for (const SubMeshDetailPtr& sourceMesh : targetContainer.SubMeshInfos) {
        if (sourceMesh->IsMarkedForDeletion) {
            _removingVertexCount += sourceMesh->VertexCount;
            _removingIndexCount += sourceMesh->IndexCount;
            _hasMeshesToRemove = true;
        } else {
            _currentVertexCount += sourceMesh->VertexCount;
            _currentIndexCount += sourceMesh->IndexCount;
        }
    }
    _needsUpdate = _hasMeshesToRemove;
}

bool SubMeshContainerUpdater::TryToAddNewMesh(const EnqueuedMesh& newMesh) {
    const bool isFull = _currentVertexCount + newMesh.SubMesh->VertexCount > MeshArrays::MaxVertices;
    if (!_targetContainer->MeshFilter || isFull) return false;
    _additions.push_back(&newMesh);
    _currentVertexCount += newMesh.SubMesh->VertexCount;
    _currentIndexCount += newMesh.SubMesh->IndexCount;
    _needsUpdate = true;
    return true;
}

void SubMeshContainerUpdater::ApplyUpdate(const std::optional<Mat4>& worldToLocalMatrix, MeshArrays& meshArrays) {
    if (!_needsUpdate || !_targetContainer->MeshFilter) return;

    // Load the merged mesh into the arrays, change the arrays, and store them in the merged mesh again.
    CopyExistingMeshes(meshArrays);
    for (const EnqueuedMesh* queuedMesh : _additions) AddMeshToContainer(*queuedMesh, meshArrays, worldToLocalMatrix);
    meshArrays.CopyTo(*_targetContainer->MeshFilter->Mesh());

    _targetContainer->VertexCount = static_cast<int>(meshArrays.Vertices.size());
    _targetContainer->IndexCount = static_cast<int>(meshArrays.Triangles.size());
    _targetContainer->MeshCount = meshArrays.MeshOffset;
    _needsUpdate = false;
}

// Releases the source meshes that are marked for deletion, and moves the data of the others together, over the released data. Afterwards,
// the offsets of `meshArrays` are at the end of this data, where new source meshes are appended.
static void CompactRemainingMeshes(const std::vector<SubMeshDetailPtr>& sourceMeshes, MeshArrays& meshArrays) {
    for (const SubMeshDetailPtr& sourceMesh : sourceMeshes) {
        if (sourceMesh->IsMarkedForDeletion)
            sourceMesh->IsReleased = true;
        else
            meshArrays.CopyMeshToCurrentOffset(*sourceMesh);
    }
}
// Copies the merged mesh into the arrays, and removes the source meshes that are marked for deletion.
void SubMeshContainerUpdater::CopyExistingMeshes(MeshArrays& meshArrays) {
    std::vector<SubMeshDetailPtr>& sourceMeshes = _targetContainer->SubMeshInfos;
    if (sourceMeshes.empty()) return;
    meshArrays.CopyFrom(*_targetContainer->MeshFilter->Mesh());
    CompactRemainingMeshes(sourceMeshes, meshArrays);
    if (!_hasMeshesToRemove) return;

    // Remove the marked source meshes from the list, and the unused data from the end of the arrays.
    std::erase_if(sourceMeshes, [](const SubMeshDetailPtr& sourceMesh) { return sourceMesh->IsMarkedForDeletion; });
    meshArrays.CutOffUnusedListRange();
}

void SubMeshContainerUpdater::AddMeshToContainer(const EnqueuedMesh& queuedMesh, MeshArrays& meshArrays,
                                                 const std::optional<Mat4>& containerWorldToLocal) {
    const Engine::Mesh& mesh = *queuedMesh.Mesh;
    SubMeshDetail& detail = *queuedMesh.SubMesh;
    const Mat4& localToWorld = queuedMesh.LocalToWorldMatrix;
    if (!queuedMesh.MeshModification) {
        const Mat4 meshToContainer = containerWorldToLocal ? *containerWorldToLocal * localToWorld : localToWorld;
        meshArrays.Append(mesh, detail, meshToContainer);
    } else if (containerWorldToLocal) {
        queuedMesh.MeshModification->Apply(mesh, detail, meshArrays, localToWorld, *containerWorldToLocal);
    } else {
        queuedMesh.MeshModification->Apply(mesh, detail, meshArrays, localToWorld);
    }
    _targetContainer->SubMeshInfos.push_back(queuedMesh.SubMesh);
    detail.IsMerged = true;
}

// ---- MaterialMeshGroup

namespace {

using GroupIds = std::bitset<65536>;
GroupIds& UsedGroupIds() {
    constexpr unsigned long long invalidIdBit = 1;  // id 0 is invalid, so its bit is always set
    static GroupIds usedIds(invalidIdBit);
    return usedIds;
}
std::uint16_t AllocateGroupId() {
    static std::uint16_t lastId = 0;
    if (UsedGroupIds().all()) throw InvalidOperationError("There are too many groups of merged meshes.");
    do {
        ++lastId;  // wraps around to 0 after the highest id
    } while (UsedGroupIds()[lastId]);
    UsedGroupIds().set(lastId);
    return lastId;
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
    _queuedMeshes.push_back(std::move(enqueuedMesh));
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

void MaterialMeshGroup::AddToContainer(const EnqueuedMesh& queuedMesh, std::vector<SubMeshContainerUpdater>& updaters) {
    for (SubMeshContainerUpdater& updater : updaters)
        if (updater.TryToAddNewMesh(queuedMesh)) return;
    updaters.emplace_back(GetNewMaterialGroupContainer()).TryToAddNewMesh(queuedMesh);
}

// Returns arrays with room for the largest merged mesh that needs an update.
static MeshArrays MakeArraysForLargest(const std::vector<SubMeshContainerUpdater>& updaters) {
    int maxVertexCount = 0, maxIndexCount = 0;
    for (const SubMeshContainerUpdater& updater : updaters) {
        if (!updater.NeedsUpdate()) continue;
        maxVertexCount = std::max(maxVertexCount, updater.VertexCount() + updater.RemovingVertexCount());
        maxIndexCount = std::max(maxIndexCount, updater.IndexCount() + updater.RemovingIndexCount());
    }
    return MeshArrays(maxVertexCount, maxIndexCount);
}

void MaterialMeshGroup::AddQueuedMeshes(std::vector<SubMeshContainerUpdater>& updaters, OnMergeAction onMergeAction) {
    for (const EnqueuedMesh& queuedMesh : _queuedMeshes) {
        AddToContainer(queuedMesh, updaters);
        if (queuedMesh.Filter) ApplyMergeAction(onMergeAction, *queuedMesh.Filter);
    }
}

void MaterialMeshGroup::Apply(const std::optional<Mat4>& containerWorldToLocal, OnMergeAction onMergeAction) {
    std::vector<SubMeshContainerUpdater> updaters;
    for (const auto& container : _containers) updaters.emplace_back(*container);
    AddQueuedMeshes(updaters, onMergeAction);

    // Rebuild the merged meshes that have changed, one after the other in the same arrays.
    MeshArrays meshArrays = MakeArraysForLargest(updaters);
    for (SubMeshContainerUpdater& updater : updaters) {
        updater.ApplyUpdate(containerWorldToLocal, meshArrays);
        meshArrays.Reset();
    }
    _queuedMeshes.clear();
    _dirtyFlag = false;
}

}  // namespace Orvik::Render::MeshMerge
