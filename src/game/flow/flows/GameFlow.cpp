#include "game/flow/flows/GameFlow.h"

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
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

struct SettingsAssets {
    Ref<GameWorldSkinsTranslator> WorldSkins;
    Ref<GameWorldDefinitionsTranslator> WorldDefinitions;
    Ref<LevelSectionProvider> Sections;
    Ref<WorldLevelFlowProvider> Flows;
    std::unique_ptr<WorldInstanceBuilder> Builder;
};
SettingsAssets& Settings() {
    static constinit Resettable<SettingsAssets> settings;
    return *settings;
}
template <class T> T* GetRequiredAsset() {
    if (T* asset = Orvik::Data::GlobalData::Get<T>()) return asset;
    throw Error("[AGameFlow] no " + std::string(TypeOf<T>().ShortName()) + " is registered in GlobalData");
}

// Returns the item at the index. After the last item, the list starts again. The error message names the owner of the list.
template <class T> const T& GetCyclicItem(const std::vector<T>& list, int index, const Object& owner) {
    if (list.empty()) throw Error("[AGameFlow] '" + owner.Name() + "' lists no world or level");
    return list[static_cast<std::size_t>(index) % list.size()];
}
Skin::GameWorldSkin* GetSkin(const GameWorldDefinition* world, int levelIndexWithinWorld) {
    const auto* skin = world ? world->GetWorldSkinForLevel(levelIndexWithinWorld) : nullptr;
    return skin ? skin->Current().Get() : nullptr;
}

}  // namespace

void AGameFlow::InitializeReferences() {
    Settings() = {.WorldSkins = GetRequiredAsset<GameWorldSkinsTranslator>(),
                  .WorldDefinitions = GetRequiredAsset<GameWorldDefinitionsTranslator>(),
                  .Sections = GetRequiredAsset<Definitions::World::LevelSectionProvider>(),
                  .Flows = GetRequiredAsset<Definitions::World::WorldLevelFlowProvider>(),
                  .Builder = nullptr};
    Settings().Builder = std::make_unique<Worlds::WorldInstanceBuilder>(LevelSectionProvider());
}
GameWorldSkinsTranslator& AGameFlow::WorldSkinsTranslator() { return *Settings().WorldSkins; }
GameWorldDefinitionsTranslator& AGameFlow::WorldDefinitionsTranslator() { return *Settings().WorldDefinitions; }
LevelSectionProvider& AGameFlow::LevelSectionProvider() { return *Settings().Sections; }
WorldLevelFlowProvider& AGameFlow::WorldLevelFlowProvider() { return *Settings().Flows; }
WorldInstanceBuilder& AGameFlow::WorldInstanceBuilder() { return *Settings().Builder; }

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
    const GameWorldDefinitionsTranslator& worlds = WorldDefinitionsTranslator();
    return GetCyclicItem(worlds.OrderedWorlds(), worldIndex, worlds);
}
Skin::GameWorldSkin* MainGameFlow::CurrentWorldSkin() const {
    if (!_activeWorldFlow) return nullptr;
    const int levelIndexWithinWorld = CurrentLevelIndex() - _activeWorldFlow->StartIndex;
    return GetSkin(_activeWorldFlow->WorldDefinition.Get(), levelIndexWithinWorld);
}

std::shared_ptr<AGameFlow::LevelInstanceSO> MainGameFlow::GetLevelInstance() {
    UpdateSavedWorld();  // the saved world may be missing, outdated or already finished
    const WorldFlowInstanceSO& world = *FlowSaveData().CurrentWorldFlow();
    if (IsBeyondSavedWorld()) throw Error("[MainGameFlow] world " + std::to_string(world.WorldIndex) + " has a level without sections");
    const int levelIndexWithinWorld = CurrentLevelIndex() - world.StartIndex;
    return world.LevelList[static_cast<std::size_t>(levelIndexWithinWorld)];
}
void MainGameFlow::UpdateSavedWorld() {
    // If the saved world was active and is replaced, make the new one active.
    const MainGameFlowProgressSO& progress = FlowSaveData();
    const bool wasSavedWorldActive = _activeWorldFlow == progress.CurrentWorldFlow();
    EnsureSavedWorldContainsCurrentLevel();
    if (wasSavedWorldActive) _activeWorldFlow = progress.CurrentWorldFlow();
}
void MainGameFlow::EnsureSavedWorldContainsCurrentLevel() {
    // If there is no saved world, or if it starts after the current level, begin again with the first world.
    const MainGameFlowProgressSO& progress = FlowSaveData();
    const bool isBeforeSavedWorld = progress.CurrentWorldFlow() && CurrentLevelIndex() < progress.CurrentWorldFlow()->StartIndex;
    if (!progress.CurrentWorldFlow() || isBeforeSavedWorld) GenerateInitialWorldFlow();

    // If the saved world ends before the current level, replace it by a world that starts at this level.
    StartNextWorldIfFinished();

    // Regenerate saved levels that are damaged or outdated. The repaired world may have fewer levels, so check its end once more.
    FixWorldFlowIfInvalid(*progress.CurrentWorldFlow());
    StartNextWorldIfFinished();
}
void MainGameFlow::StartNextWorldIfFinished() {
    if (IsBeyondSavedWorld()) OnWorldFinished();
}
void MainGameFlow::UnlockNextLevel() {
    AGameFlowOf::UnlockNextLevel();
    StartNextWorldIfFinished();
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
    constexpr int maxPlausibleIndex = 1'000'000;  // a save file with a higher index is damaged
    if (CurrentLevelIndex() < 0 || CurrentLevelIndex() > maxPlausibleIndex) ResetLevel();
    if (!IsFlowValid(FlowSaveData().CurrentWorldFlow().get())) GenerateInitialWorldFlow();
    _activeWorldFlow = FlowSaveData().CurrentWorldFlow();
}

