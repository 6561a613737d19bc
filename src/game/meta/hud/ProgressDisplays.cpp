#include "game/meta/hud/ProgressDisplays.h"

#include "engine/render/ParticleSystem.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Definitions::World::LevelType;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Worlds::GameProgressManager;
using Orvik::Core::AGame;

namespace Kelmar::UI {

void CheckpointProgressDisplay::Describe(TypeBuilder<CheckpointProgressDisplay>& type) {
    type.Base<Component>().Field<&CheckpointProgressDisplay::cells>("cells").Field<&CheckpointProgressDisplay::fx>("fx");
}
void CheckpointProgressDisplay::OnStart() {
    SetInitialState();
    AGame::WhenService<GameplayManager>().Then({this, &CheckpointProgressDisplay::OnGameplayManager});
}
void CheckpointProgressDisplay::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalCheckpointProgressChanged.AddListener({this, &CheckpointProgressDisplay::OnCheckpointProgressChanged});
    Refresh(/*playEffect=*/false);
}
void CheckpointProgressDisplay::Refresh(bool playEffect) {
    int passedCount = 0, totalCount = 0;
    if (const auto* manager = AGame::Service<GameplayManager>()) manager->GetCheckpointProgress(passedCount, totalCount);

    constexpr int minFlagCount = 2;
    if (totalCount < minFlagCount) {
        SetInitialState();  // hides the row of flags
        return;
    }

    const bool isBetweenStartAndEnd = passedCount > 0 && passedCount < totalCount;
    if (playEffect && isBetweenStartAndEnd && fx) fx->Play();

    // Mark the flags that the hero has passed.
    cells.SetCount(totalCount);
    cells.ForEachActive([passedCount](int index, auto& cell) { cell.SetState(index < passedCount); });
}

void WorldProgressCell::Describe(TypeBuilder<WorldProgressCell>& type) {
    type.Base<Component>()
        .Field<&WorldProgressCell::stateSwitcher>("stateSwitcher")
        .Field<&WorldProgressCell::iconSwitcher>("iconSwitcher");
}
void WorldProgressCell::Setup(int selfLevelIndex, int currentLevelIndex, const LevelType& levelType) {
    const WorldProgressLevelState state = EvaluateState(selfLevelIndex, currentLevelIndex);
    stateSwitcher->ApplyState(state);
    iconSwitcher->ApplyState(EvaluateIcon(levelType, state));
}
WorldProgressLevelState WorldProgressCell::EvaluateState(int selfLevelIndex, int currentLevelIndex) {
    using enum WorldProgressLevelState;
    if (selfLevelIndex == currentLevelIndex) return Current;
    return selfLevelIndex < currentLevelIndex ? Completed : Future;
}
WorldProgressLevelIcon WorldProgressCell::EvaluateIcon(const LevelType& levelType, WorldProgressLevelState state) {
    using enum WorldProgressLevelIcon;
    const WorldProgressLevelIcon icon = levelType.WorldProgressLevelIcon();
    const bool isCompletedSpecialLevel = state == WorldProgressLevelState::Completed && icon != Normal;
    return isCompletedSpecialLevel ? SpecialCompleted : icon;
}

void WorldIconDisplay::Describe(TypeBuilder<WorldIconDisplay>& type) {
    type.Base<Component>().Field<&WorldIconDisplay::iconImage>("iconImage");
}
void WorldIconDisplay::SetWorld(const Definitions::World::Skin::GameWorldSkin& worldSkin) {
    if (iconImage) iconImage->SetSprite(worldSkin.Icon());
}

void WorldProgressDisplay::Describe(TypeBuilder<WorldProgressDisplay>& type) {
    type.Base<Component>()
        .Field<&WorldProgressDisplay::_CurrentWorldIcon>("_CurrentWorldIcon")
        .Field<&WorldProgressDisplay::_NextWorldIcon>("_NextWorldIcon")
        .Field<&WorldProgressDisplay::_GameFlowTypeState>("_GameFlowTypeState")
        .Field<&WorldProgressDisplay::_Cells>("_Cells");
}
void WorldProgressDisplay::OnStart() { AGame::WhenService<GameProgressManager>().Then({this, &WorldProgressDisplay::OnProgressManager}); }
void WorldProgressDisplay::OnProgressManager(Ref<GameProgressManager> manager) {
    manager->SignalCurrentWorldFlowChanged.AddListener({this, &WorldProgressDisplay::Refresh});
    AGame::WhenService<GameplayManager>().Then({this, &WorldProgressDisplay::OnGameplayManager});
}
void WorldProgressDisplay::OnGameplayManager(Ref<GameplayManager> manager) {
    manager->SignalNewLevelLoaded.AddListener({this, &WorldProgressDisplay::OnNewLevelLoaded});
    Refresh();
}
void WorldProgressDisplay::Refresh() {
    auto* progress = AGame::Service<GameProgressManager>();
    if (!progress) return;
    if (_GameFlowTypeState) _GameFlowTypeState->ApplyState(progress->ActiveGameFlow()->GameFlowID());

    // The icons and cells show the progress in the main flow. While another flow is active, they stay unchanged.
    Worlds::MainGameFlow& mainFlow = progress->Main();
    const bool isMainFlowActive = progress->ActiveGameFlow() == &mainFlow;
    if (!isMainFlowActive || !mainFlow.ActiveWorldFlow()) return;

    ShowWorldIcon(_CurrentWorldIcon, mainFlow.CurrentWorldIndex());
    ShowWorldIcon(_NextWorldIcon, mainFlow.CurrentWorldIndex() + 1);
    ShowLevelCells(mainFlow);
}

void WorldProgressDisplay::ShowLevelCells(const Worlds::MainGameFlow& mainFlow) {
    // Show one cell for each level of the current world.
    const auto& world = *mainFlow.ActiveWorldFlow();
    if (!world.IsLevelListValid()) return;  // the save is damaged; the list is repaired before the level is built
    const int currentLevelIndex = mainFlow.CurrentLevelIndex() - world.StartIndex;
    _Cells.SetCount(static_cast<int>(world.LevelList.size()));
    _Cells.ForEachActive(
        [&](int index, auto& cell) { cell.Setup(index, currentLevelIndex, *world.LevelList[static_cast<std::size_t>(index)]->Type); });
}
void WorldProgressDisplay::ShowWorldIcon(const Ref<WorldIconDisplay>& display, int worldIndex) {
    const auto world = Worlds::MainGameFlow::GetWorldDefinition(worldIndex);
    auto* skin = world ? world->GetWorldSkinForLevel(0) : nullptr;
    if (display && skin && skin->Current()) display->SetWorld(*skin->Current());
}

}  // namespace Kelmar::UI
