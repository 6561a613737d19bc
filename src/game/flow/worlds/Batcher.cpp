#include "game/flow/worlds/Batcher.h"

#include <algorithm>

#include "engine/core/Routine.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "game/flow/levels/SectionController.h"
#include "game/flow/worlds/GameWorldElementSwitchers.h"
#include "visuals/core/FastUpdate.h"
#include "visuals/render/MeshMerger.h"

using namespace Engine;
using Kelmar::Section::SectionController;
using Orvik::Core::AGame;
using Orvik::Render::OnMergeAction;
using Orvik::Render::MeshMerge::MeshMerger;

namespace Kelmar {
namespace {

bool CanMove(const SceneObject& object) {
    if (const auto* body = object.Get<RigidBody>(); body && !body->IsKinematic()) return true;
    return object.Get<Animator>() || object.Get<ClipAnimation>() || object.Get<Brindle::Framework::Core::Utilities::UpdateInEditorCore>();
}

// Only opaque meshes that have one part and override no values of their material look the same after merging.
bool IsMergeable(const MeshRenderer& renderer) {
    if (!renderer.IsEnabled() || !renderer.PropertyOverrides().Values().IsEmpty()) return false;
    const auto* holder = renderer.Get<MeshHolder>();
    if (!holder || !holder->Mesh() || holder->Mesh()->PartCount() != 1) return false;
    const Ref<Material> material = renderer.Material();
    return material && material->Shader() && material->Shader()->Source().IsOpaque;
}

void CollectMergeable(const SceneObject& object, std::vector<MeshRenderer*>& mergeable) {
    if (!object.IsActiveInHierarchy() || CanMove(object)) return;
    if (auto* renderer = object.Get<MeshRenderer>(); renderer && IsMergeable(*renderer)) mergeable.push_back(renderer);
    for (const Transform& child : object.GetTransform().Children()) CollectMergeable(child.GetSceneObject(), mergeable);
}

void Merge(const std::vector<MeshRenderer*>& renderers, ShadowCasting casting, SceneObject& parent) {
    MeshMerger* merger = nullptr;
    for (const MeshRenderer* renderer : renderers) {
        if (renderer->ShadowMode() != casting) continue;
        if (!merger) {
            merger = &SceneObject::Make("Batch", &parent.GetTransform()).Add<MeshMerger>();
            merger->AutoApply = merger->MarkMeshDynamic = false;
            merger->RendererSettings.CastShadows = casting;
        }
        merger->EnqueueFilter(renderer->Get<MeshHolder>());
    }
    if (merger) merger->Apply(OnMergeAction::DisableRenderer);
}

Routine BatchSections(std::vector<Batcher::Switcher> switchers, Ref<SceneObject> parent) {
    co_await NextFrame();
    while (parent && !switchers.empty()) {
        const auto sectionOf = [](const Batcher::Switcher& switcher) {
            return switcher ? switcher->GetSceneObject().FindUpwards<SectionController>(true) : nullptr;
        };
        const SectionController* section = sectionOf(switchers.front());
        const auto otherSections = std::stable_partition(switchers.begin(), switchers.end(),
                                                         [&](const Batcher::Switcher& switcher) { return sectionOf(switcher) == section; });
        const std::vector<Batcher::Switcher> sameSection(switchers.begin(), otherSections);
        switchers.erase(switchers.begin(), otherSections);
        Batcher::BatchNow(sameSection, section ? section->GetSceneObject() : *parent);
        co_await NextFrame();
    }
}

}  // namespace

void Batcher::BatchNow(const std::vector<Switcher>& rends, SceneObject& parent) {
    std::vector<MeshRenderer*> renderers;
    for (const Switcher& switcher : rends)
        if (switcher) CollectMergeable(switcher->GetSceneObject(), renderers);
    Merge(renderers, ShadowCasting::Off, parent);
    Merge(renderers, ShadowCasting::On, parent);
}

void Batcher::Batch(std::vector<Switcher> rends, SceneObject& parent) {
    if (AGame* game = AGame::Instance()) game->StartRoutine(BatchSections(std::move(rends), &parent));
}

}  // namespace Kelmar
