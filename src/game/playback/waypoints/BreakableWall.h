#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Orvik::StateControls::Toggle {
class ToggleState;
}

namespace Kelmar::Level {
class Waypoint;

// Falls to pieces when the hero passes the waypoint in play, and lies in pieces where a run begins at a later checkpoint.
class BreakableWall : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BreakableWall>& type);
    static void Break(Orvik::StateControls::Toggle::ToggleState* wall, Engine::Vec3 place);  // none: only heard and felt

protected:
    void OnStart() override;

private:
    bool LiesBehindStart() const;
    void OnWaypointPassed();

    Engine::Ref<Orvik::StateControls::Toggle::ToggleState> _Wall;
    Engine::Ref<Waypoint> _Waypoint;
};

}  // namespace Kelmar::Level
