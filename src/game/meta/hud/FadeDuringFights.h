#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class CanvasGroup;
}
namespace Kelmar::Gameplay {
class GameplayManager;
struct CheckpointPassedContext;
}  // namespace Kelmar::Gameplay

namespace Kelmar::UI {

// Hides a part of the HUD as soon as the hero aims, so that the player looks at the fight. To avoid flickering between two fights, the part
// stays hidden until the hero passes a checkpoint, a window opens, for example that of a trader, or the level ends. A boss fight hides it
// all the time, because the boss's health is displayed there.
class FadeDuringFights : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FadeDuringFights>& type);

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnCheckpointProgressChanged(const Gameplay::CheckpointPassedContext&) { _isHidden = false; }

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    bool _isHidden = false;
};

}  // namespace Kelmar::UI
