#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Kelmar {
class BaseNonPlayerCharacterController;
}
namespace Kelmar::Level {
class Waypoint;
}

namespace Kelmar::Section {

// The root component of a section, which is a part of a level with a path of waypoints for the hero. LevelBuilder places the root at the
// end of the previous section, so the path must begin at the root. Save files refer to a section by the name of its template.
class SectionController : public Engine::Component {
public:
    using Waypoints = std::vector<Engine::Ref<Level::Waypoint>>;
    static void Describe(Engine::TypeBuilder<SectionController>& type);

    Engine::Ref<Level::Waypoint> StartingWaypoint() const { return _StartingWaypoint; }
    const std::vector<Engine::Ref<BaseNonPlayerCharacterController>>& NonPlayerCharacters() const { return _NonPlayerCharacters; }
    // Returns the waypoints in the order of the path. In a built level, the path and this list continue into the next sections.
    Waypoints GetAllWaypoints() const;
    Engine::Ref<Level::Waypoint> GetLastWaypoint() const;  // throws an Error if the section has no waypoint
    // For debugging. Returns the objects that the hero's aim hits on his way to the waypoint, localTime seconds after he has reached the
    // previous waypoint. The section must be in a scene.
    std::vector<Engine::Ref<Engine::SceneObject>> DebugPreprocessPointsOfFailure(Level::Waypoint& waypoint, float localTime) const;

private:
    Engine::Ref<Level::Waypoint> _StartingWaypoint;
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> _NonPlayerCharacters;
};

}  // namespace Kelmar::Section
