#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/flow/GameWorldSkin.h"
#include "game/flow/WorldBackground.h"

namespace Kelmar {

void RegisterFlowTypes() {
    Engine::RegisterType<Definitions::World::Skin::GameWorldSkin>();
    Engine::RegisterType<Level::Background::BackgroundScrolling3D>();
}

}  // namespace Kelmar
