#pragma once
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "tests/support/TestWorld.h"

namespace Kelmar::Aiming {
class AimLaser;
}
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Gameplay {
class GameplayManager;
}
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
}

// A level that is being played, but without a path. An inactive hero at the origin aims to the right, at a height of 1.3 units.
struct Fight : testing::Test {
    Fight();
    template <class T> T& Spawn(std::string_view path, Engine::Vec3 position) {  // after the call, OnStart() has run
        T& spawned = *Engine::Instantiate(Engine::Content::Load<T>(path), position, Engine::Quat(1, 0, 0, 0));
        World.RunFrame();
        return spawned;
    }
    // Fires a pistol bullet to the right, from 3 units left of the position, and runs the game for half a second.
    void Shoot(Engine::Vec3 position, int pierceCount = 1);

    TestWorld World{TestWorld::Content::Shipped};
    Kelmar::Gameplay::GameplayManager* Manager;
    Kelmar::Characters::Hero::HeroCharacterController* Hero;
    Kelmar::Aiming::AimLaser* Laser;
    Engine::Ref<Kelmar::Items::Weapons::WeaponDefinition> Pistol;
};
