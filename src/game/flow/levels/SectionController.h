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

// The root component of a section, one of the pieces that levels are built from: knows its characters and the first waypoint of its path.
// The path must begin at the position of the root, because LevelBuilder places the root at the end of the previous section. Saves refer to
// a section by the name of its template.
class SectionController : public Engine::Component {
public:
    using Waypoints = std::vector<Engine::Ref<Level::Waypoint>>;
    static void Describe(Engine::TypeBuilder<SectionController>& type);

    Engine::Ref<Level::Waypoint> StartingWaypoint() const { return _StartingWaypoint; }
    const std::vector<Engine::Ref<BaseNonPlayerCharacterController>>& NonPlayerCharacters() const { return _NonPlayerCharacters; }
    Waypoints GetAllWaypoints() const;                     // in the order of the path, each one once
    Engine::Ref<Level::Waypoint> GetLastWaypoint() const;  // throws an Error if there is none
    // For authoring: returns the objects that the hero's aim hits on the way to the waypoint, localTime seconds after he left the previous
    // one. The section must be in a scene.
    std::vector<Engine::Ref<Engine::SceneObject>> DebugPreprocessPointsOfFailure(Level::Waypoint& waypoint, float localTime) const;

private:
    Engine::Ref<Level::Waypoint> _StartingWaypoint;
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> _NonPlayerCharacters;
};

}  // namespace Kelmar::Section
