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

// A path in the plane of play, linked in that order; the hero looks to the right everywhere.
struct Path {
    explicit Path(std::initializer_list<Engine::Vec2> places);
    Kelmar::Level::Waypoint& operator[](std::size_t index) const { return *Waypoints[index]; }

    std::vector<Kelmar::Level::Waypoint*> Waypoints;
};

// Turns the way to the waypoint into an aiming one.
void SetAim(Kelmar::Level::Waypoint& waypoint, float startAngle, float endAngle,
            std::vector<Engine::Ref<Kelmar::BaseNonPlayerCharacterController>> linkedEnemies = {});
Kelmar::Level::WaypointAnimatorPreset& AddPreset(Kelmar::Level::Waypoint& waypoint, float holdDuration = 0);

Kelmar::Characters::Hero::HeroCharacterController& AddHero();  // from the content
