#pragma once
#include "engine/content/DataAsset.h"

// IDs for elements that can look different in each world. A GameWorldSkin defines the look of these elements.
namespace Kelmar::Definitions::World::Skin {

class GameWorldElementID : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<GameWorldElementID>& type);
};
class GameWorldTemplateID : public GameWorldElementID {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTemplateID>& type);
};
class GameWorldColorID : public GameWorldElementID {
public:
    static void Describe(Engine::TypeBuilder<GameWorldColorID>& type);
};
class GameWorldSpriteID : public GameWorldElementID {
public:
    static void Describe(Engine::TypeBuilder<GameWorldSpriteID>& type);
};
class GameWorldTileSpriteID : public GameWorldElementID {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTileSpriteID>& type);
};
class GameWorldStateID : public GameWorldElementID {
public:
    static void Describe(Engine::TypeBuilder<GameWorldStateID>& type);
};
class GameWorldTransformID : public GameWorldElementID {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTransformID>& type);
};
class GameWorldState : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<GameWorldState>& type);
};

}  // namespace Kelmar::Definitions::World::Skin