std::shared_ptr<AGameFlow::WorldFlowInstanceSO> MainGameFlow::GenerateWorldFlow(int startLevelIndex) {
    int worldIndex = 0;
    const WorldFlowDefinition& definition = WorldLevelFlowProvider().GetWorldFlowByLevelIndex(startLevelIndex, worldIndex);
    auto levels = WorldInstanceBuilder().GenerateLevelsFromDefinition(definition, startLevelIndex);
    return std::make_shared<WorldFlowInstanceSO>(worldIndex, startLevelIndex, std::move(levels), GetWorldDefinition(worldIndex));
}
void MainGameFlow::GenerateInitialWorldFlow() {
    constexpr int startLevelIndex = 0;
    FlowSaveData().SetCurrentWorldFlow(GenerateWorldFlow(startLevelIndex));
    SaveData::WorldProgress().SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
}
void MainGameFlow::OnWorldFinished() { FlowSaveData().SetCurrentWorldFlow(GenerateWorldFlow(CurrentLevelIndex())); }

bool MainGameFlow::FixLevelList(WorldFlowInstanceSO& worldFlow) {
    // This call also corrects the saved WorldIndex.
    const WorldFlowDefinition& definition = WorldLevelFlowProvider().GetWorldFlowByLevelIndex(worldFlow.StartIndex, worldFlow.WorldIndex);

    // Regenerate all levels if the list is damaged. Otherwise, regenerate only the levels that are outdated.
    if (worldFlow.IsLevelListValid())
        return WorldInstanceBuilder().FixLevelsIfInvalid(definition, worldFlow.LevelList, worldFlow.StartIndex);
    worldFlow.LevelList = WorldInstanceBuilder().GenerateLevelsFromDefinition(definition, worldFlow.StartIndex);
    return true;
}
void MainGameFlow::FixWorldFlowIfInvalid(WorldFlowInstanceSO& worldFlow) {
    bool isChanged = FixLevelList(worldFlow);

    // An update of the game may have removed the world. Replace it by the world that now has its index.
    if (!worldFlow.WorldDefinition || !worldFlow.WorldDefinition->IsValid()) {
        worldFlow.WorldDefinition = GetWorldDefinition(worldFlow.WorldIndex);
        isChanged = true;
    }

    if (!isChanged) return;
    ClearCheckpoint();  // the saved checkpoint belongs to the old levels
    SaveData::WorldProgress().SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
}

SecretGameFlowProgressSO& SecretGameFlow::FlowSaveData() const { return SaveData::WorldProgress().SecretFlowProgress(); }
Skin::GameWorldSkin* SecretGameFlow::CurrentWorldSkin() const {
    const GameWorldDefinitionsTranslator& worlds = WorldDefinitionsTranslator();
    const Ref<GameWorldDefinition> world = GetCyclicItem(worlds.SecretWorlds(), CurrentLevelIndex(), worlds);
    return GetSkin(world.Get(), CurrentLevelIndex());
}
std::shared_ptr<AGameFlow::LevelInstanceSO> SecretGameFlow::GetLevelInstance() {
    const WorldFlowDefinition& flow = *WorldLevelFlowProvider().SecretFlow();
    const std::shared_ptr<LevelType>& levelType = GetCyclicItem(flow.Flow(), CurrentLevelIndex(), flow);
    return WorldInstanceBuilder().GenerateLevelInstance(levelType, CurrentLevelIndex());
}

}  // namespace Kelmar::Worlds
