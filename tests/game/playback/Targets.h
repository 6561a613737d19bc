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

// A box 6 units deep for the aim to meet, alone on its scene object.
Engine::BoxCollider& AddTarget(std::string name, Engine::Vec2 center, Engine::Vec2 size, const char* layer);
Engine::BoxCollider& AddWall(std::string name, Engine::Vec2 center, Engine::Vec2 size);   // stops aim and shots
Engine::BoxCollider& AddPlate(std::string name, Engine::Vec2 center, Engine::Vec2 size);  // bounces them

std::string NamesOf(const Kelmar::Aiming::AimCastState& cast);  // of what was hit, in order: "Plate Enemy"

// Takes every hit and counts it.
class DummyTarget : public Engine::Component,
                    public virtual Kelmar::IDeathMarkReceiver,
                    public virtual Kelmar::Items::Weapons::Runtime::IProjectileHitReceiver {
public:
    static void Describe(Engine::TypeBuilder<DummyTarget>& type);
    bool TryMarkForDeath() override { return !std::exchange(IsMarked, true); }
    void OnProjectileHit(const Kelmar::Items::Weapons::Runtime::ProjectileHitInfo& hitInfo, bool& decrementPierce,
                         bool& forceStopProjectile) override {
        ++Hits;
        Last = hitInfo;
        decrementPierce = CostsPierce;
        forceStopProjectile = false;
    }

    Kelmar::Items::Weapons::Runtime::ProjectileHitInfo Last;
    int Hits = 0;
    bool IsMarked = false, CostsPierce = true;
};
DummyTarget& AddDummy(std::string name, Engine::Vec2 center);  // one unit wide and high
