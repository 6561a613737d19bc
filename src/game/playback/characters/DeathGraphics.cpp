#include "game/playback/characters/DeathGraphics.h"

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "game/flow/levels/SectionController.h"
#include "game/playback/characters/BossCharacterController.h"
#include "game/playback/effects/BlobShadow.h"
#include "game/playback/effects/LevelFx.h"
#include "game/utils/PhysicsUtils.h"

using namespace Engine;
using Kelmar::Items::Weapons::Runtime::HitType;

namespace Kelmar {
namespace {

void SetFalling(RigidBody& body, bool isFalling) {
    body.SetKinematic(!isFalling);
    body.SetUseGravity(isFalling);
    body.SetInterpolate(isFalling);
}
void SetFalling(const std::vector<Ref<RigidBody>>& bodies, bool isFalling) {
    for (const Ref<RigidBody>& body : bodies)
        if (body) SetFalling(*body, isFalling);
}
void SetActiveIfExists(const Ref<SceneObject>& object, bool isActive) {
    if (object) object->SetActive(isActive);
}

}  // namespace

void DeathGraphics::Describe(TypeBuilder<DeathGraphics>& type) {
    type.Base<Component>()
        .Field<&DeathGraphics::unparentOnDeath>("unparentOnDeath")
        .Field<&DeathGraphics::DropOnDeath>("DropOnDeath")
        .Field<&DeathGraphics::DropOnHeadshot>("DropOnHeadshot")
        .Field<&DeathGraphics::ApplyForceOnDeath>("ApplyForceOnDeath")
        .Field<&DeathGraphics::RagdollRigidbodies>("RagdollRigidbodies")
        .Field<&DeathGraphics::MyAnimator>("MyAnimator")
        .Field<&DeathGraphics::_limbAnimation>("limbs")
        .Field<&DeathGraphics::DisableOnDeath>("DisableOnDeath")
        .Field<&DeathGraphics::DestroyCompOnDeath>("DestroyCompOnDeath")
        .Field<&DeathGraphics::BulletForce>("BulletForce")
        .Field<&DeathGraphics::HeadSplat>("HeadSplat")
        .Field<&DeathGraphics::BodySplat>("BodySplat")
        .Field<&DeathGraphics::HeadNail>("HeadNail")
        .Field<&DeathGraphics::BodyNail>("BodyNail")
        .Field<&DeathGraphics::FireHit>("FireHit")
        .Field<&DeathGraphics::BulletHit>("BulletHit")
        .Field<&DeathGraphics::EnergyHit>("EnergyHit")
        .Field<&DeathGraphics::flyOut>("flyOut")
        .Field<&DeathGraphics::flyOutInitialSpeed>("flyOutInitialSpeed")
        .Field<&DeathGraphics::flyOutAccel>("flyOutAccel")
        .Field<&DeathGraphics::flyOutDuration>("flyOutDuration")
        .Field<&DeathGraphics::isPlayer>("isPlayer")
        .Field<&DeathGraphics::bossExplosion>("bossExplosion")
        .Field<&DeathGraphics::bossBigExplosion>("bossBigExplosion")
        .Field<&DeathGraphics::controller>("controller")
        .Field<&DeathGraphics::blobShadow>("blobShadow");
}
DeathGraphics::DeathGraphics() = default;
DeathGraphics::~DeathGraphics() = default;

void DeathGraphics::SetAlive(bool isAlive) {
    _isAlive = isAlive;
    if (MyAnimator) MyAnimator->SetEnabled(isAlive);
    if (_limbAnimation) _limbAnimation->SetEnabled(!isAlive);
}
void DeathGraphics::OnWake() { ResetState(); }
void DeathGraphics::ResetState() {
    SetAlive(true);
    SetFalling(DropOnDeath, false);
    SetFalling(DropOnHeadshot, false);
    SetFalling(RagdollRigidbodies, false);
    if (MyAnimator) MyAnimator->Reset();
    headShotted = false;
    died = false;
    if (!isPlayer) HideHitEffects();  // the player's character has no hit effects
}
void DeathGraphics::HideHitEffects() const {
    for (const Ref<SceneObject>& decal : {HeadSplat, BodySplat, HeadNail, BodyNail}) SetActiveIfExists(decal, false);
    for (const Ref<ParticleSystem>& particles : {FireHit, BulletHit, EnergyHit})
        if (particles) particles->GetSceneObject().SetActive(false);
}

// ---- Hits

void DeathGraphics::OnBulletHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool isHeadshot) {
    if (hitInfo.HitRigidbody) hitInfo.HitRigidbody->ApplyImpulse(hitInfo.Direction * BulletForce, hitInfo.Point);
    headShotted = isHeadshot;
    if (!isPlayer) ShowHit(hitInfo, isHeadshot);  // the player's character has no hit effects
}
void DeathGraphics::ShowHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool isHeadshot) {
    // Webs and nails stick to the body, the other projectiles show particles.
    switch (hitInfo.FxType) {
        case HitType::Web:
            ShowFx(BodySplat, HeadSplat, isHeadshot, hitInfo.Direction);
            break;
        case HitType::Nail:
            ShowFx(BodyNail, HeadNail, isHeadshot, hitInfo.Direction);
            break;
        case HitType::Bullet:
            PlayParticles(BulletHit, hitInfo.Point);
            break;
        case HitType::Energy:
            PlayParticles(EnergyHit, hitInfo.Point);
            break;
        case HitType::Fire:
            PlayParticles(FireHit, hitInfo.Point);
            break;
    }
}
void DeathGraphics::ShowFx(Ref<SceneObject> fxBody, Ref<SceneObject> fxHead, bool isHeadshot, Vec3 flightDirection) {
    const Ref<SceneObject>& decal = isHeadshot ? fxHead : fxBody;
    if (!decal) return;
    Transform& transform = decal->GetTransform();
    const Vec3 localDirection = transform.Parent()->VectorToLocal(-flightDirection);
    const Vec3 flattening{1, 0.3f, 1};  // keeps the decal from pointing steeply up or down
    transform.SetLocalRotation(Math::LookRotation(localDirection * flattening));
    decal->SetActive(true);
}
void DeathGraphics::PlayParticles(Ref<ParticleSystem> particles, Vec3 position) {
    if (!particles) return;
    particles->GetTransform().SetPosition(position);
    particles->GetSceneObject().SetActive(true);
    particles->Play();
}
void DeathGraphics::Exploded() { PlayParticles(FireHit, GetTransform().Position() + GetTransform().Up()); }

