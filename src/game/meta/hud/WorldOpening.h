#pragma once
#include "game/flow/worlds/GameWorldElementSwitchers.h"

namespace Engine {
class CanvasGroup;
class Material;
class TweenSequence;
}  // namespace Engine
namespace Kelmar::Definitions::World::Skin::GameWorldUISetters {
class GameWorldUIElementSetter;
}

namespace Kelmar::UI {

// The transition into a level if the look of the world has changed since the previous level. The icon of the world appears on a page with
// a panorama. Then a hole grows in the page and reveals the level. The transition into a new world also shows the name of the world. At the
// start of the game, there is a transition only if the player has not visited the world yet.
class WorldOpening : public Definitions::World::Skin::AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<WorldOpening>& type);
    void SwitchByGameModeSkin(const Definitions::World::Skin::GameWorldSkin& skin) override;

private:
    struct Pace {
        static void Describe(Engine::TypeBuilder<Pace>& type);
        float StaySeconds = 0.3f;     // how long the icon stays after it has appeared, before the hole opens
        float OpenSeconds = 0.5f;     // how long the hole grows
        float PopUpDelaySeconds = 0;  // delay before pop-ups may cover the level
    };
    // Returns true if the main flow is active and has reached a new world since the last call of RememberCurrentWorld().
    bool HasReachedNewWorld() const;
    void RememberCurrentWorld(const Definitions::World::Skin::GameWorldSkin& skin);
    static bool IsFirstVisit();  // returns true if the player has not visited any level of the current world yet
    // Returns true if the skin differs from the skin of the previous level. At the start of the game, returns true only if the player
    // has reached a new world and not visited it yet.
    bool ShouldPlay(const Definitions::World::Skin::GameWorldSkin& skin, bool isNewWorld) const;
    void Play(bool isNewWorld);
    void CoverLevel();
    void AppendBadgeAnimation(Engine::TweenSequence& opening);
    void AppendHoleAnimation(Engine::TweenSequence& opening, float seconds);
    void SetBadgeScale(float scale);       // also scales the name
    void SetHoleProgress(float progress);  // 0: the hole is closed; 1: the hole contains the whole page

    Engine::Ref<Engine::Graphic> _Cover;    // the page; a hole opens in all images on it
    Engine::Ref<Engine::Image> _icon;       // the world's icon
    Engine::Ref<Engine::Transform> _badge;  // the disc with the icon
    Engine::Ref<Definitions::World::Skin::GameWorldUISetters::GameWorldUIElementSetter> _worldSetter;  // sets name, panorama and colours
    Engine::Ref<Engine::CanvasGroup> _nameGroup;
    float _AppearSeconds = 0.3f;
    Pace _newWorldPace{.StaySeconds = 1, .OpenSeconds = 0.8f, .PopUpDelaySeconds = 0.5f}, _knownWorldPace;
    Engine::Ref<const Definitions::World::Skin::GameWorldSkin> _currentSkin;  // null before the first level
    int _worldIndex = 0;                                                      // current world of the main flow
    Engine::StrongRef<Engine::Material> _holeMaterial;
};

}  // namespace Kelmar::UI
