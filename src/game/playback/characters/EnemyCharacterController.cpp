#include "game/playback/characters/EnemyCharacterController.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tweens.h"
#include "engine/physics/BoxCollider.h"
#include "engine/render/Mesh.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/RandomHelper.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/items/visuals/WeaponVisual.h"
#include "game/playback/characters/EnemyAimController.h"
#include "game/playback/characters/EnemySkinDefinition.h"
#include "game/playback/effects/LevelFx.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/LevelSequencePlayback.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/weapons/ProjectileController.h"
#include "game/playback/weapons/ProjectilePools.h"

using namespace Engine;
using Kelmar::Entities::TimeScale::TimeScaleManager;
using Kelmar::Items::Weapons::Runtime::ProjectileController;
using Kelmar::Items::Weapons::Runtime::ProjectilePools;
using Orvik::Utils::RandomHelper;

namespace Kelmar {
namespace {

constexpr float PredictionSeconds = 0.2f;  // enemies aim at the position that the hero will have after this time

// Returns the hero's position in the predicted frame, or his current position if the frame is empty.
Vec3 GetPredictedPosition(const Level::EvaluatedFrame& predictedFrame, const Characters::Hero::HeroCharacterController& hero) {
    const bool isFrameEmpty = predictedFrame.DirectionSign == 0;
    return isFrameEmpty ? hero.GetTransform().Position() : predictedFrame.WorldPosition;
}

ProjectileController& SpawnProjectile(Items::Weapons::Runtime::ProjectilePool& pool, Vec3 muzzle, Vec3 target) {
    ProjectileController& projectile = pool.SpawnProjectile(muzzle, Math::LookRotation(target - muzzle));
    projectile.PlayShootSound();
    return projectile;
}

// Lets the projectile fly straight through everything. onArrival is called when it has flown the distance.
RoutineHandle StartFlight(ProjectileController& projectile, float distance, float speed, Callback<void()> onArrival) {
    constexpr bool IgnoreCollisions = true;
    constexpr double FireNow = -1;
    return projectile.StartRoutine(projectile.FlightRoutine(distance, speed, IgnoreCollisions, std::move(onArrival), FireNow));
}

}  // namespace

void EnemyCharacterController::Describe(TypeBuilder<EnemyCharacterController>& type) {
    type.Base<BaseNonPlayerCharacterController>()
        .Field<&EnemyCharacterController::aimController>("aimController")
        .Field<&EnemyCharacterController::weaponVisual>("weaponVisual")
        .Field<&EnemyCharacterController::projectileTemplate>("projectileTemplate")
        .Field<&EnemyCharacterController::projectileMissTemplate>("projectileMissTemplate")
        .Field<&EnemyCharacterController::projectileSpawnPoint>("projectileSpawnPoint")
        .Field<&EnemyCharacterController::bodyRenderer>("bodyRenderer")
        .Field<&EnemyCharacterController::headFilter>("headFilter")
        .Field<&EnemyCharacterController::headRender>("headRender")
        .Field<&EnemyCharacterController::weaponObjects>("weaponObjects")
        .Field<&EnemyCharacterController::universalSkins>("universalSkins")
        .Field<&EnemyCharacterController::forceSkin>("forceSkin")
        .Field<&EnemyCharacterController::_PointOfFailure>("_PointOfFailure")
        .Field<&EnemyCharacterController::_ExposureSampleCount>("_ExposureSampleCount");
}

void EnemyCharacterController::CheckWeapons(const Object& object, std::vector<std::string>& errors) {
    const auto* enemy = Cast<EnemyCharacterController>(&object);
    if (!enemy || enemy->IsBoss()) return;  // a boss has his own weapon
    const std::size_t weaponCount = EnumNames(EnemySkinDefinition::Weapons()).size();
    if (enemy->weaponObjects.size() == weaponCount) return;
    errors.push_back("\"weaponObjects\" must list " + std::to_string(weaponCount) + " objects, one for each weapon of EnemySkinDefinition");
}

void EnemyCharacterController::OnWake() {
    BaseNonPlayerCharacterController::OnWake();
    auto& pools = Orvik::Core::AGame::RequiredService<ProjectilePools>();
    _projectilePool = &pools.GetPoolByTemplate(projectileTemplate);
    _projectileMissPool = &pools.GetPoolByTemplate(projectileMissTemplate);

    // Hide all weapons. ApplySkin() selects the weapon that belongs to the skin.
    for (const Ref<SceneObject>& weapon : weaponObjects) weapon->SetActive(false);
    if (IsBoss()) return;  // a boss has an outfit instead of a skin
    if (forceSkin)
        ApplySkin(*forceSkin);
    else
        ApplyRandomSkin();
}
void EnemyCharacterController::ApplyRandomSkin() {
    // If the world has its own enemy skins, use one of them.
    const auto* worldSkin = GameplayManager() ? GameplayManager()->CurrentWorldSkin() : nullptr;
    const bool hasWorldEnemySkins = worldSkin && !worldSkin->EnemySkinSet().empty();
    RandomizeModel(hasWorldEnemySkins ? worldSkin->EnemySkinSet() : universalSkins);
}
// Selects the poses for the enemy's weapon and skin. OnWake() would be too early, because DeathGraphics resets the animator in its own
// OnWake().
void EnemyCharacterController::OnStart() {
    auto* animator = bodyRenderer ? bodyRenderer->Get<Animator>() : nullptr;
    if (!animator) return;
    animator->SetInteger("Weapon", activeWeapon);
    if (!_stance.empty() && aimController && aimController->StandsFreely()) animator->Play(_stance);
}
void EnemyCharacterController::OnFrame() {
    if (!aimController || _isShootingAtPlayerInProgress) return;
    const auto* hero = GameplayManager() ? GameplayManager()->Hero() : nullptr;
    if (hero) aimController->AimAtPoint(hero->GetTransform().Position(), _alertness);
}

// ---- Skin

void EnemyCharacterController::ApplySkin(const EnemySkinDefinition& skin) {
    bodyRenderer->SetMesh(skin.BodyMesh());
    bodyRenderer->SetMaterial(skin.Material());
    headFilter->SetMesh(skin.HeadMesh());
    headRender->SetMaterial(skin.Material());
    ActiveWeaponObject().SetActive(false);
    activeWeapon = static_cast<int>(skin.Weapon());
    _stance = skin.Stance();
    if (skin.WeaponMesh()) SetWeaponMesh(*skin.WeaponMesh());
    ActiveWeaponObject().SetActive(!IsShielding());
}
void EnemyCharacterController::SetWeaponMesh(Mesh& mesh) {
    ActiveWeaponObject().Get<MeshHolder>()->SetMesh(&mesh);
    // The collider must enclose the whole mesh. Otherwise, a part of the dropped weapon would sink into the roof.
    ActiveWeaponObject().Get<BoxCollider>()->SetBox(mesh.LocalBounds());
}
void EnemyCharacterController::RandomizeModel(const Skins& skinSet) {
    const Ref<EnemySkinDefinition> skin =
        RandomHelper::RandomItem(skinSet, &Definitions::World::LevelSectionProvider::LevelGenerationRNG());
    if (skin) ApplySkin(*skin);
}
SceneObject& EnemyCharacterController::ActiveWeaponObject() const { return *weaponObjects.at(static_cast<std::size_t>(activeWeapon)); }
bool EnemyCharacterController::IsShielding() const { return aimController && aimController->IsShielding(); }
void EnemyCharacterController::TestForceModel() {
    if (forceSkin) ApplySkin(*forceSkin);
}

// ---- Waking up and being hit

void EnemyCharacterController::WakeUp() {
    if (std::exchange(_isAwake, true)) return;
    constexpr float FullAlertness = 1, DurationSeconds = 1 / 3.f, MinDelay = 0.02f, MaxDelay = 0.08f;
    Tweens::Run(*this, _alertness, FullAlertness, DurationSeconds, [this](float alertness) { _alertness = alertness; })
        .SetEase(Ease::InOutCubic)
        .SetDelay(GlobalRandom().Range(MinDelay, MaxDelay))
        .SetUnscaled()
        .OnComplete({this, &EnemyCharacterController::OnWokenUp});
}
void EnemyCharacterController::OnWokenUp() {
    constexpr float MinDelay = 0.1f, MaxDelay = 0.5f;
    if (!IsAlive()) return;
    const bool shouldShoot = RandomHelper::GlobalRng().NextFloat() <= CHANCE_TO_SHOOT_AND_MISS;
    if (shouldShoot) ShootAtPlayerAndMiss(RandomHelper::GlobalRng().NextFloat(MinDelay, MaxDelay));
}
void EnemyCharacterController::Die() {
    BaseNonPlayerCharacterController::Die();
    if (!IsBoss()) HitFlash().Recede();
}
void EnemyCharacterController::OnKilled() {
    BaseNonPlayerCharacterController::OnKilled();
    KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = this});
}
void EnemyCharacterController::HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Vec3 direction, bool wasAlive) {
    const bool isSameShot = hitInfo.ShotId == _lastHitShotId;
    _lastHitShotId = hitInfo.ShotId;
    if (isSameShot) return;  // a shot that hits both head and body shows its effects once

    BaseNonPlayerCharacterController::HitFx(hitInfo, isHeadshot, direction, wasAlive);
    if (wasAlive) ShowHitBubble(hitInfo.Point + direction, isHeadshot);
}
void EnemyCharacterController::ShowHitBubble(Vec3 position, bool isHeadshot) {
    LevelFx* fx = LevelFx::Instance();
    if (!fx) return;
    if (!isHeadshot) {
        fx->SpawnHitBubble(position);
        return;
    }
    fx->SpawnHeadShotBubble(position);
    AudioManager::Play("headshot", {.Volume = 2, .Position = SoundPosition::Following(&GetTransform())});
}

