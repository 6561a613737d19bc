#include "game/playback/failure/PointOfFailure.h"

#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Aiming {

void PointOfFailure::Describe(TypeBuilder<PointOfFailure>& type) {
    type.Field<&PointOfFailure::_Waypoint>("_Waypoint")
        .Field<&PointOfFailure::_LocalTime>("_LocalTime")
        .Field<&PointOfFailure::_Checksum>("_Checksum");
}

}  // namespace Kelmar::Aiming
