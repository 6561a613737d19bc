#include "game/flow/flows/GameProgressManager.h"

#include "framework/saving/game/SaveData.h"
#include "game/flow/manager/GameplayManager.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Kelmar::Worlds {

void GameProgressManager::Describe(TypeBuilder<GameProgressManager>& type) { type.Base<ALoadableServiceManager<GameProgressManager>>(); }

Routine GameProgressManager::ServiceLoadingRoutine() {
    AGameFlow::InitializeReferences();
    _activeGameFlow = &_Main;
    co_await Data::WaitForSaveData();
    for (AGameFlow* flow : AllGameFlows()) flow->OnSaveDataLoaded();
}

Definitions::World::Skin::GameWorldSkin* GameProgressManager::CurrentWorldSkin() const {
    return _activeGameFlow ? _activeGameFlow->CurrentWorldSkin() : nullptr;
}
bool GameProgressManager::TryGetFlowByID(GameFlowID gameFlowID, AGameFlow*& gameFlow) {
    for (AGameFlow* flow : AllGameFlows()) {
        if (flow->GameFlowID() != gameFlowID) continue;
        gameFlow = flow;
        return true;
    }
    gameFlow = nullptr;
    return false;
}
void GameProgressManager::ActivateGameFlow(GameFlowID gameFlowID) {
    AGameFlow* flow = nullptr;
    if (!TryGetFlowByID(gameFlowID, flow) || flow == _activeGameFlow) return;
    const Callback<void()> onWorldFlowChanged(this, &GameProgressManager::OnWorldFlowChanged);
    if (_activeGameFlow) _activeGameFlow->SignalCurrentWorldFlowChanged.RemoveListener(onWorldFlowChanged);
    _activeGameFlow = flow;
    SignalGameFlowChanged.Dispatch(*flow);
    SignalCurrentWorldFlowChanged.Dispatch();
    flow->SignalCurrentWorldFlowChanged.AddListener(onWorldFlowChanged);
}

}  // namespace Kelmar::Worlds

namespace Kelmar::Worlds::View {

void ButtonChangeGameFlow::Describe(TypeBuilder<ButtonChangeGameFlow>& type) {
    type.Base<SingleButtonViewBehaviour>().Field<&ButtonChangeGameFlow::_TargetFlow>("_TargetFlow");
}
void ButtonChangeGameFlow::OnButtonClicked() {
    SingleButtonViewBehaviour::OnButtonClicked();
    AGame::RequiredService<GameProgressManager>().ActivateGameFlow(_TargetFlow);
    AGame::RequiredService<Gameplay::GameplayManager>().RestartLevelFromCheckpoint();
}

}  // namespace Kelmar::Worlds::View
