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

// Armed. Awake, he aims at the hero and may fire one shot that misses; the first hit kills him. The one whom the hero passes unharmed
// shoots him: the gameplay manager runs ShootPlayer to its end. He gets his look when he is created, from the world's skin or his own.
class EnemyCharacterController : public BaseNonPlayerCharacterController {
public:
    static constexpr float AIM_TWEEN_DURATION = 0.05f, CHANCE_TO_SHOOT_AND_MISS = 0.5f;
    using Skins = std::vector<Engine::Ref<EnemySkinDefinition>>;
    using PredictionFunction = Engine::Callback<Level::EvaluatedFrame(float)>;  // where the hero will be in so many seconds

    static void Describe(Engine::TypeBuilder<EnemyCharacterController>& type);

    bool IsAwake() const override { return _isAwake; }
    void WakeUp() override;

    void ShootAtPlayerAndMiss(float delay);
    // Death cam, one shot that hits, and a breath after it. The callback comes when the shot arrives, just before the hero dies. It
    // ends early once he or the hero is gone.
    Engine::Routine ShootPlayer(PredictionFunction predictionFunction, Engine::Callback<void()> interruptLevelPlaybackCallback);

    // From which stretches of the path he can be shot, by the waypoints at their ends.
    void MarkVisibleFromSegment(Level::Waypoint& segmentEndPoint);
    const std::vector<Engine::Ref<Level::Waypoint>>& SegmentsVisibleFrom() const { return _segmentsVisibleFrom; }
    Engine::Ref<Level::Waypoint> LastSegmentVisibleFrom() const;
    bool IsPartOfLoop() const { return _isPartOfLoop; }  // marked twice from the same one

    const Aiming::PointOfFailure* PointOfFailure() const { return HasPointOfFailure() ? &*_PointOfFailure : nullptr; }
    bool HasPointOfFailure() const { return _PointOfFailure && _PointOfFailure->Waypoint(); }
    void SetPointOfFailure(Level::Waypoint& waypoint, float localTime);
    void ClearPointOfFailure() { _PointOfFailure.reset(); }
    int ExposureSampleCount() const { return _ExposureSampleCount; }  // of the preprocessing
    void SetExposureSampleCount(int count) { _ExposureSampleCount = count; }

    void ApplySkin(const EnemySkinDefinition& skin);
    void RandomizeModel() { RandomizeModel(universalSkins); }
    void RandomizeModel(const Skins& skinSet);  // draws from the generator of levels
    void TestForceModel();                      // authoring

protected:
    void OnWake() override;
    void OnStart() override;
    void OnFrame() override;
    void OnKilled() override;
    void HitFx(const ProjectileHitInfo& hitInfo, bool isHeadshot, Engine::Vec3 dir, bool isAlive) override;

private:
    void OnWokenUp();
    Engine::Routine ShootAndMiss(float delay);
    void PlayShootFx();
    bool IsShielding() const;

    Engine::Ref<EnemyAimController> aimController;  // may be absent, as the next
    Engine::Ref<Items::Weapons::WeaponVisual> weaponVisual;
    Engine::Ref<Items::Weapons::Runtime::ProjectileController> projectileTemplate, projectileMissTemplate;
    Engine::Ref<Engine::Transform> projectileSpawnPoint;
    Engine::Ref<Engine::SkinnedRenderer> bodyRenderer;
    Engine::Ref<Engine::MeshHolder> headFilter;
    Engine::Ref<Engine::MeshRenderer> headRender;
    std::vector<Engine::Ref<Engine::SceneObject>> weaponObjects;  // by EnemySkinDefinition::Weapons
    Skins universalSkins;
    Engine::Ref<EnemySkinDefinition> forceSkin;
    std::optional<Aiming::PointOfFailure> _PointOfFailure;
    int _ExposureSampleCount = 0;

    std::vector<Engine::Ref<Level::Waypoint>> _segmentsVisibleFrom;
    Engine::Ref<Items::Weapons::Runtime::ProjectilePool> _projectilePool, _projectileMissPool;
    bool _isPartOfLoop = false, _isAwake = false, _isShootingAtPlayerInProgress = false;
    float _alertness = 0;  // 0 asleep, 1 awake
    int activeWeapon = 0, _lastShotThatHit = 0;
};

}  // namespace Kelmar
