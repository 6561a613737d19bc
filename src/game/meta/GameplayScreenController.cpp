#include "game/meta/GameplayScreenController.h"

#include "engine/core/Promise.h"
#include "engine/core/Resettable.h"
#include "game/flow/manager/GameplayManager.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;

namespace Kelmar {
namespace {

Promise<>& FirstActivation() {
    static constinit Resettable<Promise<>> promise;
    return *promise;
}

}  // namespace

void GameplayScreenController::Describe(TypeBuilder<GameplayScreenController>& type) { type.Base<KelmarScreenController>(); }
void GameplayScreenController::DoWhenScreenActive(Callback<void()> callback) { FirstActivation().Then(std::move(callback)); }

Routine GameplayScreenController::InitializeScreen() {
    co_await KelmarScreenController::InitializeScreen();
    if (auto* gameplay = AGame::Service<GameplayManager>()) gameplay->InitializeLevel();
}
void GameplayScreenController::OnScreenActiveChange(bool active) {
    KelmarScreenController::OnScreenActiveChange(active);
    if (active)
        FirstActivation().Resolve();
    else if (auto* gameplay = AGame::Service<GameplayManager>())
        gameplay->PausePlaybackUntilLevelRegainsFocus();
}

}  // namespace Kelmar
