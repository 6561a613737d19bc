#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/waypoints/AnimatorParameterSetters.h"
#include "game/playback/waypoints/BreakableWall.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"

using namespace Engine;

namespace Kelmar {

void RegisterWaypointTypes() {
    RegisterType<Animations::AnimatorBoolParameterSetter>();
    RegisterType<Animations::AnimatorFloatParameterSetter>();
    RegisterType<Animations::AnimatorTriggerParameterSetter>();
    RegisterType<Animations::AnimatorResetTriggerParameterSetter>();
    RegisterType<Level::WaypointAnimatorPreset>();
    RegisterType<Definitions::Waypoints::WaypointAnimatorPresetProvider>();
    RegisterType<Level::WaypointSignal>();
    RegisterType<Level::Waypoint>();
    RegisterType<Level::BreakableWall>();
}

}  // namespace Kelmar
