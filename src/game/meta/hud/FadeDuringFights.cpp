#include "game/meta/hud/FadeDuringFights.h"

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::UI {

static bool IsAiming(const GameplayManager& gameplay) {
    const auto* hero = gameplay.Hero();
    return hero && hero->IsAiming();
}
static bool IsInBossFight(const GameplayManager& gameplay) {
    const auto* level = gameplay.CurrentLevelInstance();
    const bool isPlaying = Gameplay::GameState::Current() == &Gameplay::GameState::Playing();
    return isPlaying && level && level->LevelInstanceSO()->Type->IsBossFight();
}

void FadeDuringFights::Describe(TypeBuilder<FadeDuringFights>& type) {
    type.Base<Component>().Field<&FadeDuringFights::_canvasGroup>("canvasGroup");
}
void FadeDuringFights::OnWake() { AGame::WhenService<GameplayManager>().Then({this, &FadeDuringFights::OnGameplayManager}); }
void FadeDuringFights::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalCheckpointProgressChanged.AddListener({this, &FadeDuringFights::OnCheckpointProgressChanged});
}
void FadeDuringFights::OnLateFrame() {
    const auto* gameplay = AGame::Service<GameplayManager>();
    const auto* windows = AGame::Service<Orvik::View::Window::WindowManager>();
    const bool isWindowOpen = windows && !windows->OpenedWindows().empty();
    if (isWindowOpen)
        _isHidden = false;
    else if (gameplay && (IsAiming(*gameplay) || IsInBossFight(*gameplay)))
        _isHidden = true;

    constexpr float FadeSeconds = 0.4f;
    const float maxChange = Time::UnscaledDelta() / FadeSeconds;
    _canvasGroup->SetAlpha(Math::MoveTowards(_canvasGroup->Alpha(), _isHidden ? 0 : 1, maxChange));
}

}  // namespace Kelmar::UI
