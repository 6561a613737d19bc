#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}

// Wakes all characters in the scene and fires one shot from its position in its forward direction.
class Gunfire : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Gunfire>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Kelmar::Items::Weapons::WeaponDefinition> _Weapon;
};
