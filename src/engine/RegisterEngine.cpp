#include "engine/RegisterEngine.h"

namespace Engine {

void RegisterEngine() {
    static const bool registered = [] {
        RegisterSceneTypes();
        RegisterPlatformTypes();
        RegisterPhysicsTypes();
        RegisterMotionTypes();
        RegisterUiTypes();  // its layout comes before the drawing
        RegisterRenderTypes();
        RegisterTextTypes();
        RegisterAudioTypes();
        return true;
    }();
    static_cast<void>(registered);
}

}  // namespace Engine
