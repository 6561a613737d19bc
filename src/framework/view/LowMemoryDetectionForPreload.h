#pragma once
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Orvik::View {

// Low memory ends all preloading on this device and frees what nobody uses: kept windows, templates, pictures. Unless the player's
// override says otherwise.
class LowMemoryDetectionForPreload : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LowMemoryDetectionForPreload>& type);
    static bool PreloadUserOverride();
    static void SetPreloadUserOverride(bool on);

protected:
    void OnStart() override;

private:
    void OnLowMemory();
    Engine::Routine FreeUnused();
};

}  // namespace Orvik::View
