#include "visuals/render/MeshModifications.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Orvik::Render::MeshModification {

using MeshMerge::MeshArrays;
using MeshMerge::SubMeshDetail;
using MeshMerge::UVChanges;

// Returns x and z of the position in the matrix.
static Vec2 PivotOf(const Mat4& transform) { return {transform[3].x, transform[3].z}; }

void AMeshUVModification::Apply(const Mesh& srcMesh, Mesh& destMesh, OptionalMatrix meshLocalToWorld) const {
    const Vec2 pivot = meshLocalToWorld ? PivotOf(*meshLocalToWorld) : Vec2(0);
    const UVChanges uvChanges = MakeUVChanges(pivot, Usage::SingleMesh);
    std::vector<Vec2> uvs = srcMesh.TextureCoordinates(0);
    const std::size_t uvCount = uvs.size();
    for (Vec2& uv : uvs) uv = uvChanges.Offset + uvChanges.Scale * uv;
    destMesh.SetTextureCoordinates(0, std::move(uvs));
    if (uvChanges.Channel1) destMesh.SetTextureCoordinates(1, std::vector<Vec2>(uvCount, *uvChanges.Channel1));
    if (uvChanges.Channel2) destMesh.SetTextureCoordinates(2, std::vector<Vec2>(uvCount, *uvChanges.Channel2));
}
void AMeshUVModification::Apply(MeshHolder& meshFilter) const {
    const Ref<Mesh> sharedMesh = meshFilter.SharedMesh();
    if (!sharedMesh) return;
    Mesh& ownMesh = meshFilter.MakeMeshUnique();
    Apply(*sharedMesh, ownMesh, &meshFilter.GetTransform().LocalToWorld());
}
void AMeshUVModification::Reset(const Mesh& srcMesh, Mesh& destMesh) { destMesh.SetTextureCoordinates(0, srcMesh.TextureCoordinates(0)); }
void AMeshUVModification::Reset(MeshHolder& meshFilter) const {
    const Ref<Mesh> sharedMesh = meshFilter.SharedMesh();
    if (sharedMesh) Reset(*sharedMesh, meshFilter.MakeMeshUnique());
}

void AMeshUVModification::Apply(const Mesh& mesh, SubMeshDetail& subMeshDetail, MeshArrays& meshArrays, const Mat4& meshLocalToWorld,
                                const Mat4& containerWorldToLocal) const {
    Apply(mesh, subMeshDetail, meshArrays, containerWorldToLocal * meshLocalToWorld);
}
void AMeshUVModification::Apply(const Mesh& mesh, SubMeshDetail& subMeshDetail, MeshArrays& meshArrays, const Mat4& meshTransform) const {
    const UVChanges uvChanges = MakeUVChanges(PivotOf(meshTransform), Usage::Merging);
    meshArrays.Append(mesh, subMeshDetail, meshTransform, uvChanges);
}

UVChanges MeshUVModification::MakeUVChanges(Vec2, Usage) const { return {.Scale = UVScale, .Offset = UVOffset}; }
UVChanges MeshUVScaleModification::MakeUVChanges(Vec2, Usage) const { return {.Scale = UVScale, .Channel2 = UVOffset}; }
UVChanges MeshUV1AndUV2Modification::MakeUVChanges(Vec2 pivotXZ, Usage usage) const {
    const bool hasOffset = ApplyOffset || usage == Usage::Merging;
    return {.Scale = UVScale, .Offset = hasOffset ? UVOffset : Vec2(0), .Channel1 = pivotXZ};
}
UVChanges MeshUV123Modification::MakeUVChanges(Vec2 pivotXZ, Usage) const {
    return {.Scale = UVScale, .Channel1 = pivotXZ, .Channel2 = Vec2(UVOffset.x, YOffset)};
}
UVChanges MeshUV2Modification::MakeUVChanges(Vec2 pivotXZ, Usage usage) const {
    if (usage == Usage::SingleMesh) throw NotImplementedError("MeshUV2Modification works only when meshes are merged");
    return {.Channel1 = pivotXZ};
}
void MeshUV2Modification::Reset(MeshHolder&) const { throw NotImplementedError("MeshUV2Modification works only when meshes are merged"); }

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
    const Ref<Mesh> previousMesh = _meshFilter->Mesh();
    _meshFilter->SetMesh(_originalMesh);
    const bool wasModified = previousMesh && previousMesh != Ref<Mesh>(_originalMesh);
    if (destroyModifiedMesh && wasModified) Destroy(previousMesh);
}
void MeshModificationWrapper::SetNewOriginalMesh(Ref<Mesh> newOriginalMesh) {
    _originalMesh = newOriginalMesh;
    constexpr bool destroyModifiedMesh = false;
    RestoreOriginalMesh(destroyModifiedMesh);
}

namespace {

struct CachedMesh {
    StrongRef<Mesh> Original, Modified;
    int Hash = 0;
};
struct Cache {
    std::vector<CachedMesh> WithoutHash, WithHash;
};
Cache& GetCache() {
    static constinit Resettable<Cache> cache;
    return *cache;
}
constexpr int NoHash = 0;

CachedMesh* Find(std::vector<CachedMesh>& cachedMeshes, Ref<Mesh> original, int hash) {
    for (CachedMesh& cachedMesh : cachedMeshes)
        if (Ref<Mesh>(cachedMesh.Original) == original && cachedMesh.Hash == hash) return &cachedMesh;
    return nullptr;
}
void Store(std::vector<CachedMesh>& cachedMeshes, Ref<Mesh> original, Ref<Mesh> modified, int hash) {
    CachedMesh* existing = Find(cachedMeshes, original, hash);
    if (existing)
        existing->Modified = modified;
    else
        cachedMeshes.push_back({original, modified, hash});
}
bool TrySetModifiedMesh(std::vector<CachedMesh>& cachedMeshes, MeshModificationWrapper& wrapper, int hash) {
    if (!wrapper.OriginalMesh()) return false;
    const CachedMesh* cachedMesh = Find(cachedMeshes, wrapper.OriginalMesh(), hash);
    if (!cachedMesh || !cachedMesh->Modified) return false;
    wrapper.SetModifiedMesh(cachedMesh->Modified);
    return true;
}

}  // namespace

void CachedMeshModifications::CacheModifiedMesh(MeshRef originalMesh, MeshRef modifiedMesh) {
    Store(GetCache().WithoutHash, originalMesh, modifiedMesh, NoHash);
}
bool CachedMeshModifications::TrySetCachedModifiedMesh(MeshModificationWrapper& meshModificationWrapper) {
    return TrySetModifiedMesh(GetCache().WithoutHash, meshModificationWrapper, NoHash);
}
void CachedMeshModifications::CacheModifiedMeshAdvanced(MeshRef originalMesh, MeshRef modifiedMesh, int hash) {
    Store(GetCache().WithHash, originalMesh, modifiedMesh, hash);
}
bool CachedMeshModifications::TrySetCachedModifiedMeshAdvanced(MeshModificationWrapper& meshModificationWrapper, int hash) {
    return TrySetModifiedMesh(GetCache().WithHash, meshModificationWrapper, hash);
}
void CachedMeshModifications::ClearCache(bool destroyMeshes) {
    const std::vector<CachedMesh> removedMeshes = std::move(GetCache().WithoutHash);
    GetCache().WithoutHash.clear();
    for (const CachedMesh& cachedMesh : removedMeshes)
        if (destroyMeshes && cachedMesh.Modified) Destroy(Ref<Mesh>(cachedMesh.Modified));
}

}  // namespace Orvik::Render::MeshModification
