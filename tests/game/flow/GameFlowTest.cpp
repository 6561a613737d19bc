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

std::string SectionsOf(const SaveDataTypes::LevelInstanceSO& level) {
    std::string names;
    for (const auto& section : level.Sections) names += (names.empty() ? "" : " ") + section.SectionName;
    return names;
}

// Two worlds of the test content: the first has two levels, the one that repeats has three.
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
    MainGameFlowProgressSO& Saved() const { return SaveData::WorldProgress().MainFlowProgress(); }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>();
    GameProgressManager* Manager = nullptr;
};

}  // namespace

TEST_F(GameFlowTest, WorldsAreGeneratedWhenTheirFirstLevelIsUnlocked) {
    MainGameFlow& flow = Manager->Main();
    int changes = 0;
    std::vector<int> newLevels;
    flow.SignalCurrentWorldFlowChanged.AddListener([&] { ++changes; });
    KelmarGame::EventAggregator().Register<Events::EventNewLevel>([&](const auto& evt) { newLevels.push_back(evt.LevelNumber()); });
    EXPECT_EQ(Saved().MaxVisitedLevelIndex(), -1);
    EXPECT_EQ(SectionsOf(*flow.GetLevelInstance()), "Yard Roof");
    EXPECT_EQ(flow.NextWorldStartLevelIndex(), 2);

    const auto firstWorld = flow.ActiveWorldFlow();
    flow.UnlockNextLevel();
    Saved().SetCurrentLevelProgressState(std::make_shared<SaveDataTypes::LevelStateSO>());
    flow.UnlockNextLevel();
    EXPECT_FALSE(Saved().CurrentLevelProgressState());
    EXPECT_EQ(Saved().CurrentWorldFlow()->StartIndex, 2);
    EXPECT_EQ(Saved().CurrentWorldFlow()->WorldDefinition->Name(), "Harbour");
    EXPECT_EQ(flow.ActiveWorldFlow(), firstWorld) << "the player is still there";
    EXPECT_EQ(changes, 0);
    flow.ProceedToUpcomingLevel();
    EXPECT_EQ(flow.ActiveWorldFlow(), Saved().CurrentWorldFlow());
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(newLevels, std::vector{3});
    EXPECT_EQ(flow.MaxVisitedLevelIndex(), 2);
    flow.RecordLevelVisited(1);
    EXPECT_EQ(flow.MaxVisitedLevelIndex(), 2);

    const std::string third = SectionsOf(*flow.GetLevelInstance());
    Restart();
    EXPECT_EQ(SectionsOf(*Manager->GetLevelInstance()), third);
    for (int i = 0; i < 3; ++i) Manager->UnlockNextLevel();
    EXPECT_EQ(Manager->Main().CurrentWorldIndex(), 2);
    EXPECT_EQ(Saved().CurrentWorldFlow()->WorldDefinition->Name(), "City") << "the worlds repeat";
    Manager->GoToPrevLevel();
    EXPECT_EQ(Saved().CurrentWorldFlow()->StartIndex, 4) << "a world begins where one steps back to";
    Manager->Main().ResetLevel();
    Manager->GoToPrevLevel();
    EXPECT_EQ(SectionsOf(*Manager->GetLevelInstance()), "Yard Roof");
}

// What the saves hold may be older than the authored worlds.
TEST_F(GameFlowTest, SavedWorldsAreRepaired) {
    auto& firstWorld = *Content::Load<WorldFlowDefinition>("Flow/FirstWorld");
    MainGameFlow& flow = Manager->Main();
    flow.UnlockNextLevel();
    const auto checkpoint = std::make_shared<SaveDataTypes::LevelStateSO>();
    Saved().SetCurrentLevelProgressState(checkpoint);
    EXPECT_EQ(SectionsOf(*flow.GetLevelInstance()), "Roof");
    EXPECT_EQ(Saved().CurrentLevelProgressState(), checkpoint) << "nothing was wrong";

    Saved().CurrentWorldFlow()->WorldDefinition = {};
    flow.GetLevelInstance();
    EXPECT_EQ(Saved().CurrentWorldFlow()->WorldDefinition->Name(), "City");
    EXPECT_FALSE(Saved().CurrentLevelProgressState());
    Saved().CurrentWorldFlow()->LevelList.back()->Sections.clear();
    EXPECT_EQ(SectionsOf(*flow.GetLevelInstance()), "Yard Roof");
    EXPECT_EQ(Saved().CurrentWorldFlow()->StartIndex, 1) << "a broken world is generated from here on";

    flow.ResetLevel();
    flow.GetLevelInstance();
    flow.UnlockNextLevel();
    SetField(firstWorld, "levelFlow", std::vector<std::shared_ptr<LevelType>>{std::make_shared<LevelTypeBoss>()});
    EXPECT_EQ(flow.GetLevelInstance()->Type->GetAnalyticsLevelTypeID(), "normal")
        << "the world has become shorter than the player has come";
    EXPECT_EQ(Saved().CurrentWorldFlow()->StartIndex, 1);

    for (const int damaged : {-1, std::numeric_limits<int>::max()}) {
        Saved().SetCurrentLevelIndex(damaged);
        Restart();
        EXPECT_EQ(SectionsOf(*Manager->GetLevelInstance()), "Yard Roof");
    }

    Saved().SetCurrentLevelIndex(3);
    Saved().SetCurrentWorldFlow(nullptr);
    Restart();
    Manager->GetLevelInstance();
    EXPECT_EQ(Manager->Main().ActiveWorldFlow()->WorldDefinition->Name(), "Harbour") << "the player sees where he is";
}

TEST_F(GameFlowTest, OneFlowIsActive) {
    int flows = 0, worlds = 0;
    Manager->SignalGameFlowChanged.AddListener([&](AGameFlow& flow) { flows += &flow == Manager->ActiveGameFlow(); });
    Manager->SignalCurrentWorldFlowChanged.AddListener([&] { ++worlds; });
    Manager->ActivateGameFlow(GameFlowID::Main);
    EXPECT_EQ(flows, 0) << "it is so already";
    Manager->ActivateGameFlow(GameFlowID::Secret);
    EXPECT_EQ(flows, 1);
    EXPECT_EQ(worlds, 1);
    EXPECT_EQ(Manager->GetLevelInstance()->Type->GetAnalyticsLevelTypeID(), "secret");
    for (int i = 0; i < 2; ++i) Manager->UnlockNextLevel();
    EXPECT_EQ(Manager->GetLevelInstance()->Type->GetAnalyticsLevelTypeID(), "secret") << "the list begins again";
    EXPECT_EQ(Manager->Main().CurrentLevelIndex(), 0);

    Manager->ActivateGameFlow(GameFlowID::Main);
    Manager->Main().ProceedToUpcomingLevel();
    EXPECT_EQ(worlds, 3) << "it passes on the news of the active flow";
}
