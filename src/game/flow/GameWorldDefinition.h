#pragma once
#include <vector>

#include "framework/saving/SavedDefinition.h"

namespace GameFactory::References {
class GameWorldSkinReference;
}
namespace Kelmar::Definitions::World {

struct WorldSkinListEntry {
    static void Describe(Engine::TypeBuilder<WorldSkinListEntry>& type);
    int StartLevelIndex = 0;  // index of the first level with this skin, counted from the start of the world
    Engine::Ref<::GameFactory::References::GameWorldSkinReference> WorldSkin;
};

// A world of the game. Its skins must be sorted by StartLevelIndex.
class GameWorldDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<GameWorldDefinition>& type);
    // Returns null if the world has no skin for this level.
    ::GameFactory::References::GameWorldSkinReference* GetWorldSkinForLevel(int levelIndexWithinWorld) const;

private:
    std::vector<WorldSkinListEntry> _WorldSkins;
};

class GameWorldSkinsTranslator
    : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<::GameFactory::References::GameWorldSkinReference> {
public:
    static void Describe(Engine::TypeBuilder<GameWorldSkinsTranslator>& type);
    const std::vector<Engine::Ref<::GameFactory::References::GameWorldSkinReference>>& GetAllWorlds() const { return Definitions(); }
};

class GameWorldDefinitionsTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<GameWorldDefinition> {
public:
    using Worlds = std::vector<Engine::Ref<GameWorldDefinition>>;
    static void Describe(Engine::TypeBuilder<GameWorldDefinitionsTranslator>& type);
    const Worlds& OrderedWorlds() const { return _OrderedWorlds; }  // the worlds of the main flow, in playing order
    const Worlds& SecretWorlds() const { return _SecretWorlds; }
    const Worlds& BonusWorlds() const { return _BonusWorlds; }

private:
    Worlds _OrderedWorlds, _SecretWorlds, _BonusWorlds;
};

}  // namespace Kelmar::Definitions::World