// ---- Death

void DeathGraphics::Die() {
    if (!_isAlive || died) return;  // a boss counts as alive until his big explosion, so also check `died`
    died = true;
    if (!GetSceneObject().IsActiveInHierarchy()) {  // an inactive character dies without effects
        SetAlive(false);
        return;
    }

    if (isPlayer) ShowPlayerDeath();
    DropObjects();
    if (bossExplosion) {
        MyAnimator->SetBool("BossDeath", true);
        StartRoutine(ExplodeBoss());
    } else {
        Collapse();
        for (const Physics::RigidbodyForcePreset& force : ApplyForceOnDeath) force.Apply();
    }

    RemoveObjects();
    if (flyOut) StartRoutine(FlyOutRoutine());
    if (blobShadow && !Data::SaveData::AppData().ShadowsOn()) ShowBlobShadow();
}
void DeathGraphics::ShowPlayerDeath() const {
    if (LevelFx* fx = LevelFx::Instance()) fx->SpawnOwBubble(GetTransform().Position() + GetTransform().Up());
}
void DeathGraphics::RemoveObjects() const {
    for (const Ref<SceneObject>& object : DisableOnDeath) SetActiveIfExists(object, false);
    for (const Ref<Component>& component : DestroyCompOnDeath) Destroy(component);
}
void DeathGraphics::DropObjects() {
    // Detach the dropped objects from the character, so that they no longer follow him.
    const Ref<Transform> section = GetParentForUnparenting();
    if (unparentOnDeath) GetTransform().SetParent(section);
    Drop(DropOnDeath, section);
    if (headShotted) Drop(DropOnHeadshot, section);
}
void DeathGraphics::ShowBlobShadow() {
    blobShadow->GetSceneObject().SetActive(true);
    blobShadow->SetEnabled(true);
}
// Lets the body fall over, and stops the character's animator.
void DeathGraphics::Collapse() {
    SetFalling(RagdollRigidbodies, true);
    SetAlive(false);
}
void DeathGraphics::Drop(const Bodies& bodies, Ref<Transform> parent) {
    for (const Ref<RigidBody>& body : bodies) {
        if (!body) continue;
        SetFalling(*body, true);
        body->GetTransform().SetParent(parent);
    }
}
Ref<Transform> DeathGraphics::GetParentForUnparenting() const {
    const auto* section = GetSceneObject().FindUpwards<Section::SectionController>(true);
    return section ? Ref<Transform>(&section->GetTransform()) : Ref<Transform>();
}

