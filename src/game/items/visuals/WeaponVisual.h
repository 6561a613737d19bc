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

struct WeaponShootEffect {  // the flash and the smoke of a shot at one muzzle
    static void Describe(Engine::TypeBuilder<WeaponShootEffect>& type);
    Engine::Ref<Utils::SignalHolder> ShootSignal() const { return shootSignal; }
    void OnShoot(Engine::Ref<Engine::Transform> projectileSpawnPos) const;

    Engine::Ref<Utils::SignalHolder> shootSignal;  // limits the effect to shots with this signal; null: all shots
    Engine::Ref<Engine::ParticleSystem> muzzleFlash;
    bool muzzleByProjectile = false;  // moves the flash to where the projectile starts
    Engine::Ref<SmokeTrail> smokeTrail;
};

// The visible part of a weapon: its skin, and for each shot the muzzle flash, the smoke and a short squash of the mesh. The squash keeps
// its speed in slow motion.
class WeaponVisual : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WeaponVisual>& type);
    // Plays the effects that belong to the signal, or all if the signal is null.
    void OnShoot(Engine::Ref<Utils::SignalHolder> shootSignal, Engine::Ref<Engine::Transform> projectileSpawnPos);
    void ApplySkin(Engine::Ref<WeaponSkins::WeaponSkinDefinition> skin, bool isThumbnail, bool isLOD);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    std::vector<WeaponShootEffect> weaponShootFx;
    Engine::Ref<Engine::Transform> mainMesh, slideMesh;
    Engine::Ref<Engine::Mesh> LODmesh;
    std::vector<Engine::Ref<Engine::Renderer>> renderers;  // get the material of the skin
    float squashAnim = 0.44f;                              // z scale at the peak of the squash; y is scaled by the inverse
    float animSpd = 3.33f;                                 // squashes per second

    float animationT = std::numeric_limits<float>::max();  // progress of the squash, which ends at 1
    Engine::Vec3 mainScale{0}, squashScale{0}, slidePos{0};
};

}  // namespace Kelmar::Items::Weapons
