#pragma once
#include "engine/render/MeshHolder.h"
#include "visuals/render/MeshArrays.h"

namespace Orvik::Render::MeshModification {

// Changes the vertex data of a mesh. Each Apply() function writes the modified data to a different place, for example to another mesh or to
// a merged mesh. Some modifications also store the pivot: the x and z position of the mesh, or (0, 0) without a matrix.
class IMeshModification {
public:
    using Mesh = Engine::Mesh;
    using OptionalMatrix = const Engine::Mat4*;  // null: no matrix
    virtual ~IMeshModification() = default;

    virtual int GetFinalVertexCount(const Mesh& mesh) const = 0;
    virtual int GetFinalIndexCount(const Mesh& mesh) const = 0;
    virtual void Apply(const Mesh& srcMesh, Mesh& destMesh, OptionalMatrix meshLocalToWorld) const = 0;
    virtual void Apply(Mesh& mesh, OptionalMatrix meshLocalToWorld) const = 0;
    virtual void Apply(Engine::MeshHolder& meshFilter) const = 0;
    virtual void Reset(Engine::MeshHolder& meshFilter) const = 0;
    // These two functions append GetFinalVertexCount() vertices and GetFinalIndexCount() indices to a merged mesh.
    virtual void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
                       const Engine::Mat4& meshLocalToWorld, const Engine::Mat4& containerWorldToLocal) const = 0;
    virtual void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
                       const Engine::Mat4& meshTransform) const = 0;
};

// Base class of the modifications that change texture coordinates. Derived classes define the change in MakeUVChanges().
class AMeshUVModification : public IMeshModification {
public:
    int GetFinalVertexCount(const Mesh& mesh) const override { return mesh.VertexCount(); }
    int GetFinalIndexCount(const Mesh& mesh) const override { return static_cast<int>(mesh.Triangles(0).size()); }
    void Apply(const Mesh& srcMesh, Mesh& destMesh, OptionalMatrix meshLocalToWorld) const override;
    void Apply(Mesh& mesh, OptionalMatrix meshLocalToWorld) const override { Apply(mesh, mesh, meshLocalToWorld); }
    void Apply(Engine::MeshHolder& meshFilter) const override;
    void Reset(Engine::MeshHolder& meshFilter) const override;
    static void Reset(const Mesh& srcMesh, Mesh& destMesh);  // resets the texture coordinates in channel 0
    void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
               const Engine::Mat4& meshLocalToWorld, const Engine::Mat4& containerWorldToLocal) const override;
    void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
               const Engine::Mat4& meshTransform) const override;

protected:
    enum class Usage { SingleMesh, Merging };
    virtual MeshMerge::UVChanges MakeUVChanges(Engine::Vec2 pivotXZ, Usage usage) const = 0;
};

// Scales and offsets the texture coordinates in channel 0.
class MeshUVModification : public AMeshUVModification {
public:
    MeshUVModification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, int offsetIndex = 0)
        : UVScale(uvScale), UVOffset(uvOffset), OffsetIndex(offsetIndex) {}
    Engine::Vec2 UVScale, UVOffset;
    int OffsetIndex;  // not used by the modification; callers can store a value here

protected:
    MeshMerge::UVChanges MakeUVChanges(Engine::Vec2 pivotXZ, Usage usage) const override;
};
// Scales the texture coordinates in channel 0, and stores the offset in channel 2.
class MeshUVScaleModification : public AMeshUVModification {
public:
    MeshUVScaleModification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, int offsetIndex = 0)
        : UVScale(uvScale), UVOffset(uvOffset), OffsetIndex(offsetIndex) {}
    Engine::Vec2 UVScale, UVOffset;
    int OffsetIndex;  // not used by the modification; callers can store a value here

protected:
    MeshMerge::UVChanges MakeUVChanges(Engine::Vec2 pivotXZ, Usage usage) const override;
};
// Scales and offsets the texture coordinates in channel 0, and stores the pivot in channel 1.
class MeshUV1AndUV2Modification : public AMeshUVModification {
public:
    MeshUV1AndUV2Modification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset) : UVScale(uvScale), UVOffset(uvOffset) {}
    Engine::Vec2 UVScale, UVOffset;
    bool ApplyOffset = true;  // whether a single mesh gets the offset; merged meshes always get the offset

protected:
    MeshMerge::UVChanges MakeUVChanges(Engine::Vec2 pivotXZ, Usage usage) const override;
};
// Scales the texture coordinates in channel 0, stores the pivot in channel 1, and (UVOffset.x, YOffset) in channel 2.
class MeshUV123Modification : public AMeshUVModification {
public:
    MeshUV123Modification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, float yOffset)
        : UVScale(uvScale), UVOffset(uvOffset), YOffset(yOffset) {}
    MeshUV123Modification CopyWithYOffset(float yOffset) const { return {UVScale, UVOffset, yOffset}; }
    Engine::Vec2 UVScale, UVOffset;
    float YOffset;

protected:
    MeshMerge::UVChanges MakeUVChanges(Engine::Vec2 pivotXZ, Usage usage) const override;
};
// Stores the pivot in channel 1 when meshes are merged. Applying this modification to a single mesh throws a NotImplementedError.
class MeshUV2Modification : public AMeshUVModification {
public:
    using AMeshUVModification::Apply;
    void Reset(Engine::MeshHolder& meshFilter) const override;

protected:
    MeshMerge::UVChanges MakeUVChanges(Engine::Vec2 pivotXZ, Usage usage) const override;
};

// Replaces the mesh of the MeshHolder on the same object, and can restore the original one.
class MeshModificationWrapper : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MeshModificationWrapper>& type);
    Engine::Ref<Engine::Mesh> OriginalMesh() const { return _originalMesh; }
    void SetModifiedMesh(Engine::Ref<Engine::Mesh> modifiedMesh);
    void RestoreOriginalMesh(bool destroyModifiedMesh);
    void SetNewOriginalMesh(Engine::Ref<Engine::Mesh> newOriginalMesh);  // also gives this mesh to the MeshHolder

protected:
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Ref<Engine::MeshHolder> _meshFilter;
    Engine::StrongRef<Engine::Mesh> _originalMesh;
};

// Stores modified meshes, so that objects with the same original mesh can share them. A `hash` distinguishes several modifications of the
// same mesh.
struct CachedMeshModifications {
    using MeshRef = Engine::Ref<Engine::Mesh>;
    static void CacheModifiedMesh(MeshRef originalMesh, MeshRef modifiedMesh);
    // Gives the stored mesh to the wrapper. Returns false if no modified mesh is stored.
    static bool TrySetCachedModifiedMesh(MeshModificationWrapper& meshModificationWrapper);
    static void CacheModifiedMeshAdvanced(MeshRef originalMesh, MeshRef modifiedMesh, int hash);
    static bool TrySetCachedModifiedMeshAdvanced(MeshModificationWrapper& meshModificationWrapper, int hash);
    static void ClearCache(bool destroyMeshes);              // keeps the meshes that were stored with a hash
    static void ClearOnDomainReload() { ClearCache(true); }  // called before the first scene is loaded
};

}  // namespace Orvik::Render::MeshModification
