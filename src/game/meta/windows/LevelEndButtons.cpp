#include "game/meta/windows/LevelEndButtons.h"

#include "engine/ui/Controls.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/rewards/VideoButton.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar::UI {

void ButtonProceedToNextLevel::Describe(TypeBuilder<ButtonProceedToNextLevel>& type) {
    type.Base<AWindowBehaviour>().Field<&ButtonProceedToNextLevel::_button>("_button");
}
void ButtonProceedToNextLevel::OnShow() {
    if (!_button) _button = Get<Button>();
    if (_button) ListenWhileShown(_button->SignalClicked(), {this, &ButtonProceedToNextLevel::OnClicked});
}
void ButtonProceedToNextLevel::OnClicked() {
    auto& gameplay = AGame::RequiredService<GameplayManager>();
    gameplay.TerminateLevel();
    AGame::RequiredService<Worlds::GameProgressManager>().ProceedToNextLevel();
    gameplay.InitializeLevel();
    CloseWindow(/*immediately=*/false);
}

void ButtonRestartFromCheckpoint::Describe(TypeBuilder<ButtonRestartFromCheckpoint>& type) {
    type.Base<AWindowBehaviour>().Field<&ButtonRestartFromCheckpoint::_button>("_button");
}
void ButtonRestartFromCheckpoint::OnShow() {
    if (!_button) _button = Get<Button>();
    if (_button) ListenWhileShown(_button->SignalClicked(), {this, &ButtonRestartFromCheckpoint::OnClicked});
}
void ButtonRestartFromCheckpoint::OnClicked() {
    CloseWindow(/*immediately=*/false);
    AGame::RequiredService<GameplayManager>().RestartLevelFromCheckpoint();
}

void ButtonSkipLevel::Describe(TypeBuilder<ButtonSkipLevel>& type) {
    type.Base<AWindowBehaviour>().Field<&ButtonSkipLevel::_videoButton>("_videoButton");
}
void ButtonSkipLevel::OnShow() {
    if (!_videoButton) _videoButton = Get<Adverts::VideoButton>();
    if (_videoButton) ListenWhileShown(_videoButton->SignalVideoWatched, {this, &ButtonSkipLevel::OnWatched});
}
void ButtonSkipLevel::OnWatched() {
    AGame::RequiredService<GameplayManager>().SkipLevel();
    CloseWindow(/*immediately=*/false);
}

}  // namespace Kelmar::UI
