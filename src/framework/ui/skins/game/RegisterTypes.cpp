#include "framework/ui/skins/game/RegisterTypes.h"

#include "framework/ui/skins/game/KelmarFactorySkin.h"

namespace Kelmar {

void RegisterFactorySkinTypes() {
    Engine::RegisterType<GameFactory::References::GameWorldSkinReference>();
    Engine::RegisterType<GameFactory::KelmarFactorySkin>();
}

}  // namespace Kelmar
