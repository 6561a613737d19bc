#include "engine/RegisterEngine.h"

#include <mutex>

namespace Engine {

void RegisterEngine() {
    static std::once_flag registrationFlag;
    std::call_once(registrationFlag, [] {
        RegisterSceneTypes();
        RegisterPlatformTypes();
        RegisterPhysicsTypes();
        RegisterMotionTypes();
        RegisterUiTypes();  // before RegisterRenderTypes(), because the layout of the user interface is updated before drawing
        RegisterRenderTypes();
        RegisterTextTypes();
        RegisterAudioTypes();
    });
}

}  // namespace Engine
