#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/ViewExtensions.h"

namespace Kelmar {

void RegisterMetaTypes() {
    Engine::RegisterType<KelmarScreenController>();
    Engine::RegisterType<GameplayScreenController>();
    Engine::RegisterType<ViewExtensions>();
}

}  // namespace Kelmar
