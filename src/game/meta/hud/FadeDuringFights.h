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

// Makes a part of the HUD pale as soon as the hero aims, so that the player looks at the fight. To avoid flickering between two fights, the
// part stays pale until the hero passes a checkpoint, a window opens, for example that of a trader, or the level ends.
class FadeDuringFights : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FadeDuringFights>& type);

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    void OnGameplayManager(Engine::Ref<Gameplay::GameplayManager> manager);
    void OnCheckpointProgressChanged(const Gameplay::CheckpointPassedContext&) { _isPale = false; }

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    bool _isPale = false;
};

}  // namespace Kelmar::UI
