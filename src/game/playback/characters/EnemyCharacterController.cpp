#include "game/playback/characters/EnemyCharacterController.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tweens.h"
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

constexpr float PredictionSeconds = 0.2f;
constexpr bool IgnoreCollisions = true;
constexpr double FireNow = -1;

// Returns the hero's predicted position, or the current one if the path ends before that time.
Vec3 PredictHero(const EnemyCharacterController::PredictionFunction& predict, const Characters::Hero::HeroCharacterController& hero) {
    const Level::EvaluatedFrame frame = predict(PredictionSeconds);
    return frame.DirectionSign == 0 ? hero.GetTransform().Position() : frame.WorldPosition;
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

void EnemyCharacterController::OnWake() {
    BaseNonPlayerCharacterController::OnWake();
    auto& pools = Orvik::Core::AGame::RequiredService<ProjectilePools>();
    _projectilePool = &pools.GetPoolByTemplate(projectileTemplate);
    _projectileMissPool = &pools.GetPoolByTemplate(projectileMissTemplate);
    for (const Ref<SceneObject>& weapon : weaponObjects) weapon->SetActive(false);
    if (IsBoss()) return;
    const auto* world = GameplayManager() ? GameplayManager()->CurrentWorldSkin() : nullptr;
    if (forceSkin)
        ApplySkin(*forceSkin);
    else
        RandomizeModel(world && !world->EnemySkinSet().empty() ? world->EnemySkinSet() : universalSkins);
}
// Sets the stance that suits his weapon. In OnWake() this would be too early, as DeathGraphics resets the animator when it wakes.
void EnemyCharacterController::OnStart() {
    if (auto* animator = bodyRenderer ? bodyRenderer->Get<Animator>() : nullptr) animator->SetInteger("Weapon", activeWeapon);
}
void EnemyCharacterController::OnFrame() {
    const auto* hero = GameplayManager() ? GameplayManager()->Hero() : nullptr;
    if (hero && aimController && !_isShootingAtPlayerInProgress) aimController->AimAtPoint(hero->GetTransform().Position(), _alertness);
}

// ---- Look

void EnemyCharacterController::ApplySkin(const EnemySkinDefinition& skin) {
    bodyRenderer->SetMesh(skin.BodyMesh());
    bodyRenderer->SetMaterial(skin.Material());
    headFilter->SetMesh(skin.HeadMesh());
    headRender->SetMaterial(skin.Material());
    ActiveWeaponObject().SetActive(false);
    activeWeapon = static_cast<int>(skin.Weapon());
    ActiveWeaponObject().SetActive(!IsShielding());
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
    Tweens::Run(*this, _alertness, 1, 1 / 3.f, [this](float alertness) { _alertness = alertness; })
        .SetEase(Ease::InOutCubic)
        .SetDelay(GlobalRandom().Range(0.02f, 0.08f))
        .SetUnscaled()
        .OnComplete({this, &EnemyCharacterController::OnWokenUp});
}
void EnemyCharacterController::OnWokenUp() {
    if (IsAlive() && RandomHelper::GlobalRng().NextFloat() <= CHANCE_TO_SHOOT_AND_MISS)
        ShootAtPlayerAndMiss(RandomHelper::GlobalRng().NextFloat(0.1f, 0.5f));
}
void EnemyCharacterController::OnKilled() {
    BaseNonPlayerCharacterController::OnKilled();
    KelmarGame::EventAggregator().Trigger(Events::EventEnemyKilled{.Enemy = this});
}
void EnemyCharacterController::HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Vec3 dir, bool isAlive) {
    const bool isSameShot = hitInfo.ShotId == _lastHitShotId;
    _lastHitShotId = hitInfo.ShotId;
    if (isSameShot) return;  // a shot may hit head and body, but its effects are shown once
    BaseNonPlayerCharacterController::HitFx(hitInfo, isHeadshot, dir, isAlive);
    LevelFx* fx = LevelFx::Instance();
    if (!isAlive || !fx) return;
    if (!isHeadshot) return fx->SpawnHitBubble(hitInfo.Point + dir);
    fx->SpawnHeadShotBubble(hitInfo.Point + dir);
    AudioManager::Play("headshot", {.Volume = 2, .Position = SoundPosition::Following(&GetTransform())});
}

