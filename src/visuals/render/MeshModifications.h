#pragma once
#include "engine/render/MeshHolder.h"
#include "visuals/render/MeshArrays.h"

namespace Orvik::Render::MeshModification {

// Changes the vertex data of a mesh: in another mesh, in place, in the MeshHolder's own copy, or while the mesh is merged. The pivot of a
// mesh is the position in its matrix, or 0 if there is no matrix.
class IMeshModification {
public:
    using Mesh = Engine::Mesh;
    using OptionalMatrix = const Engine::Mat4*;  // may be null
    virtual ~IMeshModification() = default;

    virtual int GetFinalVertexCount(const Mesh& mesh) const = 0;
    virtual int GetFinalIndexCount(const Mesh& mesh) const = 0;
    virtual void Apply(const Mesh& srcMesh, Mesh& destMesh, OptionalMatrix meshLocalToWorld) const = 0;
    virtual void Apply(Mesh& mesh, OptionalMatrix meshLocalToWorld) const = 0;
    virtual void Apply(Engine::MeshHolder& meshFilter) const = 0;
    virtual void Reset(Engine::MeshHolder& meshFilter) const = 0;
    // Appends the mesh with exactly GetFinalVertexCount() vertices and GetFinalIndexCount() indices.
    virtual void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
                       const Engine::Mat4& meshLocalToWorld, const Engine::Mat4& containerWorldToLocal) const = 0;
    virtual void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
                       const Engine::Mat4& meshTransform) const = 0;
};

// Base class of the modifications that only change texture coordinates. Subclasses define the change in RewriteFor().
class AMeshUVModification : public IMeshModification {
public:
    int GetFinalVertexCount(const Mesh& mesh) const override { return mesh.VertexCount(); }
    int GetFinalIndexCount(const Mesh& mesh) const override { return static_cast<int>(mesh.Triangles(0).size()); }
    void Apply(const Mesh& srcMesh, Mesh& destMesh, OptionalMatrix meshLocalToWorld) const override;
    void Apply(Mesh& mesh, OptionalMatrix meshLocalToWorld) const override { Apply(mesh, mesh, meshLocalToWorld); }
    void Apply(Engine::MeshHolder& meshFilter) const override;
    void Reset(Engine::MeshHolder& meshFilter) const override;
    static void Reset(const Mesh& srcMesh, Mesh& destMesh);  // resets only channel 0
    void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
               const Engine::Mat4& meshLocalToWorld, const Engine::Mat4& containerWorldToLocal) const override;
    void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
               const Engine::Mat4& meshTransform) const override;

protected:
    enum class Use { Alone, Merging };
    virtual MeshMerge::UVRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const = 0;
};

// The following classes write different values to the three channels of texture coordinates.
class MeshUVModification : public AMeshUVModification {  // channel 0: scaled and offset
public:
    MeshUVModification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, int offsetIndex = 0)
        : UVScale(uvScale), UVOffset(uvOffset), OffsetIndex(offsetIndex) {}
    Engine::Vec2 UVScale, UVOffset;
    int OffsetIndex;  // for the caller's use

protected:
    MeshMerge::UVRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
class MeshUVScaleModification : public AMeshUVModification {  // channel 0: scaled; channel 2: the offset
public:
    MeshUVScaleModification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, int offsetIndex = 0)
        : UVScale(uvScale), UVOffset(uvOffset), OffsetIndex(offsetIndex) {}
    Engine::Vec2 UVScale, UVOffset;
    int OffsetIndex;

protected:
    MeshMerge::UVRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
class MeshUV1AndUV2Modification : public AMeshUVModification {  // channel 0: scaled and offset; channel 1: the pivot
public:
    MeshUV1AndUV2Modification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset) : UVScale(uvScale), UVOffset(uvOffset) {}
    Engine::Vec2 UVScale, UVOffset;
    bool ApplyOffset = true;  // when merging, the offset is always applied

protected:
    MeshMerge::UVRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
// Channel 0: scaled; channel 1: the pivot; channel 2: the x of the offset, and YOffset.
class MeshUV123Modification : public AMeshUVModification {
public:
    MeshUV123Modification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, float yOffset)
        : UVScale(uvScale), UVOffset(uvOffset), YOffset(yOffset) {}
    MeshUV123Modification CopyWithYOffset(float yOffset) const { return {UVScale, UVOffset, yOffset}; }
    Engine::Vec2 UVScale, UVOffset;
    float YOffset;

protected:
    MeshMerge::UVRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
// Channel 1: the pivot. Works only for merging; all other uses throw a NotImplementedError.
class MeshUV2Modification : public AMeshUVModification {
public:
    using AMeshUVModification::Apply;
    void Reset(Engine::MeshHolder& meshFilter) const override;

protected:
    MeshMerge::UVRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};

// Replaces the mesh of the MeshHolder on the same object, and can restore the original one.
class MeshModificationWrapper : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MeshModificationWrapper>& type);
    Engine::Ref<Engine::Mesh> OriginalMesh() const { return _originalMesh; }
    void SetModifiedMesh(Engine::Ref<Engine::Mesh> modifiedMesh);
    void RestoreOriginalMesh(bool destroyModifiedMesh);
    void SetNewOriginalMesh(Engine::Ref<Engine::Mesh> modifiedMesh);  // also shows it

protected:
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Ref<Engine::MeshHolder> _meshFilter;
    Engine::Held<Engine::Mesh> _originalMesh;
};

// Lets all objects with the same original mesh share one modified copy. The hash distinguishes several modifications of the same mesh.
struct CachedMeshModifications {
    using MeshRef = Engine::Ref<Engine::Mesh>;
    static void CacheModifiedMesh(MeshRef originalMesh, MeshRef modifiedMesh);
    static bool TrySetCachedModifiedMesh(MeshModificationWrapper& meshModificationWrapper);
    static void CacheModifiedMeshAdvanced(MeshRef originalMesh, MeshRef modifiedMesh, int hash);
    static bool TrySetCachedModifiedMeshAdvanced(MeshModificationWrapper& meshModificationWrapper, int hash);
    static void ClearCache(bool destroyMeshes);              // keeps the meshes that were cached with a hash
    static void ClearOnDomainReload() { ClearCache(true); }  // called before the first scene is loaded
};

}  // namespace Orvik::Render::MeshModification
