#include <gtest/gtest.h>

#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/states/Toggles.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/features/FeatureDisplay.h"
#include "game/flow/features/FeatureManager.h"
#include "game/flow/flows/GameProgressManager.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/Consent.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Entities;
using namespace Kelmar::Entities::FeatureSystem;
using Orvik::Core::AGame;
using Orvik::StateControls::Toggle::AToggleableBehaviour;

namespace {

struct FeaturesTest : testing::Test {
    FeaturesTest() {
        auto sdk = std::make_unique<LocalAnalyticsSdk>();
        Sdk = sdk.get();
        Sdk->FetchSeconds = 0;
        AnalyticsSdk::Use(std::move(sdk));
        auto& game = SceneObject::Make("Game").Add<KelmarGame>();
        game.StartRoutine(Kelmar::Data::SaveData::LoadAsync());
        World.RunUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001);
        auto& progress = SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        AGame::RegisterService<Worlds::GameProgressManager>(&progress);
        Feature = Content::Load<LevelUnlockedFeatureDefinition>("Features/Quests");
    }
    void StartAt(int level) {
        AGame::Service<Worlds::GameProgressManager>()->Main().FlowSaveData().SetCurrentLevelIndex(level);
        Manager = Instantiate(Content::Load<FeatureManager>("Managers/Features"));
        Manager->StartRoutine(Manager->LoadingRoutine());
    }
    static void TriggerNewLevel(int level) { KelmarGame::EventAggregator().Trigger(Events::EventNewLevel{{}, level}); }
    void FetchFeatureUnlocks(const std::string& featureUnlocks) {
        Sdk->FixedValues = {{"feature_unlocks", featureUnlocks}};
        Orvik::RemoteData::RemoteConfigFetcher::Fetch();
        for (int i = 0; i < 2; ++i) {
            Sdk->Step();
            World.RunFrame();
        }
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    LocalAnalyticsSdk* Sdk;
    Ref<LevelUnlockedFeatureDefinition> Feature;
    Ref<FeatureManager> Manager;
};

}  // namespace

TEST_F(FeaturesTest, AreUnlockedByTheirLevelAndNewFromThenOn) {
    const int required = Feature->RequiredLevelIndex();
    std::string log;
    Feature->SignalUnlockedStateChanged.AddListener([&](bool unlocked) { log += unlocked ? "+" : "-"; });
    StartAt(required - 1);
    EXPECT_FALSE(Feature->Unlocked());
    TriggerNewLevel(required);
    EXPECT_TRUE(Feature->Unlocked());
    EXPECT_TRUE(Feature->IsNew());
    Feature->SetIsNew(false);
    TriggerNewLevel(required + 1);
    EXPECT_FALSE(Feature->IsNew());
    TriggerNewLevel(0);
    EXPECT_FALSE(Feature->Unlocked());
    DestroyNow(&Manager->GetSceneObject());
    TriggerNewLevel(required);
    EXPECT_EQ(log, "+-");
}

TEST_F(FeaturesTest, RemoteValuesChangeTheLevelOfAFeatureOrDisableIt) {
    StartAt(Feature->RequiredLevelIndex());
    FetchFeatureUnlocks(R"({"quests":{"enabled":true,"lvl":9},"comics":{"enabled":false,"lvl":0}})");
    EXPECT_TRUE(Feature->Unlocked()) << "remote values do not lock an unlocked feature before the next level";
    TriggerNewLevel(8);
    EXPECT_FALSE(Feature->Unlocked());
    TriggerNewLevel(9);
    EXPECT_TRUE(Feature->Unlocked());

    DestroyNow(&Manager->GetSceneObject());
    FetchFeatureUnlocks(R"({"quests":{"enabled":false,"lvl":0}})");
    StartAt(9);
    EXPECT_FALSE(Feature->IsEnabled());
    EXPECT_FALSE(Kelmar::Data::SaveData::AppData().GetFeatureData(*Feature)._Unlocked);
}