Routine DeathGraphics::FlyOutRoutine() {
    float speed = flyOutInitialSpeed;
    for (float elapsed = 0; elapsed < flyOutDuration; elapsed += Time::Delta()) {
        if (!flyOut) co_return;
        flyOut->SetPosition(flyOut->Position() + Vec3(0, speed * Time::Delta(), 0));
        speed += flyOutAccel * Time::Delta();
        co_await NextFrame{};
    }
    if (flyOut) Destroy(Ref<Object>(&flyOut->GetSceneObject()));
}

static void PlayExplosionSound(Transform& source) {
    AudioManager::Play("explosion_barrel", {.Position = SoundPosition::Following(&source)});
}
void DeathGraphics::ExplodeAndShakeBoss(Vec3 originalPosition) {
    constexpr float ExplosionSpread = 1.5f, BossShakeDistance = 0.3f;
    constexpr bool Burns = false;
    Transform& explosion = bossExplosion->GetTransform();
    explosion.SetLocalPosition((RandomPointInSphere(GlobalRandom()) + Vec3(0, 1, 0)) * ExplosionSpread);
    bossExplosion->Play();
    controller->GetTransform().SetPosition(originalPosition + RandomPointInSphere(GlobalRandom()) * BossShakeDistance);
    controller->HitFlash().Flash(Burns);
    PlayExplosionSound(explosion);
}

Routine DeathGraphics::ExplodeBoss() {
    constexpr int SmallExplosionCount = 13, CameraShakeCount = 3;
    constexpr double SmallExplosionSeconds = 0.16, CameraShakeSeconds = 0.2, FinalPauseSeconds = 2.5;
    constexpr float NormalTimeScale = 1;  // set again after each small explosion, to end slow motion

    // Shake the boss in a series of small explosions.
    Transform& boss = controller->GetTransform();
    const Vec3 originalPosition = boss.Position();
    Time::SetScale(NormalTimeScale);
    for (int i = 0; i < SmallExplosionCount; ++i) {
        ExplodeAndShakeBoss(originalPosition);
        co_await Seconds(SmallExplosionSeconds);
        Time::SetScale(NormalTimeScale);
    }

    // Let the boss fall over in a big explosion.
    if (bossBigExplosion) bossBigExplosion->Play();
    boss.SetPosition(originalPosition);  // undoes the shaking
    Collapse();
    PlayExplosionSound(boss);
    for (int i = 0; i < CameraShakeCount; ++i) {
        if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
        co_await Seconds(CameraShakeSeconds);
    }
    co_await Seconds(FinalPauseSeconds);
    controller->FinishedDying();
}

}  // namespace Kelmar
