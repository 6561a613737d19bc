#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/playback/camera/AimFocus.h"
#include "game/playback/camera/LastHitAccent.h"
#include "game/playback/camera/LevelCameraController.h"
#include "game/playback/camera/MinCameraFOV.h"
#include "game/playback/camera/VirtualCameraShake.h"

using namespace Engine;

namespace Kelmar {

void RegisterLevelCameraTypes() {
    RegisterType<VirtualCameraShake>();
    RegisterType<CameraShakeOnCollision>();
    RegisterType<MinCameraFOV>();
    RegisterType<LevelCameraController>();
    RegisterType<AimFocus>();
    RegisterType<LastHitAccent>();
    RegisterType<WaypointVirtualCameraActivator>();
}

}  // namespace Kelmar
