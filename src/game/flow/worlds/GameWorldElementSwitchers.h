#pragma once
#include "framework/view/ViewBehaviour.h"
#include "game/flow/worlds/GameWorldElementIDs.h"

namespace Engine {
class Graphic;
class Image;
class SpriteRenderer;
}  // namespace Engine
namespace Kelmar::Gameplay {
class GameplayManager;
}
namespace Kelmar::Level {
class Waypoint;
}

// Pieces of a level and its scene that look as the present world does. Each asks the world's skin for its element whenever a level is
// there, in the order in which they woke; an element that the skin lacks stays as it was authored.
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;

enum class SwitcherBehaviourType : int { SwitchOnce = 0, SwitchForEachLevel = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(SwitcherBehaviourType) { return {{{"SwitchOnce", 0}, {"SwitchForEachLevel", 1}}}; }

class AGameWorldElementSwitcher : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AGameWorldElementSwitcher>& type);
    virtual void SwitchByGameModeSkin(const GameWorldSkin& skin) = 0;
    bool TrySwitchByCurrentWorldSkin();
    static GameWorldSkin* GetCurrentWorldSkin();  // of the level's type, else of its world; none before there is one

protected:
    void OnWake() override;

private:
    void Register(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnNewLevelLoaded(Level::Waypoint& waypoint);

    SwitcherBehaviourType _BehaviourType = SwitcherBehaviourType::SwitchOnce;
};

// Puts a template in the place of its children. Templates are made 5 units wide, from -5 to 0, so that a mirrored one covers the same
// place; with it come a base 12 units below and, sometimes, a prop.
class GameWorldTemplateSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTemplateSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    void RemoveChildren() const;

    Engine::Ref<GameWorldTemplateID> TemplateID, baseTemplateID;
    bool randomFlip = false;
    Engine::Ref<GameWorldTemplateID> BgPropID;
    float bgPropChance = 0.5f;
};

class GameWorldColorSwitcher : public AGameWorldElementSwitcher {  // these find their targets on their own object when none is set
public:
    static void Describe(Engine::TypeBuilder<GameWorldColorSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    Engine::Ref<GameWorldColorID> ColorID;
    Engine::Ref<Engine::Graphic> _targetGraphic;
    Engine::Ref<Engine::SpriteRenderer> _targetRenderer;
};
class GameWorldImageSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldImageSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    Engine::Ref<GameWorldSpriteID> SpriteID;
    Engine::Ref<Engine::Image> _targetImage;
};
class GameWorldSpriteRendererSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldSpriteRendererSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    Engine::Ref<GameWorldSpriteID> SpriteID;
    Engine::Ref<Engine::SpriteRenderer> _targetRenderer;
};
class GameWorldSpriteSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldSpriteSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    Engine::Ref<GameWorldSpriteID> SpriteID;
    Engine::Ref<Engine::SpriteRenderer> _targetImage;
};
class GameWorldTransformSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTransformSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    Engine::Ref<GameWorldTransformID> transformID;
};

class GameModeTemplateInstancer : public Engine::Component {  // once, when it wakes, in the look of the active flow's world
public:
    static void Describe(Engine::TypeBuilder<GameModeTemplateInstancer>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<GameWorldTemplateID> templateID;
};

}  // namespace Kelmar::Definitions::World::Skin
