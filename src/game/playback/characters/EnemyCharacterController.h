#pragma once
#include <optional>
#include <vector>

#include "engine/core/Routine.h"
#include "game/playback/characters/BaseCharacterController.h"
#include "game/playback/failure/PointOfFailure.h"

namespace Engine {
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

// An armed enemy who dies at the first hit. When he wakes up, he aims at the hero and may fire one shot that misses. If the hero passes him
// without shooting him, GameplayManager runs ShootPlayer(), and the level is lost. Unless `forceSkin` is set, his look is drawn at random
// from the skins of the current world, or from `universalSkins`.
class EnemyCharacterController : public BaseNonPlayerCharacterController {
public:
    static constexpr float AIM_TWEEN_DURATION = 0.05f, CHANCE_TO_SHOOT_AND_MISS = 0.5f;
    using Skins = std::vector<Engine::Ref<EnemySkinDefinition>>;
    using PredictionFunction = Engine::Callback<Level::EvaluatedFrame(float)>;  // predicts the hero's frame, so many seconds ahead

    static void Describe(Engine::TypeBuilder<EnemyCharacterController>& type);

    bool IsAwake() const override { return _isAwake; }
    void WakeUp() override;

    void ShootAtPlayerAndMiss(float delay);
    // Starts the death cam and fires one shot that kills the hero. The callback is called when the shot arrives, just before the hero
    // dies. The routine ends early if this enemy or the hero is destroyed.
    Engine::Routine ShootPlayer(PredictionFunction predictionFunction, Engine::Callback<void()> interruptLevelPlaybackCallback);

    // The segments of the path from which he can be shot, identified by their end waypoints.
    void MarkVisibleFromSegment(Level::Waypoint& segmentEndPoint);
    const std::vector<Engine::Ref<Level::Waypoint>>& SegmentsVisibleFrom() const { return _segmentsVisibleFrom; }
    Engine::Ref<Level::Waypoint> LastSegmentVisibleFrom() const;
    bool IsPartOfLoop() const { return _isPartOfLoop; }  // true if the same segment was marked twice

    const Aiming::PointOfFailure* PointOfFailure() const { return HasPointOfFailure() ? &*_PointOfFailure : nullptr; }
    bool HasPointOfFailure() const { return _PointOfFailure && _PointOfFailure->Waypoint(); }
    void SetPointOfFailure(Level::Waypoint& waypoint, float localTime);
    void ClearPointOfFailure() { _PointOfFailure.reset(); }
    int ExposureSampleCount() const { return _ExposureSampleCount; }  // how often PointOfFailurePreprocessor found him in the aim
    void SetExposureSampleCount(int count) { _ExposureSampleCount = count; }

    void ApplySkin(const EnemySkinDefinition& skin);
    void RandomizeModel() { RandomizeModel(universalSkins); }
    void RandomizeModel(const Skins& skinSet);  // uses the level's random numbers
    void TestForceModel();                      // for authoring: applies forceSkin

protected:
    void OnWake() override;
    void OnStart() override;
    void OnFrame() override;
    void OnKilled() override;
    void HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Engine::Vec3 dir, bool isAlive) override;

private:
    void OnWokenUp();
    Engine::Routine ShootAndMissRoutine(float delay);
    void PlayShootFx();
    bool IsShielding() const;
    Engine::SceneObject& ActiveWeaponObject() const;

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
    float _alertness = 0;  // rises from 0 to 1 while he wakes up
    int activeWeapon = 0, _lastHitShotId = 0;
};

}  // namespace Kelmar
