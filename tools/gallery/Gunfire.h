#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}

// Wakes all characters in the scene except the hero, and fires one shot. The position and rotation of this object are those of the muzzle.
class Gunfire : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Gunfire>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Kelmar::Items::Weapons::WeaponDefinition> _Weapon;
};
