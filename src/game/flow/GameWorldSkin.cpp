#include "game/flow/GameWorldSkin.h"

namespace Kelmar::Definitions::World::Skin {

void GameWorldSkin::Describe(Engine::TypeBuilder<GameWorldSkin>& type) {
    type.Base<ASavedDefinition>().Field<&GameWorldSkin::_saveID>("SaveID");
}

}  // namespace Kelmar::Definitions::World::Skin
