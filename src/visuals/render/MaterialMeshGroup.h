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

// What happens to the object of a source mesh when the mesh is merged. DestroyParentObject destroys the MeshHolder and keeps the object.
enum class OnMergeAction { None, DisableRenderer, DeactivateParentObject, DestroyParentObject };
inline std::array<Engine::EnumName, 4> EnumNames(OnMergeAction) {
    return {{{"None", 0}, {"DisableRenderer", 1}, {"DeactivateParentObject", 2}, {"DestroyParentObject", 3}}};
}
void ApplyMergeAction(OnMergeAction onMergeAction, Engine::MeshHolder& meshHolder);

using MeshContainerFactory = std::function<Engine::Ref<Engine::MeshHolder>(Engine::Transform& parent, Engine::Ref<Engine::Material>)>;

}  // namespace Orvik::Render

namespace Orvik::Render::MeshModification {
class IMeshModification;
}

// The implementation of MeshMerger.
namespace Orvik::Render::MeshMerge {

using Modification = std::shared_ptr<const MeshModification::IMeshModification>;
using SubMeshDetailPtr = std::shared_ptr<SubMeshDetail>;

struct EnqueuedMesh {
    EnqueuedMesh(Engine::Ref<Engine::MeshHolder> filter, MergedMeshID id, Modification meshModification);
    EnqueuedMesh(Engine::Ref<Engine::Mesh> mesh, const Engine::Mat4& localToWorld, MergedMeshID id, Modification meshModification);

    Engine::Ref<Engine::MeshHolder> Filter;
    Engine::StrongRef<Engine::Mesh> Mesh;
    Engine::Mat4 LocalToWorldMatrix;
    SubMeshDetailPtr SubMesh;
    Modification MeshModification;
};

// A merged mesh. SubMeshInfos lists the source meshes in the order of their data.
struct SubMeshContainer {
    Engine::Ref<Engine::MeshHolder> MeshFilter;
    std::vector<SubMeshDetailPtr> SubMeshInfos;
    int VertexCount = 0, IndexCount = 0, MeshCount = 0;  // as of the last rebuild
};

// Adds source meshes to a merged mesh, removes others, and rebuilds the merged mesh if necessary.
class SubMeshContainerUpdater {
public:
    explicit SubMeshContainerUpdater(SubMeshContainer& targetContainer);
    bool TryToAddNewMesh(const EnqueuedMesh& newMesh);  // returns false if the merged mesh is full or destroyed
    void ApplyUpdate(const std::optional<Engine::Mat4>& worldToLocalMatrix, MeshArrays& meshArrays);

    // The size of the merged mesh after the update, and the size of the source meshes that the update removes.
    int VertexCount() const { return _currentVertexCount; }
    int IndexCount() const { return _currentIndexCount; }
    int RemovingVertexCount() const { return _removingVertexCount; }
    int RemovingIndexCount() const { return _removingIndexCount; }
    bool NeedsUpdate() const { return _needsUpdate; }

private:
    void CopyExistingMeshes(MeshArrays& meshArrays);
    void AddMeshToContainer(const EnqueuedMesh& queuedMesh, MeshArrays& meshArrays,
                            const std::optional<Engine::Mat4>& containerWorldToLocal);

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
    bool EnqueueMeshRemoval(MergedMeshID mergedMeshID);  // returns false if the ID is unknown
    void Apply(const std::optional<Engine::Mat4>& containerWorldToLocal, OnMergeAction onMergeAction);

    const std::uint16_t ID;  // above 0, unique among all existing groups
    const Engine::Ref<Engine::Material> Material;
    const std::vector<std::unique_ptr<SubMeshContainer>>& SubMeshContainers() const { return _containers; }
    bool DirtyFlag() const { return _dirtyFlag; }

private:
    MergedMeshID GetNewMeshID() { return {ID, ++_currentSubMeshID}; }
    MergedMeshID RegisterEnqueuedMesh(EnqueuedMesh enqueuedMesh);
    SubMeshContainer& GetNewMaterialGroupContainer();
    void AddQueuedMeshes(std::vector<SubMeshContainerUpdater>& updaters, OnMergeAction onMergeAction);
    void AddToContainer(const EnqueuedMesh& queuedMesh, std::vector<SubMeshContainerUpdater>& updaters);

    Engine::Ref<Engine::Transform> _parentTransform;
    MeshContainerFactory _containerFactory;
    // All queued and merged meshes by their ID, except those marked for deletion.
    std::unordered_map<std::uint32_t, SubMeshDetailPtr> _subMeshInfos;
    std::vector<std::unique_ptr<SubMeshContainer>> _containers;
    std::vector<EnqueuedMesh> _queuedMeshes;
    std::uint32_t _currentSubMeshID = 0;
    bool _dirtyFlag = false;
};

}  // namespace Orvik::Render::MeshMerge
