#include "visuals/render/MeshModifications.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Orvik::Render::MeshModification {

using MeshMerge::MeshArrays;
using MeshMerge::SubMeshDetail;
using MeshMerge::UVRewrite;

static Vec2 PivotOf(const Mat4& placement) { return {placement[3].x, placement[3].z}; }

void AMeshUVModification::Apply(const Mesh& srcMesh, Mesh& destMesh, OptionalMatrix meshLocalToWorld) const {
    const UVRewrite rewrite = RewriteFor(meshLocalToWorld ? PivotOf(*meshLocalToWorld) : Vec2(0), Use::Alone);
    std::vector<Vec2> coordinates = srcMesh.TextureCoordinates(0);
    const std::size_t count = coordinates.size();
    for (Vec2& coordinate : coordinates) coordinate = rewrite.Offset + rewrite.Scale * coordinate;
    destMesh.SetTextureCoordinates(0, std::move(coordinates));
    if (rewrite.Channel1) destMesh.SetTextureCoordinates(1, std::vector<Vec2>(count, *rewrite.Channel1));
    if (rewrite.Channel2) destMesh.SetTextureCoordinates(2, std::vector<Vec2>(count, *rewrite.Channel2));
}
void AMeshUVModification::Apply(MeshHolder& meshFilter) const {
    const Ref<Mesh> shared = meshFilter.SharedMesh();
    if (shared) Apply(*shared, meshFilter.MakeMeshUnique(), &meshFilter.GetTransform().LocalToWorld());
}
void AMeshUVModification::Reset(const Mesh& srcMesh, Mesh& destMesh) { destMesh.SetTextureCoordinates(0, srcMesh.TextureCoordinates(0)); }
void AMeshUVModification::Reset(MeshHolder& meshFilter) const {
    const Ref<Mesh> shared = meshFilter.SharedMesh();
    if (shared) Reset(*shared, meshFilter.MakeMeshUnique());
}

void AMeshUVModification::Apply(const Mesh& mesh, SubMeshDetail& subMeshDetail, MeshArrays& meshArrays, const Mat4& meshLocalToWorld,
                                const Mat4& containerWorldToLocal) const {
    Apply(mesh, subMeshDetail, meshArrays, containerWorldToLocal * meshLocalToWorld);
}
void AMeshUVModification::Apply(const Mesh& mesh, SubMeshDetail& subMeshDetail, MeshArrays& meshArrays, const Mat4& meshTransform) const {
    meshArrays.Append(mesh, subMeshDetail, meshTransform, RewriteFor(PivotOf(meshTransform), Use::Merging));
}

UVRewrite MeshUVModification::RewriteFor(Vec2, Use) const { return {.Scale = UVScale, .Offset = UVOffset}; }
UVRewrite MeshUVScaleModification::RewriteFor(Vec2, Use) const { return {.Scale = UVScale, .Channel2 = UVOffset}; }
UVRewrite MeshUV1AndUV2Modification::RewriteFor(Vec2 pivotXZ, Use use) const {
    return {.Scale = UVScale, .Offset = ApplyOffset || use == Use::Merging ? UVOffset : Vec2(0), .Channel1 = pivotXZ};
}
UVRewrite MeshUV123Modification::RewriteFor(Vec2 pivotXZ, Use) const {
    return {.Scale = UVScale, .Channel1 = pivotXZ, .Channel2 = Vec2(UVOffset.x, YOffset)};
}
UVRewrite MeshUV2Modification::RewriteFor(Vec2 pivotXZ, Use use) const {
    if (use == Use::Alone) throw NotImplementedError("");
    return {.Channel1 = pivotXZ};
}
void MeshUV2Modification::Reset(MeshHolder&) const { throw NotImplementedError(""); }

// ---- MeshModificationWrapper, CachedMeshModifications

void MeshModificationWrapper::Describe(TypeBuilder<MeshModificationWrapper>& type) { type.Base<Component>(); }

void MeshModificationWrapper::OnWake() {
    _meshFilter = Get<MeshHolder>();
    if (_meshFilter) _originalMesh = _meshFilter->Mesh();
}
void MeshModificationWrapper::OnStart() {
    if (!_meshFilter) Log::Warning("'" + Name() + "' has no MeshHolder whose mesh could be replaced", this);
}
void MeshModificationWrapper::OnDestroy() {
    _meshFilter = {};
    _originalMesh = {};
}
void MeshModificationWrapper::SetModifiedMesh(Ref<Mesh> modifiedMesh) {
    if (_meshFilter) _meshFilter->SetMesh(modifiedMesh);
}
void MeshModificationWrapper::RestoreOriginalMesh(bool destroyModifiedMesh) {
    if (!_meshFilter) return;
    const Ref<Mesh> modified = _meshFilter->Mesh();
    _meshFilter->SetMesh(_originalMesh);
    if (destroyModifiedMesh && modified && modified != Ref<Mesh>(_originalMesh)) Destroy(modified);
}
void MeshModificationWrapper::SetNewOriginalMesh(Ref<Mesh> modifiedMesh) {
    _originalMesh = modifiedMesh;
    RestoreOriginalMesh(false);
}

namespace {

struct CachedMesh {
    Held<Mesh> Original, Modified;
    int Hash = 0;
};
struct Cache {
    std::vector<CachedMesh> Plain, Advanced;
};
Cache& SharedCache() {
    static constinit ProcessState<Cache> cache;
    return *cache;
}

CachedMesh* Find(std::vector<CachedMesh>& list, Ref<Mesh> original, int hash) {
    for (CachedMesh& entry : list)
        if (Ref<Mesh>(entry.Original) == original && entry.Hash == hash) return &entry;
    return nullptr;
}
void Store(std::vector<CachedMesh>& list, Ref<Mesh> original, Ref<Mesh> modified, int hash) {
    if (CachedMesh* existing = Find(list, original, hash))
        existing->Modified = modified;
    else
        list.push_back({original, modified, hash});
}
bool TrySet(std::vector<CachedMesh>& list, MeshModificationWrapper& wrapper, int hash) {
    const CachedMesh* existing = wrapper.OriginalMesh() ? Find(list, wrapper.OriginalMesh(), hash) : nullptr;
    if (!existing || !existing->Modified) return false;
    wrapper.SetModifiedMesh(existing->Modified);
    return true;
}

}  // namespace

void CachedMeshModifications::CacheModifiedMesh(MeshRef originalMesh, MeshRef modifiedMesh) {
    Store(SharedCache().Plain, originalMesh, modifiedMesh, 0);
}
bool CachedMeshModifications::TrySetCachedModifiedMesh(MeshModificationWrapper& meshModificationWrapper) {
    return TrySet(SharedCache().Plain, meshModificationWrapper, 0);
}
void CachedMeshModifications::CacheModifiedMeshAdvanced(MeshRef originalMesh, MeshRef modifiedMesh, int hash) {
    Store(SharedCache().Advanced, originalMesh, modifiedMesh, hash);
}
bool CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(MeshModificationWrapper& meshModificationWrapper, int hash) {
    return TrySet(SharedCache().Advanced, meshModificationWrapper, hash);
}
void CachedMeshModifications::ClearCache(bool destroyMeshes) {
    for (const CachedMesh& entry : std::exchange(SharedCache().Plain, {}))
        if (destroyMeshes && entry.Modified) Destroy(Ref<Mesh>(entry.Modified));
}

}  // namespace Orvik::Render::MeshModification
