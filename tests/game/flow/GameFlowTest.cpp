#include <gtest/gtest.h>

#include <limits>

#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/flows/WorldFlowDefinition.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Definitions::World;
using namespace Kelmar::Worlds;
using Kelmar::Data::SaveData;
using Orvik::Data::GlobalData;

namespace {

std::string SectionNamesOf(const SaveDataTypes::LevelInstanceSO& level) {
    std::string names;
    for (const auto& section : level.Sections) names += (names.empty() ? "" : " ") + section.SectionName;
    return names;
}

// Uses the worlds in tests/content/Flow. The first has two levels. The other has three and is repeated.
struct GameFlowTest : testing::Test {
    GameFlowTest() { Start(); }
    void Start() {
        auto& game = SceneObject::Make("Game").Add<KelmarGame>();
        GlobalData::RegisterData(Content::Load<LevelSectionProvider>("Flow/Sections"));
        GlobalData::RegisterData(Content::Load<WorldLevelFlowProvider>("Flow/Flows"));
        GlobalData::RegisterData(Content::Load<GameWorldDefinitionsTranslator>("Flow/Worlds"));
        GlobalData::RegisterData(Content::Load<GameWorldSkinsTranslator>("Flow/Skins"));
        game.StartRoutine(SaveData::LoadAsync());
        Manager = &SceneObject::Make("Progress").Add<GameProgressManager>();
        game.StartRoutine(Manager->LoadingRoutine());
        EXPECT_FALSE(Manager->CurrentWorldSkin());
        EXPECT_TRUE(World->RunUntil([] { return Orvik::Core::AGame::IsServiceRegistered<GameProgressManager>(); }, 0.001));
    }
    void Restart() {
        SaveData::WorldProgressDS().Save();
        World.reset();
        World = std::make_unique<TestWorld>();
        Start();
    }
    MainGameFlowProgressSO& SavedProgress() const { return SaveData::WorldProgress().MainFlowProgress(); }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>();
    GameProgressManager* Manager = nullptr;
};

}  // namespace

TEST_F(GameFlowTest, WorldsAreGeneratedWhenTheirFirstLevelIsUnlocked) {
    MainGameFlow& flow = Manager->Main();
    int worldChangeCount = 0;
    std::vector<int> newLevels;
    flow.SignalCurrentWorldFlowChanged.AddListener([&] { ++worldChangeCount; });
    KelmarGame::EventAggregator().Register<Events::EventNewLevel>([&](const auto& evt) { newLevels.push_back(evt.LevelNumber()); });
    EXPECT_EQ(SavedProgress().MaxVisitedLevelIndex(), -1);
    EXPECT_EQ(SectionNamesOf(*flow.GetLevelInstance()), "Yard Roof");
    EXPECT_EQ(flow.NextWorldStartLevelIndex(), 2);

    const auto firstWorld = flow.ActiveWorldFlow();
    flow.UnlockNextLevel();
    SavedProgress().SetCurrentLevelProgressState(std::make_shared<SaveDataTypes::LevelStateSO>());
    flow.UnlockNextLevel();
    EXPECT_FALSE(SavedProgress().CurrentLevelProgressState());
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->StartIndex, 2);
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->WorldDefinition->Name(), "Harbour");
    EXPECT_EQ(flow.ActiveWorldFlow(), firstWorld) << "the player is still in the first world";
    EXPECT_EQ(worldChangeCount, 0);
    flow.ProceedToUpcomingLevel();
    EXPECT_EQ(flow.ActiveWorldFlow(), SavedProgress().CurrentWorldFlow());
    EXPECT_EQ(worldChangeCount, 1);
    EXPECT_EQ(newLevels, std::vector{3});
    EXPECT_EQ(flow.MaxVisitedLevelIndex(), 2);
    flow.RecordLevelVisited(1);
    EXPECT_EQ(flow.MaxVisitedLevelIndex(), 2);

    const std::string thirdLevel = SectionNamesOf(*flow.GetLevelInstance());
    Restart();
    EXPECT_EQ(SectionNamesOf(*Manager->GetLevelInstance()), thirdLevel);
    for (int i = 0; i < 3; ++i) Manager->UnlockNextLevel();
    EXPECT_EQ(Manager->Main().CurrentWorldIndex(), 2);
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->WorldDefinition->Name(), "City") << "the worlds repeat";
    Manager->GoToPrevLevel();
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->StartIndex, 4)
        << "going back into the previous world generates it anew, from the current level on";
    Manager->Main().ResetLevel();
    Manager->GoToPrevLevel();
    EXPECT_EQ(SectionNamesOf(*Manager->GetLevelInstance()), "Yard Roof");
}