// ---- Shots

void EnemyCharacterController::PlayShootFx() {
    if (weaponVisual) weaponVisual->OnShoot({}, projectileSpawnPoint);
}

void EnemyCharacterController::ShootAtPlayerAndMiss(float delay) { StartRoutine(ShootAndMissRoutine(delay)); }
Routine EnemyCharacterController::ShootAndMissRoutine(float delay) {
    for (;; co_await NextFrame{}) {
        if (_isShootingAtPlayerInProgress || !IsAlive() || IsShielding()) co_return;
        if (delay <= 0) break;
        delay -= TimeScaleManager::DeltaTime();
    }
    const auto* hero = GameplayManager() ? GameplayManager()->Hero() : nullptr;
    auto* playback = hero ? GameplayManager()->Playback() : nullptr;
    if (!playback) co_return;
    PlayShootFx();
    constexpr float MaxDistance = 20;
    const Vec3 heroPosition = hero->GetTransform().Position();
    const Vec3 heroMovement = PredictHero({playback, &Level::LevelSequencePlayback::PredictStateInSeconds}, *hero) - heroPosition;
    const Vec3 target = heroPosition - heroMovement * GlobalRandom().Range(1.f, 1.2f);  // behind the running hero
    const Vec3 muzzle = projectileSpawnPoint->Position();
    ProjectileController& shot = _projectileMissPool->SpawnProjectile(muzzle, Math::LookRotation(target - muzzle));
    shot.PlayShootSound();
    shot.StartRoutine(shot.FlightRoutine(MaxDistance, ProjectileController::SPEED, IgnoreCollisions, {}, FireNow));
}

Routine EnemyCharacterController::ShootPlayer(PredictionFunction predictionFunction, Callback<void()> interruptLevelPlaybackCallback) {
    constexpr float FlightSeconds = 0.15f;
    const Ref<EnemyCharacterController> self = this;  // the level may be unloaded while this routine runs
    const Ref<Characters::Hero::HeroCharacterController> hero = GameplayManager()->Hero();
    _isShootingAtPlayerInProgress = true;
    KelmarGame::EventAggregator().Trigger(Events::EventDeathCamStart{});
    if (IsShielding()) {  // his weapon was hidden while he held the shield
        aimController->LowerShield();
        ActiveWeaponObject().SetActive(true);
    }
    const Vec3 heroPosition = PredictHero(predictionFunction, *hero);
    const Vec3 target = heroPosition + Vec3(0, 1, 0);
    if (aimController) co_await aimController->TweenAimToPoint(heroPosition, AIM_TWEEN_DURATION);  // aims from feet to feet
    if (!self || !hero) co_return;

    PlayShootFx();
    const Vec3 muzzle = projectileSpawnPoint->Position();
    const float distance = glm::distance(muzzle, target);
    ProjectileController& shot = _projectilePool->SpawnProjectile(muzzle, Math::LookRotation(target - muzzle));
    shot.PlayShootSound();
    const auto onHit = [interruptLevelPlaybackCallback, hero] {
        interruptLevelPlaybackCallback();
        if (hero) hero->Die();
    };
    co_await shot.StartRoutine(shot.FlightRoutine(distance, distance / FlightSeconds, IgnoreCollisions, onHit, FireNow));
    co_await RealSeconds(0.1);
}

// ---- Visibility from the path

void EnemyCharacterController::MarkVisibleFromSegment(Level::Waypoint& segmentEndPoint) {
    const bool isMarked = std::ranges::find(_segmentsVisibleFrom, Ref(&segmentEndPoint)) != _segmentsVisibleFrom.end();
    if (isMarked)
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
