#include "game/playback/waypoints/WaypointLinks.h"

#include <algorithm>
#include <unordered_set>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Application.h"
#include "engine/scene/Scene.h"

using namespace Engine;

namespace Kelmar::Level {
namespace {

struct Selection {
    Ref<Waypoint> Last, Previous;
};
Selection& Selected() {
    static constinit ProcessState<Selection> selection;
    return *selection;
}

// Priorities of undo messages: that of a command hides those of the single links that it changes.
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
    const Level::Waypoint* current = (waypoint.*Link).Get();
    while (current && current != &waypoint) {
        const bool isFirstVisit = visited.insert(current).second;
        if (!isFirstVisit) return false;  // a loop, but without the waypoint
        current = (current->*Link).Get();
    }
    return current == &waypoint;
}

void Waypoint::SetPreviousWaypoint(Ref<Waypoint> waypoint) { LinkWaypoint(waypoint, Previous); }
void Waypoint::SetNextWaypoint(Ref<Waypoint> waypoint) { LinkWaypoint(waypoint, Next); }

void Waypoint::LinkWaypoint(Ref<Waypoint> newLink, const WaypointLinkDirection& direction) {
    const Utils::OverridableString::ScopedOverride undoMessage(_undoMessage, direction.UndoMessage, LinkPriority);
    const auto link = direction.Link, reverseLink = direction.ReverseLink;
    Waypoint* oldLink = (this->*link).Get();
    if (oldLink && (oldLink->*reverseLink).Get() == this) oldLink->*reverseLink = {};

    // In play, several paths may lead to the same waypoint. Its previous waypoint is the one that was linked first.
    const bool keepsReverseLink = Application::IsPlaying() && &direction == &Next && newLink && newLink->PreviousWaypoint();
    if (newLink && !keepsReverseLink) {
        Waypoint* oldPartner = ((*newLink).*reverseLink).Get();
        if (oldPartner && (oldPartner->*link) == newLink) oldPartner->*link = {};
        (*newLink).*reverseLink = this;
    }
    this->*link = newLink;
}

bool Waypoint::IsWaypointLinkValid(const WaypointLinkDirection& direction) const {
    const Waypoint* linked = (this->*direction.Link).Get();
    return !linked || (linked->*direction.ReverseLink).Get() == this || direction.DetectLoopContainingWaypoint(*this);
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

bool Waypoint::TryFindWaypointToLinkTo(Waypoint*& waypoint) const {
    waypoint = nullptr;
    // First choice: the end of the path that was selected last.
    Waypoint* selected = LastSelectedWaypoint() == this ? PreviousSelectedWaypoint() : LastSelectedWaypoint();
    if (selected) {
        Waypoint* end = selected;
        while (Waypoint* next = end->NextWaypoint()) {
            if (next == selected || next == this) break;
            end = next;
        }
        const bool isOpen = !end->NextWaypoint() || end->NextWaypoint() == this;
        if (end != this && isOpen) {
            waypoint = end;
            return true;
        }
    }

    // Second choice: the end of any other path in the loaded scenes.
    std::vector<Waypoint*> waypoints;
    Scenes::FindAll(waypoints);
    const auto pathCount = std::ranges::count_if(waypoints, [](const Waypoint* each) { return !each->PreviousWaypoint(); });
    if (pathCount <= 1) return false;
    const auto end = std::ranges::find_if(waypoints, [this](const Waypoint* each) { return each != this && !each->NextWaypoint(); });
    if (end == waypoints.end()) return false;
    waypoint = *end;
    return true;
}

Waypoint* Waypoint::LastSelectedWaypoint() { return Selected().Last.Get(); }
Waypoint* Waypoint::PreviousSelectedWaypoint() { return Selected().Previous.Get(); }
void Waypoint::OnSelectedInInspector() {
    if (LastSelectedWaypoint() != this) Selected() = {this, Selected().Last};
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
    const std::string turned = std::to_string(GetDirection() * 180) + "°";
    return index % 2 == 0 ? "0° -> " + turned : turned + " -> 0°";
}
void Waypoint::OnChanged() {
    if (AllowsJumps()) return;
    _jumpHeight = 0;
    _numFrontFlips = 0;
}

}  // namespace Kelmar::Level