// Worlds in content files can change after a player has saved his progress.
TEST_F(GameFlowTest, SavedWorldsAreRepaired) {
    auto& firstWorld = *Content::Load<WorldFlowDefinition>("Flow/FirstWorld");
    MainGameFlow& flow = Manager->Main();
    flow.UnlockNextLevel();
    const auto checkpoint = std::make_shared<SaveDataTypes::LevelStateSO>();
    SavedProgress().SetCurrentLevelProgressState(checkpoint);
    EXPECT_EQ(SectionNamesOf(*flow.GetLevelInstance()), "Roof");
    EXPECT_EQ(SavedProgress().CurrentLevelProgressState(), checkpoint) << "an intact world keeps its checkpoint";

    SavedProgress().CurrentWorldFlow()->WorldDefinition = {};
    flow.GetLevelInstance();
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->WorldDefinition->Name(), "City");
    EXPECT_FALSE(SavedProgress().CurrentLevelProgressState());
    SavedProgress().CurrentWorldFlow()->LevelList.back()->Sections.clear();
    EXPECT_EQ(SectionNamesOf(*flow.GetLevelInstance()), "Yard Roof");
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->StartIndex, 1) << "a damaged world is generated anew, from the current level on";

    flow.ResetLevel();
    flow.GetLevelInstance();
    flow.UnlockNextLevel();
    SetField(firstWorld, "levelFlow", std::vector<std::shared_ptr<LevelType>>{std::make_shared<LevelTypeBoss>()});
    EXPECT_EQ(flow.GetLevelInstance()->Type->GetAnalyticsLevelTypeID(), "normal")
        << "the world has fewer levels now than the player has completed";
    EXPECT_EQ(SavedProgress().CurrentWorldFlow()->StartIndex, 1);

    for (const int damagedIndex : {-1, std::numeric_limits<int>::max()}) {
        SavedProgress().SetCurrentLevelIndex(damagedIndex);
        Restart();
        EXPECT_EQ(SectionNamesOf(*Manager->GetLevelInstance()), "Yard Roof");
    }

    SavedProgress().SetCurrentLevelIndex(3);
    SavedProgress().SetCurrentWorldFlow(nullptr);
    Restart();
    Manager->GetLevelInstance();
    EXPECT_EQ(Manager->Main().ActiveWorldFlow()->WorldDefinition->Name(), "Harbour") << "the player stays in the same world";
}

TEST_F(GameFlowTest, SwitchesBetweenFlowsAndForwardsChangesOfTheirWorlds) {
    int flowChangeCount = 0, worldChangeCount = 0;
    Manager->SignalGameFlowChanged.AddListener([&](AGameFlow& flow) { flowChangeCount += &flow == Manager->ActiveGameFlow(); });
    Manager->SignalCurrentWorldFlowChanged.AddListener([&] { ++worldChangeCount; });
    Manager->ActivateGameFlow(GameFlowID::Main);
    EXPECT_EQ(flowChangeCount, 0) << "the main flow was already active";
    Manager->ActivateGameFlow(GameFlowID::Secret);
    EXPECT_EQ(flowChangeCount, 1);
    EXPECT_EQ(worldChangeCount, 1);
    EXPECT_EQ(Manager->GetLevelInstance()->Type->GetAnalyticsLevelTypeID(), "secret");
    for (int i = 0; i < 2; ++i) Manager->UnlockNextLevel();
    EXPECT_EQ(Manager->GetLevelInstance()->Type->GetAnalyticsLevelTypeID(), "secret") << "the levels of the secret flow repeat";
    EXPECT_EQ(Manager->Main().CurrentLevelIndex(), 0);

    Manager->ActivateGameFlow(GameFlowID::Main);
    Manager->Main().ProceedToUpcomingLevel();
    EXPECT_EQ(worldChangeCount, 3) << "the signal of the active flow is forwarded";
}
