#pragma once
#include <string_view>

#include "game/playback/waypoints/Waypoint.h"

namespace Kelmar::Level {

enum class WaypointPickerMode { None = 0, PickingPrevious = 1, PickingNext = 2 };

struct WaypointLinkDirection {  // which of a waypoint's two links to read or change
    Engine::Ref<Waypoint> Waypoint::*Link, Waypoint::*ReverseLink;
    Level::WaypointPickerMode WaypointPickerMode;
    std::string_view WaypointPickerStatusMessage, UndoMessage;

    bool DetectLoopContainingWaypoint(const Waypoint& waypoint) const;

    static const WaypointLinkDirection NEXT_WAYPOINT_DIRECTION, PREVIOUS_WAYPOINT_DIRECTION;
};

}  // namespace Kelmar::Level
