#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/view/SingleButtonViewBehaviour.h"
#include "game/flow/flows/GameFlow.h"

namespace Kelmar::Worlds {

// A service of the start-up: both flows, and which of them is played. It is there once the saves are loaded.
class GameProgressManager : public Orvik::Core::ALoadableServiceManager<GameProgressManager> {
public:
    static void Describe(Engine::TypeBuilder<GameProgressManager>& type);

    MainGameFlow& Main() { return _Main; }
    SecretGameFlow& Secret() { return _Secret; }
    AGameFlow* ActiveGameFlow() const { return _activeGameFlow; }
    std::array<AGameFlow*, 2> AllGameFlows() { return {&_Main, &_Secret}; }
    bool TryGetFlowByID(GameFlowID gameFlowID, AGameFlow*& gameFlow);
    void ActivateGameFlow(GameFlowID gameFlowID);
    Definitions::World::Skin::GameWorldSkin* CurrentWorldSkin() const;

    // Of the active flow.
    std::shared_ptr<AGameFlow::LevelInstanceSO> GetLevelInstance() { return _activeGameFlow->GetLevelInstance(); }
    void UnlockNextLevel() { _activeGameFlow->UnlockNextLevel(); }
    void GoToPrevLevel() { _activeGameFlow->GoToPrevLevel(); }
    void ProceedToNextLevel() { _activeGameFlow->ProceedToUpcomingLevel(); }
    void SaveLevelCheckpointProgress(Level::RuntimeLevelInstance& levelInstance, Level::Waypoint& checkpointWaypoint) {
        _activeGameFlow->SaveLevelCheckpointProgress(levelInstance, checkpointWaypoint);
    }
    void LoadLevelCheckpointProgress(Level::RuntimeLevelInstance& levelInstance, AGameFlow::HeroCharacterController& hero) {
        _activeGameFlow->LoadLevelCheckpointProgress(levelInstance, hero);
    }

    Engine::Signal<AGameFlow&> SignalGameFlowChanged;
    Engine::Signal<> SignalCurrentWorldFlowChanged;  // with the flow, and of the active flow once it was changed

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    void OnWorldFlowChanged() { SignalCurrentWorldFlowChanged.Dispatch(); }

    MainGameFlow _Main;
    SecretGameFlow _Secret;
    AGameFlow* _activeGameFlow = nullptr;
};

}  // namespace Kelmar::Worlds

namespace Kelmar::Worlds::View {

class ButtonChangeGameFlow : public Orvik::View::SingleButtonViewBehaviour {  // the level of the other flow takes the present one's place
public:
    static void Describe(Engine::TypeBuilder<ButtonChangeGameFlow>& type);

protected:
    void OnButtonClicked() override;

private:
    GameFlowID _TargetFlow = GameFlowID::Main;
};

}  // namespace Kelmar::Worlds::View
