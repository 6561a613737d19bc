#include "game/playback/characters/BaseCharacterController.h"

#include "engine/core/TypeBuilder.h"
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
void BaseNonPlayerCharacterController::MarkForDeath() {
    _isMarkedForDeath = true;
    SignalMarkedForDeath.Dispatch();
}
bool BaseNonPlayerCharacterController::TryMarkForDeath() {
    if (!IsAwake() || _isMarkedForDeath) return false;
    MarkForDeath();
    return true;
}

// HitFx() is called before the damage, because it stops time only for characters that are still alive.
void BaseNonPlayerCharacterController::OnProjectileHit(const ProjectileHitInfo& hitInfo, bool& decrementPierce, bool& forceStopProjectile) {
    decrementPierce = forceStopProjectile = false;
    if (!IsAwake()) return;
    if (LevelFx* fx = LevelFx::Instance()) SpawnHitParticles(*fx, hitInfo);
    HitFx(hitInfo, hitInfo.IsHeadshot, hitInfo.Direction, IsAlive());
    if (IsAlive()) {
        deathGraphics->SetIsHeadshot(hitInfo.IsHeadshot);
        if (ApplyDamage(hitInfo, hitInfo.IsHeadshot)) OnKilled();
        decrementPierce = true;
    }
    MarkForDeath();
    deathGraphics->OnBulletHit(hitInfo, hitInfo.IsHeadshot);
}
bool BaseNonPlayerCharacterController::ApplyDamage(const ProjectileHitInfo&, bool /*isHeadshot*/) {
    Die();
    return true;
}
void BaseNonPlayerCharacterController::SpawnHitParticles(LevelFx& fx, const ProjectileHitInfo& hitInfo) const {
    fx.SpawnBloodSplashFx(hitInfo);
}
void BaseNonPlayerCharacterController::HitFx(const ProjectileHitInfo& hitInfo, bool /*isHeadshot*/, Vec3 /*dir*/, bool isAlive) {
    using Items::Weapons::Runtime::HitType;
    hitFlash.Flash(hitInfo.FxType == HitType::Fire || hitInfo.FxType == HitType::Energy);
    if (auto* time = TimeScaleManager::Instance(); time && isAlive) time->HitStop();
}
void BaseNonPlayerCharacterController::OnExplosionHit() {
    if (!IsAlive()) return;
    Die();
    OnKilled();
    hitFlash.Flash(true);
    deathGraphics->Exploded();
}

}  // namespace Kelmar
