#pragma once
#include <limits>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Engine {
class Mesh;
class ParticleSystem;
class Renderer;
}  // namespace Engine
namespace Kelmar {
class SmokeTrail;
}
namespace Kelmar::Items::Weapons::WeaponSkins {
class WeaponSkinDefinition;
}
namespace Kelmar::Utils {
class SignalHolder;
}

namespace Kelmar::Items::Weapons {

struct WeaponShootEffect {  // the muzzle flash and the smoke that a shot causes
    static void Describe(Engine::TypeBuilder<WeaponShootEffect>& type);
    Engine::Ref<Utils::SignalHolder> ShootSignal() const { return shootSignal; }
    void OnShoot(Engine::Ref<Engine::Transform> projectileSpawnPoint) const;
    void PlayMuzzleFlash(Engine::Ref<Engine::Transform> projectileSpawnPoint) const;

    Engine::Ref<Utils::SignalHolder> shootSignal;  // if set, shots with a different signal do not play this effect
    Engine::Ref<Engine::ParticleSystem> muzzleFlash;
    bool muzzleByProjectile = false;  // true to move the muzzle flash to the start of the projectile
    Engine::Ref<SmokeTrail> smokeTrail;
};

// Shows a weapon and plays the effects of each shot: muzzle flash, smoke, and a squash-and-stretch animation.
class WeaponVisual : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WeaponVisual>& type);
    // Plays the effects for this signal and the effects without a signal. If `shootSignal` is null, plays all effects.
    void OnShoot(Engine::Ref<Utils::SignalHolder> shootSignal, Engine::Ref<Engine::Transform> projectileSpawnPoint);
    void ApplySkin(Engine::Ref<WeaponSkins::WeaponSkinDefinition> skin, bool isThumbnail, bool useLowDetailMesh);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    void ApplyMaterial(const WeaponSkins::WeaponSkinDefinition& skin, bool isThumbnail);
    void ShowLowDetailMesh();

    std::vector<WeaponShootEffect> weaponShootFx;
    Engine::Ref<Engine::Transform> mainMesh, slideMesh;
    Engine::Ref<Engine::Mesh> LODmesh;
    std::vector<Engine::Ref<Engine::Renderer>> renderers;  // show the material of the active skin
    float squashAnim = 0.44f;                              // z scale at the peak of the squash; y is scaled by the inverse
    float animSpd = 3.33f;                                 // squashes per second

    float animationT = std::numeric_limits<float>::max();  // progress of the squash animation, which ends at 1
    Engine::Vec3 mainScale{0}, squashScale{0}, slidePos{0};
};

}  // namespace Kelmar::Items::Weapons
