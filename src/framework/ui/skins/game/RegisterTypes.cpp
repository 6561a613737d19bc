#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/RegisterGame.h"

namespace Kelmar {

void RegisterFactorySkinTypes() {
    Engine::RegisterType<GameFactory::References::GameWorldSkinReference>();
    Engine::RegisterType<GameFactory::KelmarFactorySkin>();
}

}  // namespace Kelmar
