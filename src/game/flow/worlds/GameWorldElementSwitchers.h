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

// Components that give objects of the level's scene the look of the current world. When a level has been built, they apply the world's
// skin, in the order in which they woke up. Elements that the skin does not define keep their authored look.
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;

enum class SwitcherBehaviourType : int { SwitchOnce = 0, SwitchForEachLevel = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(SwitcherBehaviourType) { return {{{"SwitchOnce", 0}, {"SwitchForEachLevel", 1}}}; }

class AGameWorldElementSwitcher : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AGameWorldElementSwitcher>& type);
    virtual void SwitchByGameModeSkin(const GameWorldSkin& skin) = 0;
    bool TrySwitchByCurrentWorldSkin();
    static GameWorldSkin* GetCurrentWorldSkin();  // of the level's type if it overrides the skin, else of its world; may be null

protected:
    void OnWake() override;

private:
    void Register(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnNewLevelLoaded(Level::Waypoint& waypoint);

    SwitcherBehaviourType _BehaviourType = SwitcherBehaviourType::SwitchOnce;
};

// Replaces its children by a template, a base 12 units below it and sometimes a prop. Templates must extend from x = -5 to 0. When one is
// mirrored, it is moved so that it still does.
class GameWorldTemplateSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTemplateSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    void RemoveScenery() const;

    Engine::Ref<GameWorldTemplateID> TemplateID, baseTemplateID;
    bool randomFlip = false;
    Engine::Ref<GameWorldTemplateID> BgPropID;
    float bgPropChance = 0.5f;
};

// If no target is set, the following switchers use the component on their own object.
class GameWorldColorSwitcher : public AGameWorldElementSwitcher {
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

// Replaces its children by a template from the skin of the current world, once, when it wakes up.
class GameModeTemplateInstancer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameModeTemplateInstancer>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<GameWorldTemplateID> templateID;
};

}  // namespace Kelmar::Definitions::World::Skin
