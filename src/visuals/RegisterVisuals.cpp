#include "visuals/RegisterVisuals.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Loop.h"
#include "visuals/core/FastUpdate.h"

namespace Brindle {

static void RegisterFastUpdate() {
    using namespace Framework::Core::Utilities;
    Engine::RegisterType<FastUpdateComponent>();

    // The object that runs all FastUpdate callbacks is destroyed with its scene. Create a new one if necessary.
    Engine::Loop::AddToPhase(Engine::Phase::Physics, [](float /*delta*/, float /*unscaledDelta*/) { FastUpdate::RecreateIfDestroyed(); });
}

void RegisterVisuals() {
    static bool isRegistered = false;
    if (isRegistered) return;
    isRegistered = true;

    RegisterFastUpdate();
    RegisterAnimationTypes();
    RegisterMaterialTypes();
    RegisterRenderTypes();
}

}  // namespace Brindle
