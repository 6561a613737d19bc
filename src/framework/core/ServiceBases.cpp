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
                Engine::Log::Warning("This manager will be destroyed with its scene, because the game has no root object to move it to",
                                     &manager);
            return;
        case DestroyProtectionType::KeepAcrossScenes:
            Engine::Scenes::KeepAcrossScenes(manager.GetSceneObject());
            return;
    }
    throw Engine::ArgumentRangeError("_DestroyProtectionType", static_cast<int>(type));
}

}  // namespace Orvik::Core
