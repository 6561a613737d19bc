#pragma once
#include <vector>

#include "engine/core/Ref.h"

namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Level {
class Waypoint;

class WaypointChain {  // consecutive sections of a level and their waypoints, in the order of the path
public:
    std::vector<Engine::Ref<Section::SectionController>> Sections;
    std::vector<Engine::Ref<Waypoint>> Waypoints;
};

}  // namespace Kelmar::Level
