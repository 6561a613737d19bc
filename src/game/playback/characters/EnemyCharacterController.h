#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Routine.h"
#include "game/playback/characters/BaseCharacterController.h"
#include "game/playback/failure/PointOfFailure.h"

namespace Engine {
class Mesh;
class MeshHolder;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace Engine
namespace Kelmar::Items::Weapons {
class WeaponVisual;
}
namespace Kelmar::Items::Weapons::Runtime {
class ProjectileController;
class ProjectilePool;
}  // namespace Kelmar::Items::Weapons::Runtime
namespace Kelmar::Level {
struct EvaluatedFrame;
class Waypoint;
}  // namespace Kelmar::Level

namespace Kelmar {
class EnemyAimController;
class EnemySkinDefinition;

// An armed enemy. When he wakes up, he aims at the hero and may fire a shot that misses.
//
// Unless he is a boss, the enemy wears `forceSkin`. If `forceSkin` is null, he gets a random skin from the current world, or from
// `universalSkins` if the world has no skins for enemies.
class EnemyCharacterController : public BaseNonPlayerCharacterController {
public:
    static constexpr float AIM_TWEEN_DURATION = 0.05f, CHANCE_TO_SHOOT_AND_MISS = 0.5f;
    using Skins = std::vector<Engine::Ref<EnemySkinDefinition>>;
    using PredictionFunction = Engine::Callback<Level::EvaluatedFrame(float seconds)>;  // returns the hero's pose `seconds` from now

    static void Describe(Engine::TypeBuilder<EnemyCharacterController>& type);
    static void CheckWeapons(const Engine::Object& object, std::vector<std::string>& errors);  // reports missing or extra weaponObjects

    bool IsAwake() const override { return _isAwake; }
    void WakeUp() override;
    void Die() override;

    void ShootAtPlayerAndMiss(float delay);
    // Starts the death cam and fires one shot that kills the hero. interruptLevelPlaybackCallback is called when the shot arrives, just
    // before the hero dies. No shot is fired if this enemy or the hero is destroyed while the enemy takes aim.
    Engine::Routine ShootPlayer(PredictionFunction predictionFunction, Engine::Callback<void()> interruptLevelPlaybackCallback);

    // Marks a segment of the hero's path from which this enemy can be shot. Each segment is identified by its end waypoint.
    void MarkVisibleFromSegment(Level::Waypoint& segmentEndPoint);
    const std::vector<Engine::Ref<Level::Waypoint>>& SegmentsVisibleFrom() const { return _segmentsVisibleFrom; }
    Engine::Ref<Level::Waypoint> LastSegmentVisibleFrom() const;
    bool IsPartOfLoop() const { return _isPartOfLoop; }  // true if a segment was marked twice, for example on a looping path

    const Aiming::PointOfFailure* PointOfFailure() const { return HasPointOfFailure() ? &*_PointOfFailure : nullptr; }
    bool HasPointOfFailure() const { return _PointOfFailure && _PointOfFailure->Waypoint(); }
    void SetPointOfFailure(Level::Waypoint& waypoint, float localTime);
    void ClearPointOfFailure() { _PointOfFailure.reset(); }
    // Returns how often the casts of the PointOfFailurePreprocessor have hit the enemy, or a prop that would kill him. If a cast hits both
    // his head and his body, both hits count.
    int ExposureSampleCount() const { return _ExposureSampleCount; }
    void SetExposureSampleCount(int count) { _ExposureSampleCount = count; }

    void ApplySkin(const EnemySkinDefinition& skin);
    void RandomizeModel() { RandomizeModel(universalSkins); }
    void RandomizeModel(const Skins& skinSet);  // uses the random numbers of the level, so a rebuilt level looks the same
    void TestForceModel();                      // for tests: applies forceSkin, if it is set

protected:
    void OnWake() override;
    void OnStart() override;
    void OnFrame() override;
    void OnKilled() override;
    void HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Engine::Vec3 direction, bool wasAlive) override;

private:
    void OnWokenUp();
    void ApplyRandomSkin();
    Engine::Routine ShootAndMissRoutine(float delay);
    void ShootBehindHero();
    void ReplaceShieldWithWeapon();
    void PlayShootFx();
    void ShowHitBubble(Engine::Vec3 position, bool isHeadshot);
    bool IsShielding() const;
    Engine::SceneObject& ActiveWeaponObject() const;
    void SetWeaponMesh(Engine::Mesh& mesh);

    Engine::Ref<EnemyAimController> aimController;           // optional
    Engine::Ref<Items::Weapons::WeaponVisual> weaponVisual;  // optional
    Engine::Ref<Items::Weapons::Runtime::ProjectileController> projectileTemplate, projectileMissTemplate;
    Engine::Ref<Engine::Transform> projectileSpawnPoint;
    Engine::Ref<Engine::SkinnedRenderer> bodyRenderer;
    Engine::Ref<Engine::MeshHolder> headFilter;
    Engine::Ref<Engine::MeshRenderer> headRender;
    std::vector<Engine::Ref<Engine::SceneObject>> weaponObjects;  // indexed by EnemySkinDefinition::Weapons
    Skins universalSkins;
    Engine::Ref<EnemySkinDefinition> forceSkin;
    std::optional<Aiming::PointOfFailure> _PointOfFailure;
    int _ExposureSampleCount = 0;

    std::vector<Engine::Ref<Level::Waypoint>> _segmentsVisibleFrom;
    Engine::Ref<Items::Weapons::Runtime::ProjectilePool> _projectilePool, _projectileMissPool;
    bool _isPartOfLoop = false, _isAwake = false, _isShootingAtPlayerInProgress = false;
    float _alertness = 0;  // rises from 0 to 1 while the enemy wakes up
    int activeWeapon = 0, _lastHitShotId = 0;
    std::string _stance;  // see EnemySkinDefinition::Stance()
};

}  // namespace Kelmar
