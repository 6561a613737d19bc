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

// Components that give objects in the level's scene the look of the current world. Elements that the skin of the world does not define keep
// their original look.
namespace Kelmar::Definitions::World::Skin {
class GameWorldSkin;

enum class SwitcherBehaviourType : int { SwitchOnce = 0, SwitchForEachLevel = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(SwitcherBehaviourType) { return {{{"SwitchOnce", 0}, {"SwitchForEachLevel", 1}}}; }

class AGameWorldElementSwitcher : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AGameWorldElementSwitcher>& type);
    virtual void SwitchByGameModeSkin(const GameWorldSkin& skin) = 0;
    bool TrySwitchByCurrentWorldSkin();
    // Returns the skin of the current level's type if the type has its own skin, otherwise the skin of the current world. May be null.
    static GameWorldSkin* GetCurrentWorldSkin();

protected:
    void OnWake() override;

private:
    void Register(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnNewLevelLoaded(Level::Waypoint& waypoint);

    SwitcherBehaviourType _BehaviourType = SwitcherBehaviourType::SwitchOnce;
};

// Replaces the children of this object by a template, for example a house. Waypoints and hitboxes stay. Optionally adds a base 12 units
// below the template, and sometimes a prop in the background. Templates must extend from x = -5 to x = 0; mirrored templates are moved to
// cover the same range.
class GameWorldTemplateSwitcher : public AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<GameWorldTemplateSwitcher>& type);
    void SwitchByGameModeSkin(const GameWorldSkin& skin) override;

private:
    void RemoveScenery() const;
    void AddScenery(const Engine::Ref<Engine::SceneObject>& mainTemplate, const GameWorldSkin& skin) const;
    Engine::Ref<Engine::SceneObject> ChoosePropTemplate(const GameWorldSkin& skin) const;  // returns null if no prop is shown
    void AddBase(const Engine::Ref<Engine::SceneObject>& base, Engine::Transform& parent, const GameWorldSkin& skin) const;
    void KeepTextReadable(Engine::Transform& prop, const Engine::Transform& parent) const;
    void AddProp(const Engine::Ref<Engine::SceneObject>& prop, Engine::Transform& parent, const GameWorldSkin& skin) const;

    Engine::Ref<GameWorldTemplateID> TemplateID, baseTemplateID;
    bool randomFlip = false;
    Engine::Ref<GameWorldTemplateID> BgPropID;
    float bgPropChance = 0.5f;
};

// This class and the next three change a UI or sprite component: the target or, if no target is set, the component on the same object.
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

// When this component wakes up, replaces the children of its object by a template from the skin of the current world. Later changes of the
// world have no effect.
class GameModeTemplateInstancer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GameModeTemplateInstancer>& type);

protected:
    void OnWake() override;

private:
    Engine::Ref<GameWorldTemplateID> templateID;
};

}  // namespace Kelmar::Definitions::World::Skin
