#pragma once
#include "engine/render/MeshHolder.h"
#include "visuals/render/MeshArrays.h"

namespace Orvik::Render::MeshModification {

// Rewrites part of what a mesh's vertices carry: in another mesh, in place, in the own copy of a holder, or while the mesh is merged.
// A placement gives the mesh's pivot; without one the pivot is 0.
class IMeshModification {
public:
    using Mesh = Engine::Mesh;
    using Placement = const Engine::Mat4*;  // or none
    virtual ~IMeshModification() = default;

    virtual int GetFinalVertexCount(const Mesh& mesh) const = 0;
    virtual int GetFinalIndexCount(const Mesh& mesh) const = 0;
    virtual void Apply(const Mesh& srcMesh, Mesh& destMesh, Placement meshLocalToWorld) const = 0;
    virtual void Apply(Mesh& mesh, Placement meshLocalToWorld) const = 0;
    virtual void Apply(Engine::MeshHolder& meshFilter) const = 0;
    virtual void Reset(Engine::MeshHolder& meshFilter) const = 0;
    // Appends exactly as many vertices and indices as were announced.
    virtual void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
                       const Engine::Mat4& meshLocalToWorld, const Engine::Mat4& containerWorldToLocal) const = 0;
    virtual void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
                       const Engine::Mat4& meshTransform) const = 0;
};

// Those that rewrite coordinates alone. A class says what it makes of them.
class AMeshUVModification : public IMeshModification {
public:
    int GetFinalVertexCount(const Mesh& mesh) const override { return mesh.VertexCount(); }
    int GetFinalIndexCount(const Mesh& mesh) const override { return static_cast<int>(mesh.Triangles(0).size()); }
    void Apply(const Mesh& srcMesh, Mesh& destMesh, Placement meshLocalToWorld) const override;
    void Apply(Mesh& mesh, Placement meshLocalToWorld) const override { Apply(mesh, mesh, meshLocalToWorld); }
    void Apply(Engine::MeshHolder& meshFilter) const override;
    void Reset(Engine::MeshHolder& meshFilter) const override;
    static void Reset(const Mesh& srcMesh, Mesh& destMesh);  // channel 0; the others stay
    void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
               const Engine::Mat4& meshLocalToWorld, const Engine::Mat4& containerWorldToLocal) const override;
    void Apply(const Mesh& mesh, MeshMerge::SubMeshDetail& subMeshDetail, MeshMerge::MeshArrays& meshArrays,
               const Engine::Mat4& meshTransform) const override;

protected:
    enum class Use { Alone, Merging };
    virtual MeshMerge::CoordinateRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const = 0;
};

// The classes differ in what channel 0 becomes and in what the others carry.
class MeshUVModification : public AMeshUVModification {  // scale and offset
public:
    MeshUVModification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, int offsetIndex = 0)
        : UVScale(uvScale), UVOffset(uvOffset), OffsetIndex(offsetIndex) {}
    Engine::Vec2 UVScale, UVOffset;
    int OffsetIndex;  // for the caller's use

protected:
    MeshMerge::CoordinateRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
class MeshUVScaleModification : public AMeshUVModification {  // scale; the offset in channel 2
public:
    MeshUVScaleModification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, int offsetIndex = 0)
        : UVScale(uvScale), UVOffset(uvOffset), OffsetIndex(offsetIndex) {}
    Engine::Vec2 UVScale, UVOffset;
    int OffsetIndex;

protected:
    MeshMerge::CoordinateRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
class MeshUV1AndUV2Modification : public AMeshUVModification {  // scale and offset; the pivot in channel 1
public:
    MeshUV1AndUV2Modification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset) : UVScale(uvScale), UVOffset(uvOffset) {}
    Engine::Vec2 UVScale, UVOffset;
    bool ApplyOffset = true;  // outside merging

protected:
    MeshMerge::CoordinateRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
class MeshUV123Modification : public AMeshUVModification {  // scale; the pivot in channel 1; offset x and a height in channel 2
public:
    MeshUV123Modification(Engine::Vec2 uvScale, Engine::Vec2 uvOffset, float yOffset)
        : UVScale(uvScale), UVOffset(uvOffset), YOffset(yOffset) {}
    MeshUV123Modification CopyWithYOffset(float yOffset) const { return {UVScale, UVOffset, yOffset}; }
    Engine::Vec2 UVScale, UVOffset;
    float YOffset;

protected:
    MeshMerge::CoordinateRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};
class MeshUV2Modification : public AMeshUVModification {  // the pivot in channel 1; only while merging, else a NotImplementedError
public:
    using AMeshUVModification::Apply;
    void Reset(Engine::MeshHolder& meshFilter) const override;

protected:
    MeshMerge::CoordinateRewrite RewriteFor(Engine::Vec2 pivotXZ, Use use) const override;
};

// Remembers the mesh that the holder beside it had when it woke.
class MeshModificationWrapper : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MeshModificationWrapper>& type);
    Engine::Ref<Engine::Mesh> OriginalMesh() const { return _originalMesh; }
    void SetModifiedMesh(Engine::Ref<Engine::Mesh> modifiedMesh);
    void RestoreOriginalMesh(bool destroyModifiedMesh);
    void SetNewOriginalMesh(Engine::Ref<Engine::Mesh> modifiedMesh);  // and shows it

protected:
    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    Engine::Ref<Engine::MeshHolder> _meshFilter;
    Engine::Held<Engine::Mesh> _originalMesh;
};

// One modified copy for all holders that show the same original; the hash tells several modifications of one mesh apart.
struct CachedMeshModifications {
    using MeshRef = Engine::Ref<Engine::Mesh>;
    static void CacheModifiedMesh(MeshRef originalMesh, MeshRef modifiedMesh);
    static bool TrySetCachedModifiedMesh(MeshModificationWrapper& meshModificationWrapper);
    static void CacheModifiedMeshAdvanced(MeshRef originalMesh, MeshRef modifiedMesh, int hash);
    static bool TrySetCachedModifiedMeshAdvanced(MeshModificationWrapper& meshModificationWrapper, int hash);
    static void ClearCache(bool destroyMeshes);              // not those with a hash
    static void ClearOnDomainReload() { ClearCache(true); }  // before the first scene
};

}  // namespace Orvik::Render::MeshModification
