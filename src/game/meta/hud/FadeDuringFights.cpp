#include "game/meta/hud/FadeDuringFights.h"

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::UI {

void FadeDuringFights::Describe(TypeBuilder<FadeDuringFights>& type) {
    type.Base<Component>().Field<&FadeDuringFights::_canvasGroup>("canvasGroup");
}
void FadeDuringFights::OnWake() { AGame::WhenService<GameplayManager>().Then({this, &FadeDuringFights::OnGameplayManager}); }
void FadeDuringFights::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalCheckpointProgressChanged.AddListener({this, &FadeDuringFights::OnCheckpointProgressChanged});
}
void FadeDuringFights::OnLateFrame() {
    const auto* gameplay = AGame::Service<GameplayManager>();
    const auto* hero = gameplay ? gameplay->Hero() : nullptr;
    const auto* windows = AGame::Service<Orvik::View::Window::WindowManager>();
    const bool isWindowOpen = windows && !windows->OpenedWindows().empty();
    if (isWindowOpen)
        _isPale = false;
    else if (hero && hero->AimLaser().CurrentOpacity() > 0)
        _isPale = true;

    constexpr float PaleAlpha = 0.45f, FadeSeconds = 0.4f;
    const float maxChange = Time::UnscaledDelta() / FadeSeconds;
    _canvasGroup->SetAlpha(Math::MoveTowards(_canvasGroup->Alpha(), _isPale ? PaleAlpha : 1, maxChange));
}

}  // namespace Kelmar::UI
