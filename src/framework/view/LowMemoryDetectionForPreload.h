#pragma once
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Orvik::View {

// When memory is low, unloads pooled windows and unused assets. From then on, screens and windows are neither preloaded nor kept in memory
// after closing. This setting is saved on the device. Does nothing if PreloadUserOverride() is true.
class LowMemoryDetectionForPreload : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LowMemoryDetectionForPreload>& type);
    static bool PreloadUserOverride();
    static void SetPreloadUserOverride(bool on);

protected:
    void OnStart() override;

private:
    void OnLowMemory();
    Engine::Routine FreeUnusedMemory();
};

}  // namespace Orvik::View
