#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/EnumName.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "visuals/render/MeshArrays.h"

namespace Engine {
class Material;
class MeshHolder;
class Transform;
}  // namespace Engine

namespace Orvik::Render {

// What happens to a source after merging. DestroyParentObject destroys only its MeshHolder.
enum class OnMergeAction { None, DisableRenderer, DeactivateParentObject, DestroyParentObject };
inline std::array<Engine::EnumName, 4> EnumNames(OnMergeAction) {
    return {{{"None", 0}, {"DisableRenderer", 1}, {"DeactivateParentObject", 2}, {"DestroyParentObject", 3}}};
}
void Perform(OnMergeAction onMergeAction, Engine::MeshHolder& meshFilter);  // throws an ArgumentRangeError for unknown values

using MeshContainerFactory = std::function<Engine::Ref<Engine::MeshHolder>(Engine::Transform& parent, Engine::Ref<Engine::Material>)>;

}  // namespace Orvik::Render

namespace Orvik::Render::MeshModification {
class IMeshModification;
}

// The implementation of MeshMerger.
namespace Orvik::Render::MeshMerge {

using Modification = std::shared_ptr<const MeshModification::IMeshModification>;
using Detail = std::shared_ptr<SubMeshDetail>;

// A mesh that waits to be merged.
struct EnqueuedMesh {
    EnqueuedMesh(Engine::Ref<Engine::MeshHolder> filter, MergedMeshID id, Modification meshModification);  // with its current transform
    EnqueuedMesh(Engine::Ref<Engine::Mesh> mesh, const Engine::Mat4& localToWorld, MergedMeshID id, Modification meshModification);

    Engine::Ref<Engine::MeshHolder> Filter;
    Engine::Held<Engine::Mesh> Mesh;
    Engine::Mat4 LocalToWorldMatrix;
    Detail SubMesh;
    Modification MeshModification;
};

// One merged mesh. It stores its sources back to back, in the order of SubMeshInfos.
struct SubMeshContainer {
    Engine::Ref<Engine::MeshHolder> MeshFilter;
    std::vector<Detail> SubMeshInfos;
    int VertexCount = 0, IndexCount = 0, MeshCount = 0;  // after the last rebuild
};

// Collects the additions to and removals from one merged mesh, and rebuilds the mesh if there are any.
class SubMeshContainerUpdater {
public:
    explicit SubMeshContainerUpdater(SubMeshContainer& targetContainer);
    bool TryToAddNewMesh(const EnqueuedMesh& newMesh);  // returns false if the merged mesh is full or was destroyed
    void ApplyUpdate(const std::optional<Engine::Mat4>& worldToLocalMatrix, MeshArrays& meshArrays);

    int VertexCount() const { return _currentVertexCount; }  // after the update
    int IndexCount() const { return _currentIndexCount; }
    int RemovingVertexCount() const { return _removingVertexCount; }
    int RemovingIndexCount() const { return _removingIndexCount; }
    bool NeedsUpdate() const { return _needsUpdate; }

private:
    void CopyExistingMeshes(MeshArrays& meshArrays);
    void AddMeshToContainer(const EnqueuedMesh& addition, MeshArrays& meshArrays, const std::optional<Engine::Mat4>& containerWorldToLocal);

    SubMeshContainer* _targetContainer;
    std::vector<const EnqueuedMesh*> _additions;
    int _currentVertexCount = 0, _currentIndexCount = 0, _removingVertexCount = 0, _removingIndexCount = 0;
    bool _hasMeshesToRemove = false, _needsUpdate = false;
};

// The merged meshes of one material.
class MaterialMeshGroup {
public:
    MaterialMeshGroup(Engine::Ref<Engine::Material> material, Engine::Transform& parentTransform, MeshContainerFactory factoryMethod,
                      bool initializeFirstContainer);
    MaterialMeshGroup(const MaterialMeshGroup&) = delete;
    MaterialMeshGroup& operator=(const MaterialMeshGroup&) = delete;
    ~MaterialMeshGroup();

    MergedMeshID EnqueueMesh(Engine::Ref<Engine::MeshHolder> meshFilter, Modification meshModification);
    MergedMeshID EnqueueMesh(Engine::Ref<Engine::Mesh> mesh, const Engine::Mat4& localToWorld, Modification meshModification);
    bool EnqueueMeshRemoval(MergedMeshID mergedMeshID);  // ignores the GroupID; returns false if the ID is unknown
    void Apply(const std::optional<Engine::Mat4>& containerWorldToLocal, OnMergeAction onMergeAction);

    const std::uint16_t ID;  // above 0, unique among all existing groups
    const Engine::Ref<Engine::Material> Material;
    const std::vector<std::unique_ptr<SubMeshContainer>>& SubMeshContainers() const { return _containers; }
    bool DirtyFlag() const { return _dirtyFlag; }

private:
    MergedMeshID GetNewMeshID() { return {ID, ++_currentSubMeshID}; }
    MergedMeshID RegisterEnqueuedMesh(EnqueuedMesh enqueuedMesh);
    SubMeshContainer& GetNewMaterialGroupContainer();
    void AddToContainer(const EnqueuedMesh& addition, std::vector<SubMeshContainerUpdater>& updaters);

    Engine::Ref<Engine::Transform> _parentTransform;
    MeshContainerFactory _containerFactory;
    std::unordered_map<std::uint32_t, Detail> _subMeshInfos;  // by ID: the meshes that are queued or merged, without removed ones
    std::vector<std::unique_ptr<SubMeshContainer>> _containers;
    std::vector<EnqueuedMesh> _subMeshAdditions;
    std::uint32_t _currentSubMeshID = 0;
    bool _dirtyFlag = false;
};

}  // namespace Orvik::Render::MeshMerge
