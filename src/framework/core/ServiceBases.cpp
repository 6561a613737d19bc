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
                Engine::Log::Warning("there is no game's root to move under; the manager goes with its scene", &manager);
            return;
        case DestroyProtectionType::KeepAcrossScenes:
            return Engine::Scenes::KeepAcrossScenes(manager.GetSceneObject());
    }
    throw Engine::ArgumentRangeError("_DestroyProtectionType", static_cast<int>(type));
}

}  // namespace Orvik::Core
