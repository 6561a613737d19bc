#pragma once
#include <string_view>

#include "game/playback/waypoints/Waypoint.h"

namespace Kelmar::Level {

enum class WaypointPickerMode { None = 0, PickingPrevious = 1, PickingNext = 2 };

// Selects one of the two links of a waypoint: the link to the next waypoint or the link to the previous waypoint.
struct WaypointLinkDirection {
    Engine::Ref<Waypoint> Waypoint::*Link, Waypoint::*ReverseLink;
    Level::WaypointPickerMode WaypointPickerMode;
    std::string_view WaypointPickerStatusMessage, UndoMessage;

    Engine::Ref<Level::Waypoint>& LinkFrom(Level::Waypoint& waypoint) const { return waypoint.*Link; }
    const Engine::Ref<Level::Waypoint>& LinkFrom(const Level::Waypoint& waypoint) const { return waypoint.*Link; }
    Engine::Ref<Level::Waypoint>& ReverseLinkFrom(Level::Waypoint& waypoint) const { return waypoint.*ReverseLink; }
    const Engine::Ref<Level::Waypoint>& ReverseLinkFrom(const Level::Waypoint& waypoint) const { return waypoint.*ReverseLink; }
    bool DetectLoopContainingWaypoint(const Waypoint& waypoint) const;  // returns true if the links lead from the waypoint back to it

    static const WaypointLinkDirection NEXT_WAYPOINT_DIRECTION, PREVIOUS_WAYPOINT_DIRECTION;
};

}  // namespace Kelmar::Level
