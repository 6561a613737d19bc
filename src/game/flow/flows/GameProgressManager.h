#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/view/SingleButtonViewBehaviour.h"
#include "game/flow/flows/GameFlow.h"

namespace Kelmar::Worlds {

// Service with the main flow and the secret flow. ActiveGameFlow() returns the flow that is being played.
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

    // The following functions call the active flow.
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
    // Dispatched when another flow becomes active, and afterwards whenever that flow dispatches its own SignalCurrentWorldFlowChanged.
    Engine::Signal<> SignalCurrentWorldFlowChanged;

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

// A button that activates another flow and replaces the level by the current level of that flow.
class ButtonChangeGameFlow : public Orvik::View::SingleButtonViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ButtonChangeGameFlow>& type);

protected:
    void OnButtonClicked() override;

private:
    GameFlowID _TargetFlow = GameFlowID::Main;
};

}  // namespace Kelmar::Worlds::View
