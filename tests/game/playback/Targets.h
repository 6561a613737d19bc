#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/weapons/ProjectileHitInfo.h"

namespace Engine {
class BoxCollider;
struct RaycastHit;
}  // namespace Engine
namespace Kelmar::Aiming {
class AimCastState;
}

// Creates a scene object with a box collider, 6 units deep, that the aim can hit.
Engine::BoxCollider& AddTarget(std::string name, Engine::Vec2 center, Engine::Vec2 size, const char* layer);
Engine::BoxCollider& AddWall(std::string name, Engine::Vec2 center, Engine::Vec2 size);   // stops the aim and projectiles
Engine::BoxCollider& AddPlate(std::string name, Engine::Vec2 center, Engine::Vec2 size);  // reflects the aim and projectiles

std::string HitNames(const Kelmar::Aiming::AimCastState& cast);  // the names of the hit objects in order, such as "Plate Enemy"

// A target that counts its hits and survives them.
class DummyTarget : public Engine::Component,
                    public virtual Kelmar::IDeathMarkReceiver,
                    public virtual Kelmar::Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    static void Describe(Engine::TypeBuilder<DummyTarget>& type);
    bool TryMarkForDeath() override { return !std::exchange(IsMarked, true); }
    void OnProjectileHit(const Kelmar::Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool& usesPierce,
                         bool& stopsProjectile) override {
        ++HitCount;
        LastHit = hitInfo;
        usesPierce = CostsPierce;
        stopsProjectile = false;
    }

    Kelmar::Items::Weapons::Runtime::ProjectileHitInfo LastHit;
    int HitCount = 0;
    bool IsMarked = false, CostsPierce = true;
};
DummyTarget& AddDummy(std::string name, Engine::Vec2 center);  // one unit wide and high
