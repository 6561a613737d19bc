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
    const auto* body = object.Get<RigidBody>();
    if (body && !body->IsKinematic()) return true;
    return object.Get<Animator>() || object.Get<ClipAnimation>() || object.Get<Brindle::Framework::Core::Utilities::UpdateInEditorCore>();
}

// Returns true if the renderer can be merged without changing how its object looks: the renderer is enabled, the mesh has one part, and the
// material is opaque and used without overrides.
bool IsMergeable(const MeshRenderer& renderer) {
    if (!renderer.IsEnabled() || !renderer.PropertyOverrides().Values().IsEmpty()) return false;
    const auto* holder = renderer.Get<MeshHolder>();
    if (!holder || !holder->Mesh() || holder->Mesh()->PartCount() != 1) return false;
    const Ref<Material> material = renderer.Material();
    return material && material->Shader() && material->Shader()->Source().IsOpaque;
}

// Searches the object and all objects below it. Skips objects that are inactive or can move, with everything below them.
void CollectMergeableRenderers(const SceneObject& object, std::vector<MeshRenderer*>& results) {
    if (!object.IsActiveInHierarchy() || CanMove(object)) return;
    auto* renderer = object.Get<MeshRenderer>();
    if (renderer && IsMergeable(*renderer)) results.push_back(renderer);
    for (const Transform& child : object.GetTransform().Children()) CollectMergeableRenderers(child.GetSceneObject(), results);
}

// Merges the renderers with the given shadow mode into a new child of the parent.
void MergeByShadowMode(const std::vector<MeshRenderer*>& allRenderers, ShadowCasting shadowMode, SceneObject& parent) {
    std::vector<MeshRenderer*> renderers = allRenderers;
    std::erase_if(renderers, [shadowMode](const MeshRenderer* renderer) { return renderer->ShadowMode() != shadowMode; });
    if (renderers.empty()) return;

    auto& merger = SceneObject::Make("Batch", &parent.GetTransform()).Add<MeshMerger>();
    merger.AutoApply = false;
    merger.MarkMeshDynamic = false;
    merger.RendererSettings.CastShadows = shadowMode;
    for (const MeshRenderer* renderer : renderers) merger.EnqueueFilter(renderer->Get<MeshHolder>());
    merger.Apply(OnMergeAction::DisableRenderer);
}

const SectionController* FindSection(const Batcher::Switcher& switcher) {
    constexpr bool includeInactive = true;
    return switcher ? switcher->GetSceneObject().FindUpwards<SectionController>(includeInactive) : nullptr;
}

// Removes all switchers in the given section from the list, and returns them.
std::vector<Batcher::Switcher> TakeSwitchersInSection(std::vector<Batcher::Switcher>& switchers, const SectionController* section) {
    const auto isInSection = [&](const Batcher::Switcher& switcher) { return FindSection(switcher) == section; };
    const auto sectionEnd = std::stable_partition(switchers.begin(), switchers.end(), isInSection);
    std::vector<Batcher::Switcher> sectionSwitchers(switchers.begin(), sectionEnd);
    switchers.erase(switchers.begin(), sectionEnd);
    return sectionSwitchers;
}

// Merges one section per frame.
Routine BatchSections(std::vector<Batcher::Switcher> switchers, Ref<SceneObject> parent) {
    co_await NextFrame();
    while (parent && !switchers.empty()) {
        const SectionController* section = FindSection(switchers.front());
        const std::vector<Batcher::Switcher> sectionSwitchers = TakeSwitchersInSection(switchers, section);
        Batcher::BatchNow(sectionSwitchers, section ? section->GetSceneObject() : *parent);
        co_await NextFrame();
    }
}

}  // namespace

void Batcher::BatchNow(const std::vector<Switcher>& switchers, SceneObject& parent) {
    std::vector<MeshRenderer*> renderers;
    for (const Switcher& switcher : switchers)
        if (switcher) CollectMergeableRenderers(switcher->GetSceneObject(), renderers);
    MergeByShadowMode(renderers, ShadowCasting::Off, parent);
    MergeByShadowMode(renderers, ShadowCasting::On, parent);
}

void Batcher::Batch(std::vector<Switcher> switchers, SceneObject& parent) {
    if (AGame* game = AGame::Instance()) game->StartRoutine(BatchSections(std::move(switchers), &parent));
}

}  // namespace Kelmar
