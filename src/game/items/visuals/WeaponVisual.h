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

struct WeaponShootEffect {  // at one muzzle
    static void Describe(Engine::TypeBuilder<WeaponShootEffect>& type);
    Engine::Ref<Utils::SignalHolder> ShootSignal() const { return shootSignal; }
    void OnShoot(Engine::Ref<Engine::Transform> projectileSpawnPos) const;

    Engine::Ref<Utils::SignalHolder> shootSignal;  // of the shots that it belongs to; none: all
    Engine::Ref<Engine::ParticleSystem> muzzleFlash;
    bool muzzleByProjectile = false;  // the flash goes where the projectile starts
    Engine::Ref<SmokeTrail> smokeTrail;
};

// On a weapon as one sees it: flash, smoke and kick of each shot, the kick at full speed also in slow motion, and its skin.
class WeaponVisual : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WeaponVisual>& type);
    void OnShoot(Engine::Ref<Utils::SignalHolder> shootSignal,
                 Engine::Ref<Engine::Transform> projectileSpawnPos);  // no signal: all effects
    void ApplySkin(Engine::Ref<WeaponSkins::WeaponSkinDefinition> skin, bool isThumbnail, bool isLOD);

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    std::vector<WeaponShootEffect> weaponShootFx;
    Engine::Ref<Engine::Transform> mainMesh, slideMesh;
    Engine::Ref<Engine::Mesh> LODmesh;
    std::vector<Engine::Ref<Engine::Renderer>> renderers;  // that wear the skin
    float squashAnim = 0.44f, animSpd = 3.33f;             // kicks a second

    float animationT = std::numeric_limits<float>::max();  // from 1 on it rests
    Engine::Vec3 mainScale{0}, squashScale{0}, slidePos{0};
};

}  // namespace Kelmar::Items::Weapons
