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

void SetFalling(RigidBody& body, bool falling) {
    body.SetKinematic(!falling);
    body.SetUseGravity(falling);
    body.SetInterpolate(falling);
}
void SetActive(const Ref<SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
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

void DeathGraphics::SetAlive(bool alive) {
    _isAlive = alive;
    if (MyAnimator) MyAnimator->SetEnabled(alive);
    if (_limbAnimation) _limbAnimation->SetEnabled(!alive);
}
void DeathGraphics::OnWake() { ResetState(); }
void DeathGraphics::ResetState() {
    SetAlive(true);
    for (const Bodies* bodies : {&DropOnDeath, &DropOnHeadshot, &RagdollRigidbodies})
        for (const Ref<RigidBody>& body : *bodies)
            if (body) SetFalling(*body, false);
    if (MyAnimator) MyAnimator->Reset();
    headShotted = died = false;
    if (isPlayer) return;
    for (const Ref<SceneObject>& decal : {HeadSplat, BodySplat, HeadNail, BodyNail}) SetActive(decal, false);
    for (const Ref<ParticleSystem>& particles : {FireHit, BulletHit, EnergyHit})
        if (particles) particles->GetSceneObject().SetActive(false);
}

// ---- Hits

void DeathGraphics::OnBulletHit(const Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool headShot) {
    if (hitInfo.HitRigidbody) hitInfo.HitRigidbody->ApplyImpulse(hitInfo.Direction * BulletForce, hitInfo.Point);
    headShotted = headShot;
    if (isPlayer) return;
    switch (hitInfo.FxType) {
        case HitType::Web:
            return ShowFx(BodySplat, HeadSplat, headShot, hitInfo.Direction);
        case HitType::Nail:
            return ShowFx(BodyNail, HeadNail, headShot, hitInfo.Direction);
        case HitType::Bullet:
            return PlayParticles(BulletHit, hitInfo.Point);
        case HitType::Energy:
            return PlayParticles(EnergyHit, hitInfo.Point);
        case HitType::Fire:
            return PlayParticles(FireHit, hitInfo.Point);
    }
}
void DeathGraphics::ShowFx(Ref<SceneObject> fxBody, Ref<SceneObject> fxHead, bool headShot, Vec3 flightDirection) {
    const Ref<SceneObject>& decal = headShot ? fxHead : fxBody;
    if (!decal) return;
    Transform& transform = decal->GetTransform();
    const Vec3 flattening{1, 0.3f, 1};  // a decal that points steeply upwards would be hidden inside the body
    transform.SetLocalRotation(Math::LookRotation(transform.Parent()->VectorToLocal(-flightDirection) * flattening));
    decal->SetActive(true);
}
void DeathGraphics::PlayParticles(Ref<ParticleSystem> particle, Vec3 position) {
    if (!particle) return;
    particle->GetTransform().SetPosition(position);
    particle->GetSceneObject().SetActive(true);
    particle->Play();
}
void DeathGraphics::Exploded() { PlayParticles(FireHit, GetTransform().Position() + GetTransform().Up()); }

// ---- Death

void DeathGraphics::Die() {
    if (!_isAlive || died) return;
    died = true;
    if (!GetSceneObject().IsActiveInHierarchy()) return SetAlive(false);  // an inactive character dies without effects
    LevelFx* fx = LevelFx::Instance();
    if (isPlayer && fx) {
        fx->SpawnOwBubble(GetTransform().Position() + GetTransform().Up());
        fx->ShakeCamera();
    }
    const Ref<Transform> section = GetParentForUnparenting();
    if (unparentOnDeath) GetTransform().SetParent(section);
    Drop(DropOnDeath, section);
    if (headShotted) Drop(DropOnHeadshot, section);

    if (bossExplosion) {
        MyAnimator->SetBool("BossDeath", true);
        StartRoutine(ExplodeBoss());
    } else {
        Collapse();
        for (const Physics::RigidbodyForcePreset& force : ApplyForceOnDeath) force.Apply();
    }
    for (const Ref<SceneObject>& object : DisableOnDeath) SetActive(object, false);
    for (const Ref<Component>& component : DestroyCompOnDeath) Destroy(component);
    if (flyOut) StartRoutine(FlyOutRoutine());
    if (blobShadow && !Data::SaveData::AppData().ShadowsOn()) {
        blobShadow->GetSceneObject().SetActive(true);
        blobShadow->SetEnabled(true);
    }
}
void DeathGraphics::Collapse() {
    for (const Ref<RigidBody>& body : RagdollRigidbodies)
        if (body) SetFalling(*body, true);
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
    for (float t = 0; t < flyOutDuration; t += Time::Delta()) {
        if (!flyOut) co_return;
        flyOut->SetPosition(flyOut->Position() + Vec3(0, speed * Time::Delta(), 0));
        speed += flyOutAccel * Time::Delta();
        co_await NextFrame{};
    }
    if (flyOut) Destroy(Ref<Object>(&flyOut->GetSceneObject()));
}

Routine DeathGraphics::ExplodeBoss() {
    constexpr int SmallExplosions = 13;
    const auto playExplosion = [](Transform& source) {
        AudioManager::Play("explosion_barrel", {.Position = SoundPosition::Following(&source)});
    };
    Transform& character = controller->GetTransform();
    const Vec3 position = character.Position();
    Time::SetScale(1);
    for (int i = 0; i < SmallExplosions; ++i) {
        Transform& blast = bossExplosion->GetTransform();
        blast.SetLocalPosition((RandomPointInSphere(GlobalRandom()) + Vec3(0, 1, 0)) * 1.5f);
        bossExplosion->Play();
        character.SetPosition(position + RandomPointInSphere(GlobalRandom()) * 0.3f);
        controller->HitFlash().Flash(false);
        playExplosion(blast);
        co_await Seconds(0.16);
        Time::SetScale(1);
    }
    if (bossBigExplosion) bossBigExplosion->Play();
    character.SetPosition(position);  // the shaking must not make him fall off his roof
    Collapse();
    playExplosion(character);
    for (int i = 0; i < 3; ++i) {
        if (LevelFx* fx = LevelFx::Instance()) fx->ShakeCamera();
        co_await Seconds(0.2);
    }
    co_await Seconds(2.5);
    controller->FinishedDying();
}

}  // namespace Kelmar
