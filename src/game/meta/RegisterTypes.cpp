#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/meta/GameplayScreenController.h"

namespace Kelmar {

void RegisterMetaTypes() {
    Engine::RegisterType<KelmarScreenController>();
    Engine::RegisterType<GameplayScreenController>();
}

}  // namespace Kelmar
