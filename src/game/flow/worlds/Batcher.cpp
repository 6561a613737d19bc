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

bool MovesByItself(const SceneObject& object) {
    if (const auto* body = object.Get<RigidBody>(); body && !body->IsKinematic()) return true;
    return object.Get<Animator>() || object.Get<ClipAnimation>() || object.Get<Brindle::Framework::Core::Utilities::UpdateInEditorCore>();
}

// Solid, of one part, with its material's own colours: only such a mesh looks the same in a merged one.
bool IsMergeable(const MeshRenderer& renderer) {
    const auto* holder = renderer.Get<MeshHolder>();
    const Ref<Material> look = renderer.Material();
    return renderer.IsEnabled() && holder && holder->Mesh() && holder->Mesh()->PartCount() == 1 && look && look->Shader() &&
           look->Shader()->Source().IsOpaque && renderer.Block().Values().IsEmpty();
}

void Gather(const SceneObject& object, std::vector<MeshRenderer*>& into) {
    if (!object.IsActiveInHierarchy() || MovesByItself(object)) return;
    if (auto* renderer = object.Get<MeshRenderer>(); renderer && IsMergeable(*renderer)) into.push_back(renderer);
    for (int i = 0; i < object.GetTransform().ChildCount(); ++i) Gather(object.GetTransform().Child(i).GetSceneObject(), into);
}

void Merge(const std::vector<MeshRenderer*>& renderers, ShadowCasting casting, SceneObject& parent) {
    MeshMerger* merger = nullptr;
    for (const MeshRenderer* renderer : renderers) {
        if (renderer->CastsShadows() != casting) continue;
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
            return switcher ? switcher->GetSceneObject().GetAbove<SectionController>(true) : nullptr;
        };
        const SectionController* section = sectionOf(switchers.front());
        const auto rest = std::stable_partition(switchers.begin(), switchers.end(),
                                                [&](const Batcher::Switcher& each) { return sectionOf(each) == section; });
        const std::vector<Batcher::Switcher> ofSection(switchers.begin(), rest);
        switchers.erase(switchers.begin(), rest);
        Batcher::BatchNow(ofSection, section ? section->GetSceneObject() : *parent);
        co_await NextFrame();
    }
}

}  // namespace

void Batcher::BatchNow(const std::vector<Switcher>& rends, SceneObject& parent) {
    std::vector<MeshRenderer*> renderers;
    for (const Switcher& switcher : rends)
        if (switcher) Gather(switcher->GetSceneObject(), renderers);
    Merge(renderers, ShadowCasting::Off, parent);
    Merge(renderers, ShadowCasting::On, parent);
}

void Batcher::Batch(std::vector<Switcher> rends, SceneObject& parent) {
    if (AGame* game = AGame::Instance()) game->StartRoutine(BatchSections(std::move(rends), &parent));
}

}  // namespace Kelmar
