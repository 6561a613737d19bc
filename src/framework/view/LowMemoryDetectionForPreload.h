#pragma once
#include "engine/scene/Component.h"

namespace Orvik::View {

// Low memory ends all preloading on this device, unless the player's override says otherwise.
class LowMemoryDetectionForPreload : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LowMemoryDetectionForPreload>& type);
    static bool PreloadUserOverride();
    static void SetPreloadUserOverride(bool on);

protected:
    void OnStart() override;

private:
    void OnLowMemory();
};

}  // namespace Orvik::View
