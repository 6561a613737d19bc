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
    Refresh(false);
}
void CheckpointProgressDisplay::Refresh(bool isPassing) {
    int passed = 0, count = 0;
    if (const auto* manager = AGame::Service<GameplayManager>()) manager->GetCheckpointProgress(passed, count);
    if (count < 2) return SetInitialState();
    if (isPassing && 0 < passed && passed < count && fx) fx->Play();
    cells.SetCount(count);
    cells.ForEachActive([passed](int index, auto& cell) { cell.SetState(index < passed); });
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
    return state == WorldProgressLevelState::Completed && icon != Normal ? SpecialCompleted : icon;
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
    Worlds::MainGameFlow& flow = progress->Main();
    if (progress->ActiveGameFlow() != &flow || !flow.ActiveWorldFlow()) return;
    const auto showWorld = [](const Ref<WorldIconDisplay>& display, int worldIndex) {
        const auto world = Worlds::MainGameFlow::GetWorldDefinition(worldIndex);
        auto* skin = world ? world->GetWorldSkinForLevel(0) : nullptr;
        if (display && skin && skin->Current()) display->SetWorld(*skin->Current());
    };
    showWorld(_CurrentWorldIcon, flow.CurrentWorldIndex());
    showWorld(_NextWorldIcon, flow.CurrentWorldIndex() + 1);
    const auto& world = *flow.ActiveWorldFlow();
    if (!world.IsLevelListValid()) return;  // the list of a damaged save is repaired before the level is built
    _Cells.SetCount(static_cast<int>(world.LevelList.size()));
    _Cells.ForEachActive([&](int index, auto& cell) {
        cell.Setup(index, flow.CurrentLevelIndex() - world.StartIndex, *world.LevelList[static_cast<std::size_t>(index)]->Type);
    });
}

}  // namespace Kelmar::UI
