#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}

// Wakes everybody in the scene and shoots once, from its place along its forward direction.
class Gunfire : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Gunfire>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Kelmar::Items::Weapons::WeaponDefinition> _Weapon;
};
