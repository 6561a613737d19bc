#pragma once
#include <string>

#include "game/playback/characters/EnemyCharacterController.h"

namespace Kelmar::Definitions::World {
class LevelSectionProvider;
}
namespace Kelmar::Section {
class SectionController;
}

// An enemy who needs no game around him.
class StandingEnemy : public Kelmar::EnemyCharacterController {
public:
    static void Describe(Engine::TypeBuilder<StandingEnemy>& type);
    bool IsBoss() const override { return _IsBoss; }

protected:
    void OnWake() override {}
    void OnFrame() override {}

private:
    bool _IsBoss = false;
};

// A flat section with so many waypoints, 5 units apart and linked both ways. With enemies, the second waypoint aims at them; the first
// of them is a boss when he is called so.
Kelmar::Section::SectionController& AddSection(std::string name, int waypoints = 3, int enemies = 0, bool hasBoss = false);

// The game's sections, each with 3 waypoints or more, and some with enemies "E0" and "E1":
//     normal "N1" (enemies) and "N2"; bosses "B1" (a boss and an enemy), "B2" and "B3"; "Intro", "Check", "Final", "Bonus", "Vendor"
Kelmar::Definitions::World::LevelSectionProvider& AddProvider();
