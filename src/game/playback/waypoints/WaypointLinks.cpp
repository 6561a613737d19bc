#include "game/playback/waypoints/WaypointLinks.h"

#include <algorithm>
#include <unordered_set>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Application.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Kelmar::Level {
namespace {

struct Selection {
    Ref<Waypoint> Last, Previous;  // the latest two waypoints that were selected
};
Selection& CurrentSelection() {
    static constinit Resettable<Selection> selection;
    return *selection;
}

// Priorities of undo messages. The message of a command such as AutoLink() hides the messages of the links that change.
constexpr int LinkPriority = 0, CommandPriority = 1000;

}  // namespace

constinit const WaypointLinkDirection WaypointLinkDirection::NEXT_WAYPOINT_DIRECTION{
    &Waypoint::_nextWaypoint, &Waypoint::_previousWaypoint, WaypointPickerMode::PickingNext, "Picking next waypoint...",
    "Change Link To Next Waypoint"};
constinit const WaypointLinkDirection WaypointLinkDirection::PREVIOUS_WAYPOINT_DIRECTION{
    &Waypoint::_previousWaypoint, &Waypoint::_nextWaypoint, WaypointPickerMode::PickingPrevious, "Picking previous waypoint...",
    "Change Link To Previous Waypoint"};
static constexpr auto& Next = WaypointLinkDirection::NEXT_WAYPOINT_DIRECTION;
static constexpr auto& Previous = WaypointLinkDirection::PREVIOUS_WAYPOINT_DIRECTION;

bool WaypointLinkDirection::DetectLoopContainingWaypoint(const Level::Waypoint& waypoint) const {
    std::unordered_set<const Level::Waypoint*> visited;
    const Level::Waypoint* current = LinkFrom(waypoint).Get();
    while (current && current != &waypoint) {
        const bool isFirstVisit = visited.insert(current).second;
        if (!isFirstVisit) return false;  // the links lead into a loop that does not contain the waypoint
        current = LinkFrom(*current).Get();
    }
    return current == &waypoint;
}

void Waypoint::SetPreviousWaypoint(Ref<Waypoint> waypoint) { LinkWaypoint(waypoint, Previous); }
void Waypoint::SetNextWaypoint(Ref<Waypoint> waypoint) { LinkWaypoint(waypoint, Next); }

// Removes the link if it leads to the waypoint.
static void RemoveLinkTo(const Waypoint& waypoint, Ref<Waypoint>& link) {
    if (link.Get() == &waypoint) link = {};
}
// While the game runs, several paths may lead to the same waypoint. In this case, the waypoint keeps its link back to the first path.
static bool KeepsLinkToFirstPath(const Waypoint& newNeighbour, const WaypointLinkDirection& direction) {
    const bool isNextWaypoint = direction.WaypointPickerMode == WaypointPickerMode::PickingNext;
    return Application::IsPlaying() && isNextWaypoint && newNeighbour.PreviousWaypoint();
}
void Waypoint::LinkWaypoint(Ref<Waypoint> newNeighbour, const WaypointLinkDirection& direction) {
    const Utils::OverridableString::ScopedOverride undoMessage(_undoMessage, direction.UndoMessage, LinkPriority);
    Ref<Waypoint>& link = direction.LinkFrom(*this);
    if (link) RemoveLinkTo(*this, direction.ReverseLinkFrom(*link));
    if (newNeighbour && !KeepsLinkToFirstPath(*newNeighbour, direction)) LinkBackFrom(*newNeighbour, direction);
    link = newNeighbour;
}
// Links the new neighbour back to this waypoint. The neighbour's former link is removed in both directions.
void Waypoint::LinkBackFrom(Waypoint& newNeighbour, const WaypointLinkDirection& direction) {
    Ref<Waypoint>& linkBack = direction.ReverseLinkFrom(newNeighbour);
    if (linkBack) RemoveLinkTo(newNeighbour, direction.LinkFrom(*linkBack));
    linkBack = this;
}

bool Waypoint::IsWaypointLinkValid(const WaypointLinkDirection& direction) const {
    const Waypoint* linkedWaypoint = direction.LinkFrom(*this).Get();
    if (!linkedWaypoint) return true;
    const bool isLinkedBack = direction.ReverseLinkFrom(*linkedWaypoint).Get() == this;
    return isLinkedBack || direction.DetectLoopContainingWaypoint(*this);
}
bool Waypoint::HasAnyConflictingLink() const { return !IsWaypointLinkValid(Previous) || !IsWaypointLinkValid(Next); }
void Waypoint::FixPreviousWaypointLink() { _previousWaypoint->SetNextWaypoint(this); }
void Waypoint::FixNextWaypointLink() { _nextWaypoint->SetPreviousWaypoint(this); }