// ---- Shots

void EnemyCharacterController::PlayShootFx() {
    if (weaponVisual) weaponVisual->OnShoot({}, projectileSpawnPoint);
}

void EnemyCharacterController::ShootAtPlayerAndMiss(float delay) { StartRoutine(ShootAndMissRoutine(delay)); }
Routine EnemyCharacterController::ShootAndMissRoutine(float delay) {
    const auto canShoot = [this] { return !_isShootingAtPlayerInProgress && IsAlive() && !IsShielding(); };

    // Wait, but give up if the enemy can no longer shoot.
    while (delay > 0) {
        if (!canShoot()) co_return;
        delay -= TimeScaleManager::DeltaTime();
        co_await NextFrame{};
    }
    if (canShoot()) ShootBehindHero();
}
void EnemyCharacterController::ShootBehindHero() {
    if (!GameplayManager()) return;
    const auto* hero = GameplayManager()->Hero();
    auto* playback = GameplayManager()->Playback();
    if (!hero || !playback) return;
    PlayShootFx();

    // Aim behind the running hero, so that the shot misses.
    const Vec3 heroPosition = hero->GetTransform().Position();
    const Vec3 predictedPosition = GetPredictedPosition(playback->PredictStateInSeconds(PredictionSeconds), *hero);
    const Vec3 heroMovement = predictedPosition - heroPosition;
    const Vec3 target = heroPosition - heroMovement * GlobalRandom().Range(1.f, 1.2f);

    constexpr float MaxDistance = 20;
    const Callback<void()> noCallback;
    ProjectileController& projectile = SpawnProjectile(*_projectileMissPool, projectileSpawnPoint->Position(), target);
    StartFlight(projectile, MaxDistance, ProjectileController::SPEED, noCallback);
}

