#include "visuals/RegisterVisuals.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Loop.h"
#include "visuals/core/FastUpdate.h"

namespace Brindle {

void RegisterVisuals() {
    static const bool registered = [] {
        using namespace Framework::Core::Utilities;
        Engine::RegisterType<FastUpdateComponent>();
        RegisterAnimationTypes();
        RegisterMaterialTypes();
        RegisterRenderTypes();
        Engine::Loop::AddToPhase(Engine::Phase::Physics, [](float, float) { FastUpdate::RecreateIfDestroyed(); });
        return true;
    }();
    static_cast<void>(registered);
}

}  // namespace Brindle
