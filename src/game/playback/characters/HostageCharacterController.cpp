#include "game/playback/characters/HostageCharacterController.h"

#include "engine/core/TypeBuilder.h"
#include "engine/motion/Animator.h"
#include "engine/render/Mesh.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/SceneObject.h"
#include "framework/data/RandomHelper.h"
#include "game/flow/manager/GameplayManager.h"

using namespace Engine;

namespace Kelmar {

void HostageCharacterController::Describe(TypeBuilder<HostageCharacterController>& type) {
    type.Base<BaseNonPlayerCharacterController>()
        .Field<&HostageCharacterController::helpBubble>("helpBubble")
        .Field<&HostageCharacterController::heartBubble>("heartBubble")
        .Field<&HostageCharacterController::dizzyStars>("dizzyStars")
        .Field<&HostageCharacterController::animator>("animator")
        .Field<&HostageCharacterController::meshVariants>("meshVariants")
        .Field<&HostageCharacterController::charRenderer>("charRenderer");
}
void HostageCharacterController::OnStart() {
    helpBubble->SetActive(!_isSaved);
    heartBubble->SetActive(_isSaved);
    charRenderer->SetMesh(Orvik::Utils::RandomHelper::RandomItem(meshVariants));
}

void HostageCharacterController::OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) {
    usesPierce = stopsProjectile = false;
    if (!_isSaved) BaseNonPlayerCharacterController::OnProjectileHit(hitInfo, usesPierce, stopsProjectile);
}
void HostageCharacterController::OnKilled() {
    BaseNonPlayerCharacterController::OnKilled();
    if (GameplayManager()) GameplayManager()->SignalHostageDown.Dispatch(*this);
    helpBubble->SetActive(false);
    heartBubble->SetActive(false);
    if (dizzyStars) dizzyStars->SetActive(true);
}
void HostageCharacterController::SaveHostage() {
    if (!IsAlive()) return;
    _isSaved = true;
    helpBubble->SetActive(false);
    heartBubble->SetActive(true);
    animator->SetTrigger("Saved");
}

}  // namespace Kelmar
