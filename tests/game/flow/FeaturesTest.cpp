#include <gtest/gtest.h>

#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/states/Toggles.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/features/FeatureDisplay.h"
#include "game/flow/features/FeatureManager.h"
#include "game/flow/flows/GameProgressManager.h"
#include "tests/support/AuthoredField.h"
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
        World.StepUntil(&Kelmar::Data::SaveData::IsLoaded, 0.001);
        auto& progress = SceneObject::Make("Progress").Add<Worlds::GameProgressManager>();
        AGame::RegisterService<Worlds::GameProgressManager>(&progress);
        Feature = Content::Load<LevelUnlockedFeatureDefinition>("Features/Quests");
    }
    void StartAt(int level) {
        AGame::Service<Worlds::GameProgressManager>()->Main().FlowSaveData().SetCurrentLevelIndex(level);
        Manager = Instantiate(Content::Load<FeatureManager>("Managers/Features"));
        Manager->StartRoutine(Manager->LoadingRoutine());
    }
    static void Reach(int level) { KelmarGame::EventAggregator().Trigger(Events::EventNewLevel{{}, level}); }
    void Fetch(const std::string& featureUnlocks) {
        Sdk->Table = {{"feature_unlocks", featureUnlocks}};
        Orvik::RemoteData::RemoteConfigFetcher::Fetch();
        for (int i = 0; i < 2; ++i) {
            Sdk->Step();
            World.Frame();
        }
    }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    LocalAnalyticsSdk* Sdk;
    Ref<LevelUnlockedFeatureDefinition> Feature;
    Ref<FeatureManager> Manager;
};

}  // namespace

TEST_F(FeaturesTest, OpenWithTheirLevelAndAreNewThen) {
    const int required = Feature->RequiredLevelIndex();
    std::string log;
    Feature->SignalUnlockedStateChanged.AddListener([&](bool unlocked) { log += unlocked ? "+" : "-"; });
    StartAt(required - 1);
    EXPECT_FALSE(Feature->Unlocked());
    Reach(required);
    EXPECT_TRUE(Feature->Unlocked());
    EXPECT_TRUE(Feature->IsNew());
    Feature->SetIsNew(false);
    Reach(required + 1);
    EXPECT_FALSE(Feature->IsNew());
    Reach(0);
    EXPECT_FALSE(Feature->Unlocked());
    DestroyNow(&Manager->GetSceneObject());
    Reach(required);
    EXPECT_EQ(log, "+-");
}

TEST_F(FeaturesTest, RemoteValuesMoveThemOrTakeThemAway) {
    Fetch(R"({"quests":{"enabled":true,"lvl":9},"comics":{"enabled":false,"lvl":0}})");
    StartAt(Feature->RequiredLevelIndex());
    EXPECT_TRUE(Feature->Unlocked()) << "what is open stays so until the next level";
    Reach(8);
    EXPECT_FALSE(Feature->Unlocked());
    Reach(9);
    EXPECT_TRUE(Feature->Unlocked());

    DestroyNow(&Manager->GetSceneObject());
    Fetch(R"({"quests":{"enabled":false,"lvl":0}})");
    StartAt(9);
    EXPECT_FALSE(Feature->IsEnabled());
    EXPECT_FALSE(Kelmar::Data::SaveData::AppData().GetFeatureData(*Feature)._Unlocked);
}

TEST_F(FeaturesTest, ANewOneIsAnnouncedOnce) {
    SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
    auto& windows = *Instantiate(Content::Load<Orvik::View::Window::WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    World.StepUntil([] { return KelmarGame::WindowMgr() != nullptr; });
    StartAt(Feature->RequiredLevelIndex());

    SceneObject& button = SceneObject::Make("Quests", windows.MainUI(), true);
    auto& toggle = button.Add<Orvik::StateControls::Toggle::ToggleSceneObject>();
    auto& display = button.Add<FeatureSystem::UI::FeatureDisplay>();
    SetField(display, "_Feature", Ref<AFeatureDefinition>(Feature));
    SetField(display, "_FeatureUnlockedToggle", Ref<AToggleableBehaviour>(&toggle));
    SetField(display, "_FlyInTarget", Ref(button.Get<RectTransform>()));
    for (int i = 0; i < 2; ++i) {
        display.OnShowView(nullptr);
        EXPECT_FALSE(toggle.State());
        display.OnHideView(nullptr);
    }
    display.OnShowView(nullptr);
    World.Step(2);
    Pointer::Press({1, 1}, PointerButton::Primary);
    World.Frame();
    Pointer::Release({1, 1}, PointerButton::Primary);
    World.Step(3);
    EXPECT_TRUE(toggle.State());
    EXPECT_FALSE(Feature->IsNew());
    EXPECT_EQ(AGame::Service<Orvik::SequenceActions::ISequencer>()->IsPlaying(), false) << "nothing else is to come";
}
