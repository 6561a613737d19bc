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
        Ref<Transform> point;
        if (!attachment.Template || !_AttachmentPointsMapping->TryGetAttachmentPointByID(attachment.AttachmentPointID, point)) continue;
        SceneObject& spawned = *Instantiate(attachment.Template, point);
        SetUpAttachment(spawned);
        _spawnedAttachments.emplace_back(&spawned);
        AddFireEvents(attachment, spawned.Get<WeaponVisual>());
    }
}
void WeaponDisplay::SetUpAttachment(SceneObject& attachment) const {
    std::vector<SkinnedRenderer*> skinned;
    attachment.GetAllInTree(skinned, true);
    for (SkinnedRenderer* renderer : skinned) _AttachmentPointsMapping->AttachSkinnedRendererToBones(*renderer);
    SceneObjectExtensions::SetLayer(attachment, _OffscreenRender ? Layers::Find("Offscreen") : GetSceneObject().Layer(), true);
    std::vector<BoxCollider*> colliders;
    attachment.GetAllInTree(colliders, true);
    for (BoxCollider* collider : colliders)
        for (const Ref<BoxCollider>& owner : _OwnerColliders)
            if (owner) IgnoreCollisions(*collider, *owner);
}
void WeaponDisplay::AddFireEvents(const WeaponAttachment& attachment, Ref<Weapons::WeaponVisual> visual) {
    for (const WeaponFireEvent& event : attachment.WeaponFireEvents)
        _weaponSequence.push_back({visual, ToNullable(event.AnimatorTrigger), EvaluateField(event.SignalToDispatch)});
    if (visual && attachment.WeaponFireEvents.empty()) _weaponSequence.push_back({visual, {}, {}});
}

void WeaponDisplay::ApplyActiveSkin() {
    constexpr int ANIM = Animator::Hash("Anim");
    if (_SelectScreenAnimator) _SelectScreenAnimator->SetTrigger(ANIM);
    const WeaponItem* weapon = LinkedItem();
    if (!weapon) return;
    for (const Ref<SceneObject>& attachment : _spawnedAttachments)
        if (auto* visual = attachment ? attachment->Get<WeaponVisual>() : nullptr) visual->ApplySkin(weapon->ActiveSkin(), false, useLODs);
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
