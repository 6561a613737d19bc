#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Orvik::StateControls::Toggle {
class ToggleState;
}

namespace Kelmar::Level {
class Waypoint;

// A wall that breaks when the hero passes _Waypoint during play. If he starts at a checkpoint behind the wall, the wall is already broken.
class BreakableWall : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BreakableWall>& type);
    // Shows the broken wall, plays a sound and shakes the camera. If `wall` is null, only plays the sound and shakes the camera.
    static void Break(Orvik::StateControls::Toggle::ToggleState* wall, Engine::Vec3 position);

protected:
    void OnStart() override;

private:
    bool WasPassedBeforeStart() const;
    void OnWaypointPassed();

    Engine::Ref<Orvik::StateControls::Toggle::ToggleState> _Wall;
    Engine::Ref<Waypoint> _Waypoint;
};

}  // namespace Kelmar::Level
