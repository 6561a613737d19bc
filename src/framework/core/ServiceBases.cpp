#include "framework/core/ServiceBases.h"

#include "engine/core/Log.h"

namespace Orvik::Core {

void ApplyDestroyProtection(Engine::Component& manager, DestroyProtectionType type) {
    switch (type) {
        case DestroyProtectionType::None:
            return;
        case DestroyProtectionType::MoveUnderGlobalManager:
            if (AGame* game = AGame::Instance())
                manager.GetTransform().SetParent(&game->GetTransform());
            else
                Engine::Log::Warning("The game has no root object that could protect this manager; it will be destroyed with its scene",
                                     &manager);
            return;
        case DestroyProtectionType::KeepAcrossScenes:
            return Engine::Scenes::KeepAcrossScenes(manager.GetSceneObject());
    }
    throw Engine::ArgumentRangeError("_DestroyProtectionType", static_cast<int>(type));
}

}  // namespace Orvik::Core
