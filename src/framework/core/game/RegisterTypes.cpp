#include "framework/core/game/KelmarGame.h"
#include "framework/core/game/KelmarGameLoader.h"
#include "game/RegisterGame.h"

namespace Kelmar {

void RegisterRootTypes() {
    Engine::RegisterType<KelmarGame>();
    Engine::RegisterType<KelmarGameLoader>();
    Engine::RegisterType<GameLoadFinalization>();
}

}  // namespace Kelmar