Routine EnemyCharacterController::ShootPlayer(PredictionFunction predictionFunction, Callback<void()> interruptLevelPlaybackCallback) {
    constexpr float FlightSeconds = 0.15f;
    constexpr double PauseAfterHitSeconds = 0.1;
    const Ref<EnemyCharacterController> self = this;  // the level may be unloaded while this routine runs
    const Ref<Characters::Hero::HeroCharacterController> hero = GameplayManager()->Hero();

    _isShootingAtPlayerInProgress = true;
    KelmarGame::EventAggregator().Trigger(Events::EventDeathCamStart{});
    if (IsShielding()) ReplaceShieldWithWeapon();

    const Level::EvaluatedFrame predictedFrame = predictionFunction(PredictionSeconds);
    const Vec3 heroChest = GetPredictedPosition(predictedFrame, *hero) + Vec3(0, 1, 0);
    if (aimController) co_await aimController->TweenAimToPoint(heroChest, AIM_TWEEN_DURATION);
    if (!self || !hero) co_return;

    // When the bullet arrives, stop the level and let the hero die.
    const auto onArrival = [interruptLevelPlaybackCallback, hero] {
        interruptLevelPlaybackCallback();
        if (hero) hero->Die();
    };

    // Shoot at the hero's chest.
    PlayShootFx();
    const Vec3 muzzle = projectileSpawnPoint->Position();
    const float distance = glm::distance(muzzle, heroChest);
    const float speed = distance / FlightSeconds;
    ProjectileController& bullet = SpawnProjectile(*_projectilePool, muzzle, heroChest);
    const RoutineHandle flight = StartFlight(bullet, distance, speed, onArrival);
    co_await flight;
    co_await RealSeconds(PauseAfterHitSeconds);
}
void EnemyCharacterController::ReplaceShieldWithWeapon() {
    aimController->LowerShield();
    ActiveWeaponObject().SetActive(true);  // the weapon is hidden while the enemy holds his shield
}

// ---- Visibility from the path

void EnemyCharacterController::MarkVisibleFromSegment(Level::Waypoint& segmentEndPoint) {
    const bool isAlreadyMarked = std::ranges::find(_segmentsVisibleFrom, Ref(&segmentEndPoint)) != _segmentsVisibleFrom.end();
    if (isAlreadyMarked)
        _isPartOfLoop = true;
    else
        _segmentsVisibleFrom.push_back(&segmentEndPoint);
}
Ref<Level::Waypoint> EnemyCharacterController::LastSegmentVisibleFrom() const {
    return _segmentsVisibleFrom.empty() ? Ref<Level::Waypoint>() : _segmentsVisibleFrom.back();
}
void EnemyCharacterController::SetPointOfFailure(Level::Waypoint& waypoint, float localTime) {
    _PointOfFailure.emplace(&waypoint, localTime);
}

}  // namespace Kelmar
