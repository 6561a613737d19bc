#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Orvik::StateControls::Toggle {
class ToggleState;
}

namespace Kelmar::Level {
class Waypoint;

// Breaks when the hero passes _Waypoint. If a run starts at a checkpoint behind the wall, the wall is already broken.
class BreakableWall : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BreakableWall>& type);
    // With a null wall, only the sound and the camera shake are played.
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
