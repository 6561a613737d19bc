#pragma once
#include <vector>

#include "engine/scene/Component.h"
#include "game/flow/worlds/GameWorldElementIDs.h"

namespace Engine {
class Image;
class RichTextLabel;
}  // namespace Engine
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;
}

// UI components that show the colours, sprites, templates or name of a world. Elements that the skin does not define stay unchanged.
namespace Kelmar::Definitions::World::Skin::GameWorldUISetters {

class GameWorldUIElementSetter : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameWorldUIElementSetter>& type);
    virtual void SetWorld(const GameWorldSkin& worldSkin) = 0;
};

class GameWorldImageColorSetter : public GameWorldUIElementSetter {
public:
    static void Describe(Engine::TypeBuilder<GameWorldImageColorSetter>& type);
    void SetWorld(const GameWorldSkin& worldSkin) override;

private:
    Engine::Ref<GameWorldColorID> colorID;
    Engine::Ref<Engine::Image> targetImage;
};
class GameWorldImageSetter : public GameWorldUIElementSetter {
public:
    static void Describe(Engine::TypeBuilder<GameWorldImageSetter>& type);
    void SetWorld(const GameWorldSkin& worldSkin) override;

private:
    Engine::Ref<GameWorldSpriteID> spriteID;
    Engine::Ref<Engine::Image> targetImage;
};
class GameWorldTextColorSetter : public GameWorldUIElementSetter {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTextColorSetter>& type);
    void SetWorld(const GameWorldSkin& worldSkin) override;

private:
    Engine::Ref<GameWorldColorID> colorID;
    Engine::Ref<Engine::RichTextLabel> targetText;
};
class GameWorldTextSetter : public GameWorldUIElementSetter {  // shows the name of the world
public:
    static void Describe(Engine::TypeBuilder<GameWorldTextSetter>& type);
    void SetWorld(const GameWorldSkin& worldSkin) override;

private:
    Engine::Ref<Engine::RichTextLabel> worldNameText;
};
class GameWorldTemplateSetter : public GameWorldUIElementSetter {  // replaces the children of its object by a template
public:
    static void Describe(Engine::TypeBuilder<GameWorldTemplateSetter>& type);
    void SetWorld(const GameWorldSkin& worldSkin) override;

private:
    Engine::Ref<GameWorldTemplateID> templateID;
};
class GameWorldMultiSetter : public GameWorldUIElementSetter {
public:
    static void Describe(Engine::TypeBuilder<GameWorldMultiSetter>& type);
    void SetWorld(const GameWorldSkin& worldSkin) override;

private:
    std::vector<Engine::Ref<GameWorldUIElementSetter>> setters;
};

}  // namespace Kelmar::Definitions::World::Skin::GameWorldUISetters
