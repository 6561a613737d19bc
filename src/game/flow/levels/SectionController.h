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

// The root of every piece that levels are put together from: where its path begins and who stands on it. Its template's name stands
// for it in the saves. The path begins at the root's own place, which is laid on the end of the piece before.
class SectionController : public Engine::Component {
public:
    using Waypoints = std::vector<Engine::Ref<Level::Waypoint>>;
    static void Describe(Engine::TypeBuilder<SectionController>& type);

    Engine::Ref<Level::Waypoint> StartingWaypoint() const { return _StartingWaypoint; }
    const std::vector<Engine::Ref<BaseNonPlayerCharacterController>>& NonPlayerCharacters() const { return _NonPlayerCharacters; }
    Waypoints GetAllWaypoints() const;                     // along the path, up to its end or its first repeat
    Engine::Ref<Level::Waypoint> GetLastWaypoint() const;  // no path: an Error
    // Authoring: whom the aim reaches then, in a section that stands in a scene.
    std::vector<Engine::Ref<Engine::SceneObject>> DebugPreprocessPointsOfFailure(Level::Waypoint& waypoint, float localTime) const;

private:
    Engine::Ref<Level::Waypoint> _StartingWaypoint;
    std::vector<Engine::Ref<BaseNonPlayerCharacterController>> _NonPlayerCharacters;
};

}  // namespace Kelmar::Section
