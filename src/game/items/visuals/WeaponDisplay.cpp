#include "game/items/visuals/WeaponDisplay.h"

#include "engine/motion/Animator.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/SceneExtensions.h"
#include "game/items/visuals/WeaponVisual.h"
#include "game/playback/characters/AttachmentPointsMapping.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/weapons/WeaponController.h"
#include "game/utils/SignalHolder.h"

using namespace Engine;
using namespace Orvik::Utils;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Kelmar::Items::Weapons {

void WeaponDisplay::Describe(TypeBuilder<WeaponDisplay>& type) {
    type.Base<ItemDisplay>()
        .Field<&WeaponDisplay::_AttachmentPointsMapping>("_AttachmentPointsMapping")
        .Field<&WeaponDisplay::_WeaponController>("_WeaponController")
        .Field<&WeaponDisplay::_OwnerColliders>("_OwnerColliders")
        .Field<&WeaponDisplay::_SelectScreenAnimator>("_SelectScreenAnimator")
        .Field<&WeaponDisplay::_OffscreenRender>("_OffscreenRender")
        .Field<&WeaponDisplay::useLODs>("useLODs");
}

void WeaponDisplay::OnItemLinked(WeaponItem& weapon) {
    weapon.SignalActiveSkinChanged().AddListener({this, &WeaponDisplay::ApplyActiveSkin});
    SpawnAttachments(weapon.Definition());
    ApplyActiveSkin();
    if (_WeaponController) _WeaponController->Initialize(weapon);
}
void WeaponDisplay::OnItemWillUnlink(WeaponItem& weapon) {
    weapon.SignalActiveSkinChanged().RemoveListener({this, &WeaponDisplay::ApplyActiveSkin});
    for (const Ref<SceneObject>& attachment : _spawnedAttachments) Destroy(attachment);
    _spawnedAttachments.clear();
    _weaponSequence.clear();
}

void WeaponDisplay::SpawnAttachments(const WeaponDefinition& definition) {
    for (const WeaponAttachment& attachment : definition.AttachmentDefinitions()) {
        if (!attachment.Template) continue;
        Ref<Transform> attachmentPoint;
        if (!_AttachmentPointsMapping->TryGetAttachmentPointByID(attachment.AttachmentPointID, attachmentPoint)) continue;

        SceneObject& attachmentObject = *Instantiate(attachment.Template, attachmentPoint);
        SetUpAttachment(attachmentObject);
        _spawnedAttachments.emplace_back(&attachmentObject);
        AddFireEvents(attachment, attachmentObject.Get<WeaponVisual>());
    }
}
void WeaponDisplay::SetUpAttachment(SceneObject& attachment) const {
    // Let the weapon's skinned meshes follow the bones of the character.
    std::vector<SkinnedRenderer*> skinnedRenderers;
    attachment.GetAllInTree(skinnedRenderers, /*includeInactive=*/true);
    for (SkinnedRenderer* renderer : skinnedRenderers) _AttachmentPointsMapping->AttachSkinnedRendererToBones(*renderer);

    // The weapon has a halo only if the character has one.
    const auto* body = _AttachmentPointsMapping->Get<SkinnedRenderer>();
    std::vector<MeshRenderer*> renderers;
    attachment.GetAllInTree(renderers, /*includeInactive=*/true);
    for (MeshRenderer* renderer : renderers) renderer->SetHalo(body && body->HasHalo());

    const int layer = _OffscreenRender ? Layers::Find("Offscreen") : GetSceneObject().Layer();
    SceneObjectExtensions::SetLayer(attachment, layer, /*includeChildren=*/true);
    IgnoreCollisionsWithOwner(attachment);
}
void WeaponDisplay::IgnoreCollisionsWithOwner(const SceneObject& attachment) const {
    std::vector<BoxCollider*> weaponColliders;
    attachment.GetAllInTree(weaponColliders, /*includeInactive=*/true);
    for (BoxCollider* weaponCollider : weaponColliders)
        for (const Ref<BoxCollider>& ownerCollider : _OwnerColliders)
            if (ownerCollider) IgnoreCollisions(*weaponCollider, *ownerCollider);
}
void WeaponDisplay::AddFireEvents(const WeaponAttachment& attachment, Ref<Weapons::WeaponVisual> visual) {
    for (const WeaponFireEvent& event : attachment.WeaponFireEvents)
        _weaponSequence.push_back({visual, ToNullable(event.AnimatorTrigger), EvaluateField(event.SignalToDispatch)});

    // If the attachment has no fire events, a shot still plays the effects of `visual`.
    if (visual && attachment.WeaponFireEvents.empty()) _weaponSequence.push_back({visual, {}, {}});
}

void WeaponDisplay::ApplyActiveSkin() {
    constexpr int AnimTrigger = Animator::Hash("Anim");
    if (_SelectScreenAnimator) _SelectScreenAnimator->SetTrigger(AnimTrigger);

    const WeaponItem* weapon = LinkedItem();
    if (!weapon) return;

    for (const Ref<SceneObject>& attachment : _spawnedAttachments) {
        auto* visual = attachment ? attachment->Get<WeaponVisual>() : nullptr;
        if (visual) visual->ApplySkin(weapon->ActiveSkin(), /*isThumbnail=*/false, /*useLowDetailMesh=*/useLODs);
    }
}

void WeaponDisplay::PlayShootAnim(Ref<Transform> projectileTransform) {
    if (_weaponSequence.empty()) return;
    const std::size_t index = _currentWeaponSequenceIndex % _weaponSequence.size();
    const WeaponSequenceEntry entry = _weaponSequence[index];
    _currentWeaponSequenceIndex = (index + 1) % _weaponSequence.size();

    if (entry.WeaponVisual) entry.WeaponVisual->OnShoot(entry.SignalToDispatch, projectileTransform);
    if (entry.AnimatorTrigger) Characters::Hero::HeroAnimator::RequestAnimatorTrigger(*entry.AnimatorTrigger);
    if (entry.SignalToDispatch) entry.SignalToDispatch->Dispatch();
}

}  // namespace Kelmar::Items::Weapons
