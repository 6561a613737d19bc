#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterEngine() {
    static const bool registered = [] {
        RegisterSceneTypes();
        RegisterPlatformTypes();
        RegisterPhysicsTypes();
        RegisterMotionTypes();
        RegisterRenderTypes();
        RegisterUiTypes();
        RegisterTextTypes();
        RegisterAudioTypes();
        return true;
    }();
    static_cast<void>(registered);
}

}  // namespace Engine
