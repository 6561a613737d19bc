#pragma once
#include "engine/scene/Component.h"

namespace Kelmar {

// A character or prop that can be marked for death. A shot marks its targets when it is fired, before the projectile reaches them; from
// then on they no longer count as survivors.
class IDeathMarkReceiver {
public:
    virtual ~IDeathMarkReceiver() = default;
    virtual bool TryMarkForDeath() = 0;  // returns false if asleep or already marked; the shot then keeps its pierce count
};

// Tells which character, prop or surface the collider on the same object belongs to.
class Hitbox : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Hitbox>& type);
    Engine::Ref<Engine::Component> Owner() const { return owner; }

private:
    Engine::Ref<Engine::Component> owner;
};

namespace HitboxExtensions {
bool TryMarkForDeath(const Hitbox& hitbox);  // false if the owner is null or cannot be marked
}

}  // namespace Kelmar
