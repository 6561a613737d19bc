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

// Component of checkpoint sections. When the hero passes triggerWaypoint while the level is being played, sends EventCheckpointPassed and
// breaks the wall of the checkpoint.
class CheckpointController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheckpointController>& type);

protected:
    void OnStart() override;

private:
    void OnCheckpointPassed();

    Engine::Ref<Orvik::StateControls::Toggle::ToggleState> usedStateToggle;
    Engine::Ref<Waypoint> triggerWaypoint;  // if null, the checkpoint does nothing
};

}  // namespace Kelmar::Level::Chechpoints
