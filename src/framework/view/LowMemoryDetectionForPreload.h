#pragma once
#include "engine/core/Routine.h"
#include "engine/scene/Component.h"

namespace Orvik::View {

// When memory is low, turns off preloading permanently on this device and unloads pooled windows and unused assets. Does nothing if
// PreloadUserOverride is set.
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
