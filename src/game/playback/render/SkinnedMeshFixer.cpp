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

Bones BonesBelow(const Transform& root, bool includeInactive) {
    Bones bones;
    root.GetSceneObject().GetAllInTree(bones, includeInactive);
    return bones;
}
Ref<Transform> FindNamesake(const Bones& bones, const Ref<Transform>& original) {
    const auto found =
        std::find_if(bones.begin(), bones.end(), [&](const Transform* bone) { return original && bone->Name() == original->Name(); });
    return found == bones.end() ? Ref<Transform>() : Ref<Transform>(*found);
}
std::vector<Ref<Transform>> FindNamesakes(const Bones& bones, const std::vector<Ref<Transform>>& originals) {
    std::vector<Ref<Transform>> found;
    for (const Ref<Transform>& original : originals) found.push_back(FindNamesake(bones, original));
    return found;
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
    constexpr bool IncludeInactive = true;
    target.SetMesh(source.Mesh());
    target.SetMaterials(source.Materials());
    target.SetBones(FindNamesakes(BonesBelow(root, IncludeInactive), source.Bones()));
}
void SkinnedMeshFixer::CopyBones(const Transform& root, SkinnedRenderer& target, bool destroyOriginalSkeleton) {
    constexpr bool IncludeInactive = false;
    const Ref<Transform> originalRoot = target.RootBone();
    const Bones bones = BonesBelow(root, IncludeInactive);
    target.SetBones(FindNamesakes(bones, target.Bones()));
    target.SetRootBone(FindNamesake(bones, originalRoot));
    if (destroyOriginalSkeleton && originalRoot) Destroy(Ref<Object>(&originalRoot->GetSceneObject()));
}
void SkinnedMeshFixer::CopyMeshRenderer(const MeshRenderer& source, MeshRenderer& target) {
    Ref(target.Get<MeshHolder>())->SetMesh(Ref(source.Get<MeshHolder>())->Mesh());
    target.SetMaterials(source.Materials());
    target.GetTransform().SetLocalPosition(source.GetTransform().LocalPosition());
    target.GetTransform().SetLocalRotation(source.GetTransform().LocalRotation());
}

}  // namespace Assets::Scripts::Utils
