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

// When a level looks other than the one before, the round sign of its world appears with its name on a dark page and opens as a hole
// into the level. In real time, and after an advert that comes between the two.
class WorldOpening : public Definitions::World::Skin::AGameWorldElementSwitcher {
public:
    static void Describe(Engine::TypeBuilder<WorldOpening>& type);
    void SwitchByGameModeSkin(const Definitions::World::Skin::GameWorldSkin& skin) override;

private:
    void Play();
    void Open(float share);  // 0: the hole is as large as the sign, 1: it is larger than the screen

    Engine::Ref<Engine::Graphic> _Cover;
    Engine::Ref<Engine::Image> _Sign;
    Engine::Ref<Definitions::World::Skin::GameWorldUISetters::GameWorldUIElementSetter> _Name;
    Engine::Ref<Engine::CanvasGroup> _NameGroup;
    float _AppearSeconds = 0.3f, _StaySeconds = 1, _OpenSeconds = 0.8f;
    float _LookSeconds = 0.5f;                                          // before news cover the level
    Engine::Ref<const Definitions::World::Skin::GameWorldSkin> _shown;  // none before the first level
    Engine::Held<Engine::Material> _hole;
};

}  // namespace Kelmar::UI
