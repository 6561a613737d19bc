#include "game/flow/worlds/GameWorldElementIDs.h"

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar::Definitions::World::Skin {

void GameWorldElementID::Describe(TypeBuilder<GameWorldElementID>& type) { type.Base<DataAsset>(); }
void GameWorldTemplateID::Describe(TypeBuilder<GameWorldTemplateID>& type) { type.Base<GameWorldElementID>(); }
void GameWorldColorID::Describe(TypeBuilder<GameWorldColorID>& type) { type.Base<GameWorldElementID>(); }
void GameWorldSpriteID::Describe(TypeBuilder<GameWorldSpriteID>& type) { type.Base<GameWorldElementID>(); }
void GameWorldTileSpriteID::Describe(TypeBuilder<GameWorldTileSpriteID>& type) { type.Base<GameWorldElementID>(); }
void GameWorldStateID::Describe(TypeBuilder<GameWorldStateID>& type) { type.Base<GameWorldElementID>(); }
void GameWorldTransformID::Describe(TypeBuilder<GameWorldTransformID>& type) { type.Base<GameWorldElementID>(); }
void GameWorldState::Describe(TypeBuilder<GameWorldState>& type) { type.Base<DataAsset>(); }

}  // namespace Kelmar::Definitions::World::Skin
