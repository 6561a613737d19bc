#pragma once
#include <initializer_list>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "game/playback/waypoints/Waypoint.h"
#include "tests/support/AuthoredField.h"

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Level {
class WaypointAnimatorPreset;
}

// Creates linked waypoints "W0", "W1" ... at the given positions. The hero looks to the right at all of them.
struct Path {
    explicit Path(std::initializer_list<Engine::Vec2> positions);
    Kelmar::Level::Waypoint& operator[](std::size_t index) const { return *Waypoints[index]; }

    std::vector<Kelmar::Level::Waypoint*> Waypoints;
};

// Lets the hero aim on his way to the waypoint. The angles are in degrees.
void SetAim(Kelmar::Level::Waypoint& waypoint, float startAngle, float endAngle,
            std::vector<Engine::Ref<Kelmar::BaseNonPlayerCharacterController>> linkedEnemies = {});
Kelmar::Level::WaypointAnimatorPreset& AddPreset(Kelmar::Level::Waypoint& waypoint, float holdDuration = 0);

Kelmar::Characters::Hero::HeroCharacterController& AddHero();  // the hero of the game, at the origin
