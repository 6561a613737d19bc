#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class MeshRenderer;
class SkinnedRenderer;
}  // namespace Engine

namespace Assets::Scripts::Utils {

// Puts skinned meshes onto another skeleton by the bones' names. Of several bones with one name the first counts, depth first.
class SkinnedMeshFixer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkinnedMeshFixer>& type);
    void Apply();  // to every authored pair, with the bones on and below its object

    // The target looks like the source, on the bones on and below root; inactive ones count. A missing bone is none.
    static void CopyMeshRendererSkinned(const Engine::Transform& root, const Engine::SkinnedRenderer& source,
                                        Engine::SkinnedRenderer& target);
    // The target moves over to the active bones on and below root.
    static void CopyBones(const Engine::Transform& root, Engine::SkinnedRenderer& target, bool destroyOriginalSkeleton);
    static void CopyMeshRenderer(const Engine::MeshRenderer& source, Engine::MeshRenderer& target);  // mesh, materials, place and turn

private:
    struct SkinnedMeshRendererPair {
        static void Describe(Engine::TypeBuilder<SkinnedMeshRendererPair>& type);
        Engine::Ref<Engine::SkinnedRenderer> Source, Target;
    };
    std::vector<SkinnedMeshRendererPair> SkinnedMeshRenderersToFix;
};

}  // namespace Assets::Scripts::Utils
