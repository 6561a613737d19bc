#pragma once
#include "engine/scene/Component.h"

namespace Kelmar {

// Characters and props that a shot claims before it arrives, so that whoever watches for survivors counts them as dealt with.
class IDeathMarkReceiver {
public:
    virtual ~IDeathMarkReceiver() = default;
    virtual bool TryMarkForDeath() = 0;  // false: asleep or marked already, the shot loses nothing
};

// Stands beside a collider and names the character, prop or surface that it belongs to.
class Hitbox : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Hitbox>& type);
    Engine::Ref<Engine::Component> Owner() const { return owner; }

private:
    Engine::Ref<Engine::Component> owner;
};

namespace HitboxExtensions {
bool TryMarkForDeath(const Hitbox& hitbox);  // false also without an owner
}

}  // namespace Kelmar