void Waypoint::UnlinkBoth() {
    const Utils::OverridableString::ScopedOverride undoMessage(_undoMessage, "Unlink Waypoint", CommandPriority);
    UnlinkPreviousWaypoint();
    UnlinkNextWaypoint();
}
void Waypoint::AutoLink() {
    const Utils::OverridableString::ScopedOverride undoMessage(_undoMessage, "Auto-Link Waypoint", CommandPriority);
    if (!IsWaypointLinkValid(Previous)) UnlinkPreviousWaypoint();
    if (!IsWaypointLinkValid(Next)) UnlinkNextWaypoint();
    Waypoint* pathEnd = nullptr;
    if (TryFindWaypointToLinkTo(pathEnd)) SetPreviousWaypoint(pathEnd);
}

// Returns the last waypoint of the path that begins at `selected` and stops before `newWaypoint`. Returns null if the path is a loop or
// consists only of `newWaypoint`.
static Waypoint* FindEndOfPath(Waypoint& selected, const Waypoint& newWaypoint) {
    Waypoint* pathEnd = &selected;
    while (Waypoint* next = pathEnd->NextWaypoint()) {
        if (next == &selected || next == &newWaypoint) break;
        pathEnd = next;
    }
    const bool isLoop = pathEnd->NextWaypoint() && pathEnd->NextWaypoint() != &newWaypoint;
    if (pathEnd == &newWaypoint || isLoop) return nullptr;
    return pathEnd;
}
static bool HaveSeveralPaths(const std::vector<Waypoint*>& waypoints) {
    const auto isPathStart = [](const Waypoint* waypoint) { return !waypoint->PreviousWaypoint(); };
    return std::ranges::count_if(waypoints, isPathStart) > 1;
}
// Returns the end of a path that does not end at `newWaypoint`. Returns null if there is no such path, or if the loaded scenes contain only
// one path.
static Waypoint* FindEndOfOtherPath(const Waypoint& newWaypoint) {
    std::vector<Waypoint*> waypoints;
    Scenes::FindAll(waypoints);
    if (!HaveSeveralPaths(waypoints)) return nullptr;

    const auto isOtherPathEnd = [&](const Waypoint* waypoint) { return waypoint != &newWaypoint && !waypoint->NextWaypoint(); };
    const auto found = std::ranges::find_if(waypoints, isOtherPathEnd);
    return found == waypoints.end() ? nullptr : *found;
}
bool Waypoint::TryFindWaypointToLinkTo(Waypoint*& waypoint) const {
    Waypoint* selected = LastSelectedWaypoint() == this ? PreviousSelectedWaypoint() : LastSelectedWaypoint();
    waypoint = selected ? FindEndOfPath(*selected, *this) : nullptr;
    if (!waypoint) waypoint = FindEndOfOtherPath(*this);
    return waypoint != nullptr;
}

Waypoint* Waypoint::LastSelectedWaypoint() { return CurrentSelection().Last.Get(); }
Waypoint* Waypoint::PreviousSelectedWaypoint() { return CurrentSelection().Previous.Get(); }
void Waypoint::OnSelectedInInspector() {
    if (LastSelectedWaypoint() == this) return;
    CurrentSelection() = {.Last = this, .Previous = CurrentSelection().Last};
}

void Waypoint::ScenePickerCallback(Waypoint& target, WaypointPickerMode mode, std::string& message, bool& terminatePicker) {
    terminatePicker = true;
    switch (mode) {
        case WaypointPickerMode::PickingNext:
            SetNextWaypoint(&target);
            message = "Next waypoint picked successfully!";
            return;
        case WaypointPickerMode::PickingPrevious:
            SetPreviousWaypoint(&target);
            message = "Previous waypoint picked successfully!";
            return;
        case WaypointPickerMode::None:
            message.clear();
            return;
    }
    throw ArgumentRangeError("mode", Value(static_cast<int>(mode)));
}

std::string Waypoint::DrawRotationFlipControlPointDegrees(int index) const {
    const std::string backwardsAngle = std::to_string(GetDirection() * 180) + "°";
    const bool turnsBackwards = index % 2 == 0;
    return turnsBackwards ? "0° -> " + backwardsAngle : backwardsAngle + " -> 0°";
}
void Waypoint::OnChanged() {
    if (AllowsJumps()) return;
    _jumpHeight = 0;
    _numFrontFlips = 0;
}

}  // namespace Kelmar::Level
