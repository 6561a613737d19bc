#include "game/flow/levels/SectionController.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"
#include "game/playback/characters/BaseCharacterController.h"
#include "game/playback/failure/PointOfFailurePreprocessor.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Section {

void SectionController::Describe(TypeBuilder<SectionController>& type) {
    type.Base<Component>()
        .Field<&SectionController::_StartingWaypoint>("_StartingWaypoint")
        .Field<&SectionController::_NonPlayerCharacters>("_NonPlayerCharacters");
}
SectionController::Waypoints SectionController::GetAllWaypoints() const {
    Waypoints path;
    const auto isInPath = [&](const Ref<Level::Waypoint>& waypoint) { return std::find(path.begin(), path.end(), waypoint) != path.end(); };
    Ref<Level::Waypoint> waypoint = _StartingWaypoint;
    while (waypoint && !isInPath(waypoint)) {
        path.push_back(waypoint);
        waypoint = waypoint->NextWaypoint();
    }
    return path;
}
Ref<Level::Waypoint> SectionController::GetLastWaypoint() const {
    const Waypoints path = GetAllWaypoints();
    if (path.empty()) throw InvalidOperationError("[SectionController] '" + Name() + "' has no waypoint");
    return path.back();
}
std::vector<Ref<SceneObject>> SectionController::DebugPreprocessPointsOfFailure(Level::Waypoint& waypoint, float localTime) const {
    constexpr int MaxHits = 256;
    Aiming::AimCastState aimCast(MaxHits);
    Aiming::PointOfFailurePreprocessor preprocessor(*this);
    return preprocessor.Debug(aimCast, PhysicsOf(GetSceneObject().GetScene()), waypoint, localTime);
}

}  // namespace Kelmar::Section
