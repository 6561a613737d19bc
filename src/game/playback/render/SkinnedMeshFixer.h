#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class MeshRenderer;
class SkinnedRenderer;
}  // namespace Engine

namespace Assets::Scripts::Utils {

// Binds skinned meshes to the bones with the same names in another skeleton. If several bones share a name, the first bone in depth-first
// order is used.
class SkinnedMeshFixer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkinnedMeshFixer>& type);
    void Apply();  // copies each Source to its Target, and binds the Target to the bones on and below this object

    // Copies mesh and materials, and binds the target to the active and inactive bones on and below `root`. Missing bones become null.
    static void CopyMeshRendererSkinned(const Engine::Transform& root, const Engine::SkinnedRenderer& source,
                                        Engine::SkinnedRenderer& target);
    // Keeps the target's mesh, but binds it to the active bones on and below `root`.
    static void CopyBones(const Engine::Transform& root, Engine::SkinnedRenderer& target, bool destroyOriginalSkeleton);
    static void CopyMeshRenderer(const Engine::MeshRenderer& source, Engine::MeshRenderer& target);  // also copies position and rotation

private:
    struct SkinnedMeshRendererPair {
        static void Describe(Engine::TypeBuilder<SkinnedMeshRendererPair>& type);
        Engine::Ref<Engine::SkinnedRenderer> Source, Target;
    };
    std::vector<SkinnedMeshRendererPair> SkinnedMeshRenderersToFix;
};

}  // namespace Assets::Scripts::Utils
