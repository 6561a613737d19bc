#pragma once
#include "engine/scene/Component.h"
#include "framework/core/EventAggregator.h"

namespace Orvik::StateControls::Toggle {
class ToggleState;
}
namespace Kelmar::Level {
class Waypoint;
}

namespace Kelmar::Level::Chechpoints {

struct EventCheckpointPassed : Orvik::Core::Events::IEvent {
    Engine::Ref<Waypoint> CheckpointWaypoint;
};

// On a checkpoint section. Passed in play, it saves the level's state and looks used from then on.
class CheckpointController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheckpointController>& type);

protected:
    void OnStart() override;

private:
    void OnCheckpointPassed();

    Engine::Ref<Orvik::StateControls::Toggle::ToggleState> usedStateToggle;
    Engine::Ref<Waypoint> triggerWaypoint;  // none: it is never passed
};

}  // namespace Kelmar::Level::Chechpoints
