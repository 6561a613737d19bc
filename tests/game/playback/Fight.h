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

// A level in play without a path: its managers and a hero who stands at the origin and aims to the right, along the line y = 1.3.
struct Fight : testing::Test {
    Fight();
    template <class T> T& Put(std::string_view path, Engine::Vec3 position) {  // awake and started
        T& made = *Engine::Instantiate(Engine::Content::Load<T>(path), position, Engine::Quat(1, 0, 0, 0));
        World.RunFrame();
        return made;
    }
    void Shoot(Engine::Vec3 at, int pierceCount = 1);  // with the pistol, from the left

    TestWorld World{TestWorld::Content::Shipped};
    Kelmar::Gameplay::GameplayManager* Manager;
    Kelmar::Characters::Hero::HeroCharacterController* Hero;
    Kelmar::Aiming::AimLaser* Laser;
    Engine::Ref<Kelmar::Items::Weapons::WeaponDefinition> Pistol;
};
