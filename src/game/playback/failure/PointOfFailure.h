#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "engine/core/Type.h"

namespace Kelmar::Level {
class Waypoint;
}

namespace Kelmar::Aiming {

// The last moment at which the aim hits an enemy, as a local time of the segment that ends at Waypoint(). PointOfFailurePreprocessor
// calculates it, and it is saved with the enemy in the section's file.
class PointOfFailure {
public:
    static void Describe(Engine::TypeBuilder<PointOfFailure>& type);
    PointOfFailure() = default;
    PointOfFailure(Engine::Ref<Level::Waypoint> wp, float localTime) : _Waypoint(wp), _LocalTime(localTime) {}

    Engine::Ref<Level::Waypoint> Waypoint() const { return _Waypoint; }
    float LocalTime() const { return _LocalTime; }
    const std::string& Checksum() const { return _Checksum; }  // stored, but not used

private:
    Engine::Ref<Level::Waypoint> _Waypoint;
    float _LocalTime = 0;
    std::string _Checksum;
};

}  // namespace Kelmar::Aiming
