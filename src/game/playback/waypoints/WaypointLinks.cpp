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
    std::unordered_set<const Level::Waypoint*> seen;
    const Level::Waypoint* reached = &waypoint;
    do reached = (reached->*Link).Get();
    while (reached && reached != &waypoint && seen.insert(reached).second);
    return reached == &waypoint;
}

void Waypoint::SetPreviousWaypoint(Ref<Waypoint> waypoint) { LinkWaypoint(waypoint, Previous); }
void Waypoint::SetNextWaypoint(Ref<Waypoint> waypoint) { LinkWaypoint(waypoint, Next); }

void Waypoint::LinkWaypoint(Ref<Waypoint> newLink, const WaypointLinkDirection& direction) {
    const Utils::OverridableString::Scope label(_undoMessage, direction.UndoMessage, 0);
    const auto link = direction.Link, reverseLink = direction.ReverseLink;
    if (Waypoint* old = (this->*link).Get(); old && (old->*reverseLink).Get() == this) old->*reverseLink = {};
    // In play several ways may lead to one waypoint, which keeps the way back that it has.
    if (newLink && !(Application::IsPlaying() && &direction == &Next && newLink->PreviousWaypoint())) {
        if (Waypoint* partner = ((*newLink).*reverseLink).Get(); partner && (partner->*link) == newLink) partner->*link = {};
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
    const Utils::OverridableString::Scope label(_undoMessage, "Unlink Waypoint", 1000);
    UnlinkPreviousWaypoint();
    UnlinkNextWaypoint();
}
void Waypoint::AutoLink() {
    const Utils::OverridableString::Scope label(_undoMessage, "Auto-Link Waypoint", 1000);
    if (!IsWaypointLinkValid(Previous)) UnlinkPreviousWaypoint();
    if (!IsWaypointLinkValid(Next)) UnlinkNextWaypoint();
    if (Waypoint* found = nullptr; TryFindWaypointToLinkTo(found)) SetPreviousWaypoint(found);
}

bool Waypoint::TryFindWaypointToLinkTo(Waypoint*& waypoint) const {
    waypoint = nullptr;
    if (Waypoint* start = LastSelectedWaypoint() == this ? PreviousSelectedWaypoint() : LastSelectedWaypoint()) {
        Waypoint* end = start;
        while (Waypoint* next = end->NextWaypoint()) {
            if (next == start || next == this) break;
            end = next;
        }
        if (end != this && (!end->NextWaypoint() || end->NextWaypoint() == this)) {
            waypoint = end;
            return true;
        }
    }
    std::vector<Waypoint*> all;
    Scenes::FindAll(all);
    if (std::ranges::count_if(all, [](const Waypoint* each) { return !each->PreviousWaypoint(); }) <= 1) return false;
    const auto open = std::ranges::find_if(all, [this](const Waypoint* each) { return each != this && !each->NextWaypoint(); });
    if (open != all.end()) waypoint = *open;
    return waypoint != nullptr;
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
