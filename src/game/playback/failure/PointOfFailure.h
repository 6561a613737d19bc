#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "engine/core/Type.h"

namespace Kelmar::Level {
class Waypoint;
}

namespace Kelmar::Aiming {

// The last moment at which the hero's aim can hit an enemy, or a prop that would kill the enemy: LocalTime() seconds after the start of the
// segment that ends at Waypoint().
class PointOfFailure {
public:
    static void Describe(Engine::TypeBuilder<PointOfFailure>& type);
    PointOfFailure() = default;
    PointOfFailure(Engine::Ref<Level::Waypoint> waypoint, float localTime) : _Waypoint(waypoint), _LocalTime(localTime) {}

    Engine::Ref<Level::Waypoint> Waypoint() const { return _Waypoint; }
    float LocalTime() const { return _LocalTime; }
    const std::string& Checksum() const { return _Checksum; }  // loaded from JSON, but not used

private:
    Engine::Ref<Level::Waypoint> _Waypoint;
    float _LocalTime = 0;
    std::string _Checksum;
};

}  // namespace Kelmar::Aiming
