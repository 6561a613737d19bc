#include "game/playback/characters/BaseCharacterController.h"

#include "engine/core/TypeBuilder.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/characters/DeathGraphics.h"
#include "game/playback/effects/LevelFx.h"

using namespace Engine;
using Kelmar::Entities::TimeScale::TimeScaleManager;

namespace Kelmar {

void BaseCharacterController::Describe(TypeBuilder<BaseCharacterController>& type) {
    type.Base<Component>().Field<&BaseCharacterController::deathGraphics>("deathGraphics");
}
void BaseCharacterController::OnWake() { _gameplayManager = Orvik::Core::AGame::Service<Gameplay::GameplayManager>(); }
void BaseCharacterController::Die() {
    _isAlive = false;
    if (deathGraphics->IsAlive()) deathGraphics->Die();
}
void BaseCharacterController::ResetState() {
    _isAlive = true;
    deathGraphics->ResetState();
}

void BaseNonPlayerCharacterController::Describe(TypeBuilder<BaseNonPlayerCharacterController>& type) {
    type.Base<BaseCharacterController>().Field<&BaseNonPlayerCharacterController::hitFlash>("hitFlash");
}
void BaseNonPlayerCharacterController::OnWake() {
    BaseCharacterController::OnWake();
    std::vector<Renderer*> renderers;
    GetSceneObject().GetAllInTree(renderers, /*includeInactive=*/true);
    for (Renderer* renderer : renderers)
        if (renderer->HasHalo()) _haloRenderers.emplace_back(renderer);
}
void BaseNonPlayerCharacterController::Die() {
    BaseCharacterController::Die();
    // Hide the halo, so that defeated enemies no longer stand out.
    for (const Ref<Renderer>& renderer : _haloRenderers)
        if (renderer) renderer->HideHalo();
}
void BaseNonPlayerCharacterController::SetAimMark(Color color) const {
    for (const Ref<Renderer>& renderer : _haloRenderers)
        if (renderer) renderer->SetHaloRim(color);
}
void BaseNonPlayerCharacterController::MarkForDeath() {
    _isMarkedForDeath = true;
    SignalMarkedForDeath.Dispatch();
}
bool BaseNonPlayerCharacterController::TryMarkForDeath() {
    if (!IsAwake() || _isMarkedForDeath) return false;
    MarkForDeath();
    return true;
}

void BaseNonPlayerCharacterController::OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& usesPierce, bool& stopsProjectile) {
    usesPierce = false;
    stopsProjectile = false;
    if (!IsAwake()) return;

    // Show the hit, even if the character is already dead.
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnBloodSplashFx(hitInfo);
    const bool wasAlive = IsAlive();
    HitFx(hitInfo, hitInfo.IsHeadshot, hitInfo.Direction, wasAlive);

    usesPierce = wasAlive;  // the projectile flies through dead bodies without losing a pierce
    if (wasAlive) {
        deathGraphics->SetIsHeadshot(hitInfo.IsHeadshot);
        const bool isKilled = ApplyDamage(hitInfo, hitInfo.IsHeadshot);
        if (isKilled) OnKilled();
    }

    // Also mark a boss who has survived the hit. Otherwise, he would count as missed, and the hero would fail.
    MarkForDeath();
    deathGraphics->OnBulletHit(hitInfo, hitInfo.IsHeadshot);
}
bool BaseNonPlayerCharacterController::ApplyDamage(const ProjectileHitInfo&, bool /*isHeadshot*/) {
    Die();
    return true;
}
void BaseNonPlayerCharacterController::HitFx(const ProjectileHitInfo& hitInfo, bool /*isHeadshot*/, Vec3 /*direction*/, bool wasAlive) {
    using Items::Weapons::Runtime::HitType;
    const bool burns = hitInfo.FxType == HitType::Fire || hitInfo.FxType == HitType::Energy;
    hitFlash.Flash(burns);
    auto* timeScaleManager = TimeScaleManager::Instance();
    if (timeScaleManager && wasAlive) timeScaleManager->HitStop();
}
void BaseNonPlayerCharacterController::OnExplosionHit() {
    constexpr bool Burns = true;
    if (!IsAlive()) return;
    Die();
    OnKilled();
    hitFlash.Flash(Burns);
    deathGraphics->Exploded();
}

}  // namespace Kelmar
