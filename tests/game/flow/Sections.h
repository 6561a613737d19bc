#pragma once
#include <string>

#include "game/playback/characters/EnemyCharacterController.h"

namespace Kelmar::Definitions::World {
class LevelSectionProvider;
}
namespace Kelmar::Section {
class SectionController;
}

// An enemy who neither moves nor aims, so that he works without hero, weapon and skin.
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

struct SectionSetup {
    int WaypointCount = 3, EnemyCount = 0;
    bool HasBoss = false;  // whether the first enemy is a boss
};

// Creates a flat section. Its waypoints are 5 units apart. The aiming sequence of the second waypoint lists all enemies.
Kelmar::Section::SectionController& AddSection(std::string name, const SectionSetup& setup = {});

// Registers the following sections instead of the game's. Each has at least 3 waypoints.
//     normal sections: "N1" with the enemies "E0" and "E1", "N2"
//     boss fights:     "B1" with the boss "E0" and the enemy "E1", "B2", "B3"
//     others:          "Intro", "Check", "Final", "Bonus", "Vendor"
Kelmar::Definitions::World::LevelSectionProvider& RegisterTestSections();
