#include "game/flow/GameWorldDefinition.h"

#include <algorithm>

#include "framework/ui/skins/game/KelmarFactorySkin.h"

using namespace Engine;

namespace Kelmar::Definitions::World {

void WorldSkinListEntry::Describe(TypeBuilder<WorldSkinListEntry>& type) {
    type.Field<&WorldSkinListEntry::StartLevelIndex>("StartLevelIndex").Field<&WorldSkinListEntry::WorldSkin>("WorldSkin");
}

void GameWorldDefinition::Describe(TypeBuilder<GameWorldDefinition>& type) {
    type.Base<SavedDefinition>().Field<&GameWorldDefinition::_WorldSkins>("_WorldSkins");
}
::GameFactory::References::GameWorldSkinReference* GameWorldDefinition::GetWorldSkinForLevel(int levelIndexWithinWorld) const {
    const int index = std::max(levelIndexWithinWorld, 0);
    ::GameFactory::References::GameWorldSkinReference* skin = nullptr;
    for (const WorldSkinListEntry& entry : _WorldSkins) {
        if (entry.StartLevelIndex > index) break;
        skin = entry.WorldSkin.Get();
    }
    return skin;
}

void GameWorldSkinsTranslator::Describe(TypeBuilder<GameWorldSkinsTranslator>& type) {
    type.Base<ADefinitionsTranslator<::GameFactory::References::GameWorldSkinReference>>();
}

void GameWorldDefinitionsTranslator::Describe(TypeBuilder<GameWorldDefinitionsTranslator>& type) {
    type.Base<ADefinitionsTranslator<GameWorldDefinition>>()
        .Field<&GameWorldDefinitionsTranslator::_OrderedWorlds>("_OrderedWorlds")
        .Field<&GameWorldDefinitionsTranslator::_SecretWorlds>("_SecretWorlds")
        .Field<&GameWorldDefinitionsTranslator::_BonusWorlds>("_BonusWorlds");
}

}  // namespace Kelmar::Definitions::World