TEST_F(FeaturesTest, ANewFeatureIsAnnouncedOnce) {
    SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
    auto& windows = *Instantiate(Content::Load<Orvik::View::Window::WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    World.RunUntil([] { return KelmarGame::WindowMgr() != nullptr; });
    StartAt(Feature->RequiredLevelIndex());

    SceneObject& button = SceneObject::Make("Quests", windows.MainUI(), true);
    auto& toggle = button.Add<Orvik::StateControls::Toggle::ToggleSceneObject>();
    auto& display = button.Add<FeatureSystem::UI::FeatureDisplay>();
    SetField(display, "_Feature", Ref<AFeatureDefinition>(Feature));
    SetField(display, "_FeatureUnlockedToggle", Ref<AToggleableBehaviour>(&toggle));
    SetField(display, "_FlyInTarget", Ref(button.Get<RectTransform>()));
    for (int i = 0; i < 2; ++i) {  // showing the button again does not queue another announcement
        display.OnShowView(nullptr);
        EXPECT_FALSE(toggle.State());
        display.OnHideView(nullptr);
    }
    display.OnShowView(nullptr);
    World.RunFor(2);
    Pointer::Press({1, 1}, PointerButton::Primary);
    World.RunFrame();
    Pointer::Release({1, 1}, PointerButton::Primary);
    World.RunFor(3);
    EXPECT_TRUE(toggle.State());
    EXPECT_FALSE(Feature->IsNew());
    EXPECT_EQ(AGame::Service<Orvik::SequenceActions::ISequencer>()->IsPlaying(), false) << "only one announcement was queued";
}

TEST(FeatureStartTest, RemoteUnlockLevelsApplyAtEachStart) {
    const TemporaryDataFolder saves;
    for (int start = 0; start < 3; ++start) {
        TestWorld world(TestWorld::Content::Shipped);
        auto sdk = std::make_unique<LocalAnalyticsSdk>();
        sdk->FixedValues = {{"feature_unlocks", R"({"comics":{"enabled":true,"lvl":5},"quests":{"enabled":true,"lvl":1}})"}};
        sdk->FetchSeconds = 0.3;
        AnalyticsSdk::Use(std::move(sdk));
        GrantAllConsents();
        Loop::Start("Scenes/Start");
        ASSERT_TRUE(world.RunUntil([] { return KelmarGame::ScreenMgr() && KelmarGame::ScreenMgr()->CurrentScreenID() == "Level"; }, 0.001));
        if (start == 0) {
            Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().SetCurrentLevelIndex(2);
            Kelmar::Data::SaveData::WorldProgressDS().Save();
            continue;
        }
        const auto comics = Content::Load<AFeatureDefinition>("Features/Comics"),
                   quests = Content::Load<AFeatureDefinition>("Features/Quests");
        EXPECT_FALSE(comics->Unlocked()) << start;
        EXPECT_TRUE(quests->Unlocked()) << start;
        EXPECT_EQ(quests->IsNew(), start == 1) << "a feature is new only at the first start after it was unlocked";
        quests->SetIsNew(false);
        world.RunFor(0.1);
    }
}

TEST_F(FeaturesTest, ADisabledFeatureHasNoButtonEvenIfItWasUnlocked) {
    StartAt(9);
    for (const auto& [definition, button] :
         {std::pair{"Features/Comics", "Hud/OpenComics"}, std::pair{"Features/Quests", "Hud/OpenQuests"}}) {
        const auto feature = Content::Load<AFeatureDefinition>(definition);
        feature->SetIsNew(false);
        for (const bool isEnabled : {true, false}) {
            SetField(*feature, "_IsEnabled", isEnabled);
            auto& display = *Instantiate(Content::Load<FeatureSystem::UI::FeatureDisplay>(button));
            display.OnShowView(nullptr);
            EXPECT_EQ(display.GetTransform().Child(0).GetSceneObject().IsActive(), isEnabled) << button;
        }
    }
}
