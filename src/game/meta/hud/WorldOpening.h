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

// When a level looks other than the one before, the round sign of its world appears on a dark page and opens as a hole into the level. In
// real time, and after an advert that comes between the two. A world that the player has never been to takes its time and says its name;
// a bonus level, and the way back from it, are quick. The first level after a start has no sign, unless it opens a later world.
class WorldOpening : public Definitions::World::Skin::AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<WorldOpening>& type);
    void SwitchByGameModeSkin(const Definitions::World::Skin::GameWorldSkin& skin) override;

private:
    struct Pace {
        static void Describe(Engine::TypeBuilder<Pace>& type);
        float StaySeconds = 0.3f, OpenSeconds = 0.5f;
        float LookSeconds = 0;  // before news cover the level
    };
    bool IsWorldNew();          // asked once for each level
    static bool IsPlayerNew();  // he left the game before he came to this world
    void Play(bool isNew);
    void Open(float share);  // 0: the hole is as large as the sign, 1: it is larger than the screen

    Engine::Ref<Engine::Graphic> _Cover;
    Engine::Ref<Engine::Image> _Sign;
    Engine::Ref<Definitions::World::Skin::GameWorldUISetters::GameWorldUIElementSetter> _worldName;
    Engine::Ref<Engine::CanvasGroup> _nameGroup;
    float _AppearSeconds = 0.3f;
    Pace _newWorld{1, 0.8f, 0.5f}, _knownWorld;
    Engine::Ref<const Definitions::World::Skin::GameWorldSkin> _shown;  // none before the first level
    int _worldIndex = 0;                                                // of the main flow
    Engine::Held<Engine::Material> _hole;
};

}  // namespace Kelmar::UI
