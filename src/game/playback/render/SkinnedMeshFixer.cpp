#include "game/playback/render/SkinnedMeshFixer.h"

#include <algorithm>

#include "engine/core/TypeBuilder.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace Assets::Scripts::Utils {
namespace {

using Bones = std::vector<Transform*>;

Bones GetBonesInTree(const Transform& root, bool includeInactive) {
    Bones bones;
    root.GetSceneObject().GetAllInTree(bones, includeInactive);
    return bones;
}
Ref<Transform> FindBoneNamedLike(const Bones& bones, const Ref<Transform>& original) {
    const auto hasSameName = [&](const Transform* bone) { return original && bone->Name() == original->Name(); };
    const auto found = std::find_if(bones.begin(), bones.end(), hasSameName);
    return found == bones.end() ? Ref<Transform>() : Ref<Transform>(*found);
}
std::vector<Ref<Transform>> FindBonesNamedLike(const Bones& bones, const std::vector<Ref<Transform>>& originals) {
    std::vector<Ref<Transform>> foundBones;
    for (const Ref<Transform>& original : originals) foundBones.push_back(FindBoneNamedLike(bones, original));
    return foundBones;
}

}  // namespace

void SkinnedMeshFixer::Describe(TypeBuilder<SkinnedMeshFixer>& type) {
    type.Base<Component>()
        .Field<&SkinnedMeshFixer::SkinnedMeshRenderersToFix>("SkinnedMeshRenderersToFix")
        .Callable<&SkinnedMeshFixer::Apply>("Apply");
}
void SkinnedMeshFixer::SkinnedMeshRendererPair::Describe(TypeBuilder<SkinnedMeshRendererPair>& type) {
    type.Field<&SkinnedMeshRendererPair::Source>("Source").Field<&SkinnedMeshRendererPair::Target>("Target");
}

void SkinnedMeshFixer::Apply() {
    for (const SkinnedMeshRendererPair& pair : SkinnedMeshRenderersToFix)
        CopyMeshRendererSkinned(GetTransform(), *pair.Source, *pair.Target);
}
void SkinnedMeshFixer::CopyMeshRendererSkinned(const Transform& root, const SkinnedRenderer& source, SkinnedRenderer& target) {
    target.SetMesh(source.Mesh());
    target.SetMaterials(source.Materials());
    const Bones bones = GetBonesInTree(root, /*includeInactive=*/true);
    target.SetBones(FindBonesNamedLike(bones, source.Bones()));
}
void SkinnedMeshFixer::CopyBones(const Transform& root, SkinnedRenderer& target, bool destroyOriginalSkeleton) {
    const Ref<Transform> originalRoot = target.RootBone();
    const Bones bones = GetBonesInTree(root, /*includeInactive=*/false);
    target.SetBones(FindBonesNamedLike(bones, target.Bones()));
    target.SetRootBone(FindBoneNamedLike(bones, originalRoot));
    if (destroyOriginalSkeleton && originalRoot) Destroy(Ref<Object>(&originalRoot->GetSceneObject()));
}
void SkinnedMeshFixer::CopyMeshRenderer(const MeshRenderer& source, MeshRenderer& target) {
    const Ref<MeshHolder> sourceMeshHolder = source.Get<MeshHolder>(), targetMeshHolder = target.Get<MeshHolder>();
    targetMeshHolder->SetMesh(sourceMeshHolder->Mesh());
    target.SetMaterials(source.Materials());
    target.GetTransform().SetLocalPosition(source.GetTransform().LocalPosition());
    target.GetTransform().SetLocalRotation(source.GetTransform().LocalRotation());
}

}  // namespace Assets::Scripts::Utils
