#pragma once
#include "game/flow/worlds/GameWorldElementSwitchers.h"

namespace Engine {
class CanvasGroup;
class Material;
}  // namespace Engine
namespace Kelmar::Definitions::World::Skin::GameWorldUISetters {
class GameWorldUIElementSetter;
}

namespace Kelmar::UI {

// The transition into a level whose world skin differs from that of the previous level. The world's round icon appears on a dark page and
// becomes a growing hole, through which the level is seen. A new world opens slowly and shows its name; all other changes, e.g. to a bonus
// level and back, are quick. There is no transition into the first level after the game's start, unless it is the player's first level in a
// later world. Runs in unscaled time, and after an interstitial advert if one is shown between the levels.
class WorldOpening : public Definitions::World::Skin::AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<WorldOpening>& type);
    void SwitchByGameModeSkin(const Definitions::World::Skin::GameWorldSkin& skin) override;

private:
    struct Pace {
        static void Describe(Engine::TypeBuilder<Pace>& type);
        float StaySeconds = 0.3f, OpenSeconds = 0.5f;
        float PopUpDelaySeconds = 0;  // delay before pop-ups may cover the level
    };
    bool UpdateWorldIndex();     // returns true if the main flow has come to a new world; call once for each level
    static bool IsFirstVisit();  // true before the player's first level in the current world
    void Play(bool isNew);
    void SetHoleProgress(float progress);  // the hole is closed at 0, then grows from the icon's size to the page's

    Engine::Ref<Engine::Graphic> _Cover;  // the dark page with the hole
    Engine::Ref<Engine::Image> _icon;     // the world's icon
    Engine::Ref<Definitions::World::Skin::GameWorldUISetters::GameWorldUIElementSetter> _worldName;
    Engine::Ref<Engine::CanvasGroup> _nameGroup;
    float _AppearSeconds = 0.3f;
    Pace _newWorldPace{1, 0.8f, 0.5f}, _knownWorldPace;
    Engine::Ref<const Definitions::World::Skin::GameWorldSkin> _currentSkin;  // null before the first level
    int _worldIndex = 0;                                                      // current world of the main flow
    Engine::Held<Engine::Material> _holeMaterial;
};

}  // namespace Kelmar::UI
