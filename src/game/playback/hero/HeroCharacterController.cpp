#include "game/playback/hero/HeroCharacterController.h"

#include "engine/audio/AudioManager.h"
#include "engine/motion/SoftBoneChain.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Transform.h"
#include "framework/data/Variables.h"
#include "game/flow/states/GameState.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/DeathGraphics.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/effects/SmokeTrail.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/waypoints/EvaluatedFrame.h"
#include "game/playback/weapons/WeaponController.h"

using namespace Engine;

namespace Kelmar::Characters::Hero {

void HeroCharacterController::Describe(TypeBuilder<HeroCharacterController>& type) {
    type.Base<BaseCharacterController>()
        .Field<&HeroCharacterController::aimLaser>("aimLaser")
        .Field<&HeroCharacterController::rootTransform>("rootTransform")
        .Field<&HeroCharacterController::yawRotationTransform>("yawRotationTransform")
        .Field<&HeroCharacterController::pitchRollRotationTransform>("pitchRollRotationTransform")
        .Field<&HeroCharacterController::leftHandTransform>("leftHandTransform")
        .Field<&HeroCharacterController::rightHandTransform>("rightHandTransform")
        .Field<&HeroCharacterController::capeRoot>("capeRoot")
        .Field<&HeroCharacterController::heroAnimator>("heroAnimator")
        .Field<&HeroCharacterController::moveSpeed>("moveSpeed")
        .Field<&HeroCharacterController::acceleration>("acceleration")
        .Field<&HeroCharacterController::aimSequenceFadeSeconds>("aimSequenceFadeSeconds")
        .Field<&HeroCharacterController::goParticles>("goParticles")
        .Field<&HeroCharacterController::WeaponController>("WeaponController");
}

bool HeroCharacterController::IsAiming() const { return aimLaser->CurrentOpacity() > 0; }
float HeroCharacterController::MoveSpeed() const { return moveSpeed->Value(); }
float HeroCharacterController::Acceleration() const { return acceleration->Value(); }
float HeroCharacterController::AimSequenceFadeSeconds() const { return aimSequenceFadeSeconds->Value(); }

void HeroCharacterController::OnStart() {
    ResetState();
    Gameplay::GameState::SignalGameStateChanged().AddListener({this, &HeroCharacterController::OnGameStateChanged});
}
void HeroCharacterController::OnGameStateChanged(Gameplay::IGameState& state) {
    if (&state == &Gameplay::GameState::Playing() && goParticles) goParticles->Play();
}

void HeroCharacterController::ApplyFrame(const Level::EvaluatedFrame& frame, bool isIngame) {
    rootTransform->SetPosition(frame.WorldPosition);
    yawRotationTransform->SetLocalRotation(glm::inverse(rootTransform->Rotation()) * frame.YawRotation);
    pitchRollRotationTransform->SetLocalRotation(frame.PitchRollRotation);

    if (isIngame) AnimateMovement(frame);
    UpdateLaser(frame);
    if (isIngame) heroAnimator->ApplyAimDirection(aimLaser->GetWorldAimDirection(), frame.AimIntensity);  // needs the updated laser
}
void HeroCharacterController::UpdateLaser(const Level::EvaluatedFrame& frame) {
    aimLaser->SetOpacity(frame.AimIntensity);
    const bool isVisible = frame.AimIntensity > 0;
    if (!isVisible) return;  // a hidden laser keeps its last raycast, which the remaining shots of a burst may still use
    aimLaser->SetRotation(frame.AimRotation);
    aimLaser->UpdateRaycast();
    const bool canFire = WeaponController->AmmoRemaining() > 0;
    aimLaser->UpdateColor(canFire ? WeaponController->PierceCount() : 0);
}
void HeroCharacterController::AnimateMovement(const Level::EvaluatedFrame& frame) {
    // The animator needs the velocity in the local space of the root, tilted by the pitch.
    const Vec3 heading = rootTransform->DirectionToLocal(yawRotationTransform->Forward());
    const float pitch = Math::ToEuler(yawRotationTransform->Rotation()).x;
    const Quat pitchRotation = Math::FromEuler({pitch, 0, 0});
    const Vec3 velocity = heading * frame.DirectionSign * frame.Speed;
    heroAnimator->ApplyVelocity(pitchRotation * velocity);
    heroAnimator->SetFloat(HeroAnimator::PACE, frame.RunAnimationSpeed);
    // The hero stretches while he aims in the middle of a somersault, so that the weapon is clear of his legs.
    heroAnimator->SetFloat(HeroAnimator::TUCK, frame.Tuck * (1 - frame.AimIntensity));
}

void HeroCharacterController::Die() {
    BaseCharacterController::Die();
    aimLaser->SetOpacity(0);
    if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
    AudioManager::Play("player_hit", {.Position = SoundPosition::Following(&GetTransform())});
}

void HeroCharacterController::ResetState() {
    constexpr float NoFade = 0, NoAim = 0;
    const Quat noRotation(1, 0, 0, 0);
    if (!IsAlive()) {  // the hero's fall has moved his body
        heroAnimator->GetTransform().SetLocalPosition(Vec3(0));
        heroAnimator->GetTransform().SetLocalRotation(noRotation);
    }
    BaseCharacterController::ResetState();
    WeaponController->ResetState();
    RemoveWeaponSmoke();  // otherwise, the smoke would stretch back to the place where the hero died

    yawRotationTransform->SetLocalRotation(noRotation);
    pitchRollRotationTransform->SetLocalRotation(noRotation);
    aimLaser->SetOpacity(0);
    heroAnimator->SetUpperBodyAnimInProgress(false, NoFade);  // the hero's death may have interrupted a reload
    heroAnimator->ApplyAimDirection(Vec3(0), NoAim);
    capeRoot->ResetToRest();
}
void HeroCharacterController::RemoveWeaponSmoke() {
    constexpr bool IncludeInactive = true;
    std::vector<SmokeTrail*> smokeTrails;
    GetSceneObject().GetAllInTree(smokeTrails, IncludeInactive);
    for (SmokeTrail* trail : smokeTrails) trail->Stop();
}

}  // namespace Kelmar::Characters::Hero
