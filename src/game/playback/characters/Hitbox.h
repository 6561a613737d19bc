#pragma once
#include "engine/scene/Component.h"

namespace Kelmar {

// Implemented by characters and props that a shot can mark for death before the projectile reaches them.
class IDeathMarkReceiver {
public:
    virtual ~IDeathMarkReceiver() = default;
    // Marks the target for death if possible. A prop instead marks the characters that it would kill. Returns true if the target uses up
    // one pierce of the shot.
    virtual bool TryMarkForDeath() = 0;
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
bool TryMarkForDeath(const Hitbox& hitbox);  // returns the result of the owner's TryMarkForDeath(), or false if there is none
}

}  // namespace Kelmar
