#pragma once
#include "engine/core/MathTypes.h"
#include "engine/scene/Component.h"

namespace Orvik::StateControls::Toggle {
class ToggleState;
}

namespace Kelmar::Level {
class Waypoint;

class BreakableWall : public Engine::Component {  // falls to pieces when the hero passes the waypoint in play
public:
    static void Describe(Engine::TypeBuilder<BreakableWall>& type);
    static void Break(Orvik::StateControls::Toggle::ToggleState* wall, Engine::Vec3 place);  // none: only heard and felt

protected:
    void OnStart() override;

private:
    void OnWaypointPassed();

    Engine::Ref<Orvik::StateControls::Toggle::ToggleState> _Wall;
    Engine::Ref<Waypoint> _Waypoint;
};

}  // namespace Kelmar::Level
