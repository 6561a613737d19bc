#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "engine/core/Type.h"

namespace Kelmar::Level {
class Waypoint;
}

namespace Kelmar::Aiming {

// The last moment at which the aim reaches an enemy: seconds after the beginning of the segment that ends at the waypoint. Stored with
// the enemy in its section; PointOfFailurePreprocessor finds it.
class PointOfFailure {
public:
    static void Describe(Engine::TypeBuilder<PointOfFailure>& type);
    PointOfFailure() = default;
    PointOfFailure(Engine::Ref<Level::Waypoint> wp, float localTime) : _Waypoint(wp), _LocalTime(localTime) {}

    Engine::Ref<Level::Waypoint> Waypoint() const { return _Waypoint; }
    float LocalTime() const { return _LocalTime; }
    const std::string& Checksum() const { return _Checksum; }  // kept, not used

private:
    Engine::Ref<Level::Waypoint> _Waypoint;
    float _LocalTime = 0;
    std::string _Checksum;
};

}  // namespace Kelmar::Aiming
