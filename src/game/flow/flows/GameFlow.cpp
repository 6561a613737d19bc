#include "game/flow/flows/GameFlow.h"

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/levels/WorldInstanceBuilder.h"

using namespace Engine;
using namespace Kelmar::Definitions::World;
using Kelmar::Data::SaveData;

namespace Kelmar::Worlds {
namespace {

struct References {
    Ref<GameWorldSkinsTranslator> WorldSkins;
    Ref<GameWorldDefinitionsTranslator> WorldDefinitions;
    Ref<LevelSectionProvider> Sections;
    Ref<WorldLevelFlowProvider> Flows;
    std::unique_ptr<WorldInstanceBuilder> Builder;
};
References& Shared() {
    static constinit ProcessState<References> references;
    return *references;
}
template <class T> T* Required() {
    if (T* settings = Orvik::Data::GlobalData::Get<T>()) return settings;
    throw Error("[AGameFlow] no " + std::string(TypeOf<T>().ShortName()) + " is registered in GlobalData");
}

template <class T> const T& CyclicItem(const std::vector<T>& list, int index, const Object& asset) {
    if (list.empty()) throw Error("[AGameFlow] '" + asset.Name() + "' lists no world or level");
    return list[static_cast<std::size_t>(index) % list.size()];
}
Skin::GameWorldSkin* SkinOf(const GameWorldDefinition* world, int levelIndex) {
    const auto* skin = world ? world->GetWorldSkinForLevel(levelIndex) : nullptr;
    return skin ? skin->Current().Get() : nullptr;
}

}  // namespace

void AGameFlow::InitializeReferences() {
    Shared() = {Required<GameWorldSkinsTranslator>(), Required<GameWorldDefinitionsTranslator>(),
                Required<Definitions::World::LevelSectionProvider>(), Required<Definitions::World::WorldLevelFlowProvider>(), nullptr};
    Shared().Builder = std::make_unique<Worlds::WorldInstanceBuilder>(LevelSectionProvider());
}
GameWorldSkinsTranslator& AGameFlow::WorldSkinsTranslator() { return *Shared().WorldSkins; }
GameWorldDefinitionsTranslator& AGameFlow::WorldDefinitionsTranslator() { return *Shared().WorldDefinitions; }
LevelSectionProvider& AGameFlow::LevelSectionProvider() { return *Shared().Sections; }
WorldLevelFlowProvider& AGameFlow::WorldLevelFlowProvider() { return *Shared().Flows; }
WorldInstanceBuilder& AGameFlow::WorldInstanceBuilder() { return *Shared().Builder; }

void AGameFlow::Save(Level::RuntimeLevelInstance& levelInstance, AGameFlowProgressSO& progress) {
    progress.SetCurrentLevelProgressState(levelInstance.GetStateSO());
}
void AGameFlow::Load(Level::RuntimeLevelInstance& levelInstance, HeroCharacterController& hero, const AGameFlowProgressSO& progress) {
    levelInstance.ApplyLevelStateSO(progress.CurrentLevelProgressState(), hero);
}

MainGameFlowProgressSO& MainGameFlow::FlowSaveData() const { return SaveData::WorldProgress().MainFlowProgress(); }
int MainGameFlow::CurrentWorldStartLevelIndex() const {
    const auto& world = FlowSaveData().CurrentWorldFlow();
    return world && world->IsLevelListValid() ? world->StartIndex : 0;
}
int MainGameFlow::NextWorldStartLevelIndex() const {
    const auto& world = FlowSaveData().CurrentWorldFlow();
    return world && world->IsLevelListValid() ? world->StartIndex + static_cast<int>(world->LevelList.size()) : 0;
}
Ref<GameWorldDefinition> MainGameFlow::GetWorldDefinition(int worldIndex) {
    return CyclicItem(WorldDefinitionsTranslator().OrderedWorlds(), worldIndex, WorldDefinitionsTranslator());
}
Skin::GameWorldSkin* MainGameFlow::CurrentWorldSkin() const {
    return _activeWorldFlow ? SkinOf(_activeWorldFlow->WorldDefinition.Get(), CurrentLevelIndex() - _activeWorldFlow->StartIndex) : nullptr;
}

std::shared_ptr<AGameFlow::LevelInstanceSO> MainGameFlow::GetLevelInstance() {
    const MainGameFlowProgressSO& progress = FlowSaveData();
    const bool isSavedWorldActive = _activeWorldFlow == progress.CurrentWorldFlow();
    const auto isBeyondWorld = [this] { return CurrentLevelIndex() >= NextWorldStartLevelIndex(); };

    if (!progress.CurrentWorldFlow() || CurrentLevelIndex() < progress.CurrentWorldFlow()->StartIndex) GenerateInitialWorldFlow();
    if (isBeyondWorld()) OnWorldFinished();
    FixWorldFlowIfInvalid(*progress.CurrentWorldFlow());
    if (isBeyondWorld()) OnWorldFinished();                                  // the repaired world may have fewer levels
    if (isSavedWorldActive) _activeWorldFlow = progress.CurrentWorldFlow();  // may have been replaced above

    const WorldFlowInstanceSO& world = *progress.CurrentWorldFlow();
    if (isBeyondWorld()) throw Error("[MainGameFlow] world " + std::to_string(world.WorldIndex) + " has a level without sections");
    return world.LevelList[static_cast<std::size_t>(CurrentLevelIndex() - world.StartIndex)];
}
void MainGameFlow::UnlockNextLevel() {
    AGameFlowOf::UnlockNextLevel();
    if (CurrentLevelIndex() >= NextWorldStartLevelIndex()) OnWorldFinished();
}
void MainGameFlow::GoToPrevLevel() {
    AGameFlowOf::GoToPrevLevel();
    if (CurrentLevelIndex() < CurrentWorldStartLevelIndex()) OnWorldFinished();
}
void MainGameFlow::ProceedToUpcomingLevel() {
    RecordLevelVisited(CurrentLevelIndex());
    _activeWorldFlow = FlowSaveData().CurrentWorldFlow();
    SignalCurrentWorldFlowChanged.Dispatch();
    KelmarGame::EventAggregator().Trigger(Events::EventNewLevel{.LevelIndex = CurrentLevelIndex()});
}
void MainGameFlow::OnSaveDataLoaded() {
    constexpr int maxPlausibleIndex = 1'000'000;  // a higher one comes from a damaged save
    if (CurrentLevelIndex() < 0 || CurrentLevelIndex() > maxPlausibleIndex) ResetLevel();
    if (!IsFlowValid(FlowSaveData().CurrentWorldFlow().get())) GenerateInitialWorldFlow();
    _activeWorldFlow = FlowSaveData().CurrentWorldFlow();
}

std::shared_ptr<AGameFlow::WorldFlowInstanceSO> MainGameFlow::GenerateWorldFlow(int startLevelIndex) {
    int worldIndex = 0;
    const WorldFlowDefinition& definition = WorldLevelFlowProvider().GetWorldFlowByLevelIndex(startLevelIndex, worldIndex);
    return std::make_shared<WorldFlowInstanceSO>(worldIndex, startLevelIndex,
                                                 WorldInstanceBuilder().GenerateLevelsFromDefinition(definition, startLevelIndex),
                                                 GetWorldDefinition(worldIndex));
}
void MainGameFlow::GenerateInitialWorldFlow() {
    FlowSaveData().SetCurrentWorldFlow(GenerateWorldFlow(0));
    SaveData::WorldProgress().SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
}
void MainGameFlow::OnWorldFinished() { FlowSaveData().SetCurrentWorldFlow(GenerateWorldFlow(CurrentLevelIndex())); }

void MainGameFlow::FixWorldFlowIfInvalid(WorldFlowInstanceSO& worldFlow) {
    const WorldFlowDefinition& definition = WorldLevelFlowProvider().GetWorldFlowByLevelIndex(worldFlow.StartIndex, worldFlow.WorldIndex);
    bool isChanged = true;
    if (worldFlow.IsLevelListValid())
        isChanged = WorldInstanceBuilder().FixLevelsIfInvalid(definition, worldFlow.LevelList, worldFlow.StartIndex);
    else
        worldFlow.LevelList = WorldInstanceBuilder().GenerateLevelsFromDefinition(definition, worldFlow.StartIndex);
    if (!worldFlow.WorldDefinition || !worldFlow.WorldDefinition->IsValid()) {
        worldFlow.WorldDefinition = GetWorldDefinition(worldFlow.WorldIndex);
        isChanged = true;
    }
    if (!isChanged) return;
    ClearCheckpoint();
    SaveData::WorldProgress().SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
}

SecretGameFlowProgressSO& SecretGameFlow::FlowSaveData() const { return SaveData::WorldProgress().SecretFlowProgress(); }
Skin::GameWorldSkin* SecretGameFlow::CurrentWorldSkin() const {
    const auto& worlds = WorldDefinitionsTranslator();
    return SkinOf(CyclicItem(worlds.SecretWorlds(), CurrentLevelIndex(), worlds).Get(), CurrentLevelIndex());
}
std::shared_ptr<AGameFlow::LevelInstanceSO> SecretGameFlow::GetLevelInstance() {
    const WorldFlowDefinition& flow = *WorldLevelFlowProvider().SecretFlow();
    return WorldInstanceBuilder().GenerateLevelInstance(CyclicItem(flow.Flow(), CurrentLevelIndex(), flow), CurrentLevelIndex());
}

}  // namespace Kelmar::Worlds
