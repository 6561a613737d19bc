#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "framework/view/screen/PauseManager.h"
#include "tests/framework/view/ViewWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Orvik::View::Screen;
using namespace Views;

namespace {

struct ScreenTest : testing::Test {
    void Change(const std::string& name, int parameter = 0) {
        EXPECT_TRUE(World.Screens->ChangeScreen(name, {std::string("x"), parameter}));
        for (int i = 0; i < 30 && World.Screens->IsChanging(); ++i) World.RunFrame();
        EXPECT_FALSE(World.Screens->IsChanging());
    }
    ViewWorld World;
};

TEST_F(ScreenTest, ChangesInTheOrderThatEveryoneReliesOn) {
    Change("First", 4);
    EXPECT_EQ(TakeLog(), "First.init First.prepare4 First.opened First.+f First.ready ");
    EXPECT_EQ(Scenes::Active()->Name(), "First");
    EXPECT_EQ(Scenes::Find("First")->Roots()[1]->Get<CanvasGroup>()->Alpha(), 1);
    EXPECT_FALSE(World.Screens->ChangeScreen(""));
    EXPECT_TRUE(World.Screens->ChangeScreen("Second"));
    EXPECT_FALSE(World.Screens->ChangeScreen("Kept"));
    for (int i = 0; i < 12; ++i) World.RunFrame();
    EXPECT_EQ(TakeLog(), "First.closing First.destroy Second.init First.-f Second.prepare0 Second.opened Second.+f Second.ready ");
    EXPECT_FALSE(Scenes::Find("First"));
    Change("Second");
    EXPECT_EQ(TakeLog(), "Second.closing Second.destroy Second.init Second.prepare0 Second.opened Second.+f Second.ready ") << "reloaded";
}

TEST_F(ScreenTest, ComesBackWhileTheOldOneStillUnloads) {
    Change("First");
    std::string changes;
    World.Screens->OnScreenChangedSignal().AddListener([&](const std::string& name) {
        changes += name + " ";
        if (name != "Second") return;
        EXPECT_TRUE(World.Screens->ChangeScreen("First"));
    });
    Change("Second");
    for (int i = 0; i < 20; ++i) World.RunFrame();
    EXPECT_EQ(changes, "Second First ");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
    EXPECT_TRUE(Scenes::Find("First"));
    EXPECT_FALSE(Scenes::Find("Second"));
}

TEST_F(ScreenTest, OpensAnewAfterAllWereUnloaded) {
    Change("First");
    bool isDone = false;
    World.Screens->UnloadManager([&] { isDone = true; });
    for (int i = 0; i < 5; ++i) World.RunFrame();
    EXPECT_TRUE(isDone);
    EXPECT_FALSE(Scenes::Find("First"));
    Change("First");
    EXPECT_TRUE(Scenes::Find("First"));
}

TEST_F(ScreenTest, AFailedChangeLeavesTheWayFree) {
    Change("First");
    Change("Nowhere");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
    Change("Second", -1);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>{"InvalidOperationError: bad screen"});
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
    EXPECT_TRUE(World.Screens->ActiveSceneController()->HasFocus()) << "it goes on";
    for (int i = 0; i < 3; ++i) World.RunFrame();
    EXPECT_FALSE(Scenes::Find("Second"));
    LoggingScreen::FailsToStart = true;
    Change("Second");
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
    Change("Second");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Second");
    Change("Second", -1);
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(Scenes::Active()->Name(), "Second") << "there is no old one to go back to";
    LoggingScreen::FailsToStart = true;
    Change("Second");
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
    Change("Second");
    EXPECT_TRUE(World.Screens->ActiveSceneController()) << "after a reload that failed";
    LoggingScreen::FailsToLeave = true;
    Change("Plain");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Plain");
    EXPECT_NE(Scenes::FindObject("ScreenController"), nullptr);
}

class PromisingChange : public AScreenChangeController, public RefTarget {  // changes at once and hears of the rest
public:
    using AScreenChangeController::AScreenChangeController;
    Routine Run(std::string nextScreenName, ScreenParams parameters) override {
        InitializeController(std::move(nextScreenName));
        const Promise<> loaded = WhenLoadNewScreen();
        while (loaded.IsPending()) co_await NextFrame();
        InitializeNewScreen(parameters);
        WhenUnloadOldScreen().Then([](ScreenDetail* old) { Views::Log += "left " + (old ? old->ScreenName : "nothing") + " "; });
        ActivateNewScreen();
    }
};
class PromisingChanges : public Component, public IScreenTransitionManager {
public:
    static void Describe(TypeBuilder<PromisingChanges>& type) { type.Base<Component>(); }
    Preset PrepareTransition(const std::string&, const std::string&) override { return {}; }
    AScreenChangeController* GetCustomController(ScreenManager& manager) override {
        if (!_controller) _controller = std::make_unique<PromisingChange>(manager);
        return _controller.get();
    }

private:
    std::unique_ptr<PromisingChange> _controller;
};

TEST_F(ScreenTest, AControllerOfItsOwnIsPromisedWhatItWaitsFor) {
    auto& changes = SceneObject::Make("Changes").Add<PromisingChanges>();
    Orvik::Core::AGame::RegisterService<IScreenTransitionManager>(Value(&changes));
    Change("First");
    EXPECT_NE(TakeLog().find("left nothing"), std::string::npos);
    Change("Second");
    World.Frames(3);
    EXPECT_NE(TakeLog().find("left First"), std::string::npos);
    EXPECT_FALSE(Scenes::Find("First"));
}

TEST_F(ScreenTest, AReloadMayKeepTheOldSceneUntilTheNewOneIsThere) {
    Change("First");
    const auto screen = World.Screens->GetScreenDetail("First");
    for (const auto mode : {ScreenDetail::ReloadMode::LoadThenUnloadAsync, ScreenDetail::ReloadMode::LoadThenWaitForUnloadAsync}) {
        const Ref<Scene> old = screen->LoadedScene();
        const std::size_t scenes = Scenes::Loaded().size();
        World.Screens->StartRoutine(screen->ReloadScene(mode));
        World.RunFrame();
        EXPECT_TRUE(old) << "it is still there";
        World.RunUntil([&] { return screen->IsLoaded() && !old; });
        EXPECT_TRUE(screen->ScreenController());
        EXPECT_EQ(Scenes::Loaded().size(), scenes);
    }
    screen->ScreenName = "Nowhere";
    const Ref<Scene> old = screen->LoadedScene();
    World.Screens->StartRoutine(screen->ReloadScene(ScreenDetail::ReloadMode::LoadThenUnloadAsync));
    World.Frames(3);
    EXPECT_TRUE(old && screen->LoadedScene() == old && screen->LoadError() && screen->IsLoaded());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(ScreenTest, AScreenThatCannotBeLoadedAheadHoldsNobodyUp) {
    SetField(*World.Screens, "_ScreenPreloadSetting",
             std::vector<ScreenPreloadSettings>{{"Nowhere", ScreenPreloadType::Preload}, {"Second", ScreenPreloadType::Preload}});
    Change("First");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_TRUE(World.Screens->Preloaded());
    EXPECT_TRUE(World.Screens->GetScreenDetail("Second")->IsLoaded());
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
}

TEST_F(ScreenTest, AFailedChangeMissesNoWindow) {
    Change("First");
    World.Windows->OpenWindowOnRoot(World.Definition("A"));
    EXPECT_TRUE(World.Screens->ChangeScreen("Nowhere"));
    World.Windows->CloseWindow("A");
    for (int i = 0; i < 5; ++i) World.RunFrame();
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_TRUE(World.Screens->ActiveSceneController()->HasFocus());
    EXPECT_FALSE(World.Screens->ActiveSceneController()->IsOccluded());
}

TEST_F(ScreenTest, BringsFurtherScenesIntoOne) {
    Change("Merged");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "one of them is missing";
    std::string roots;
    for (const SceneObject* root : Scenes::Find("Merged")->Roots()) roots += root->Name() + " ";
    EXPECT_EQ(roots, "Ground MergedPart MergedPiece ScreenController ");
    EXPECT_FALSE(Scenes::Find("MergedPart") || Scenes::Find("MergedPiece"));
}

TEST_F(ScreenTest, AChangeToAScreenThatIsStillSetUpLoadsItOnce) {
    Change("First");
    const std::size_t scenes = Scenes::Loaded().size();
    const auto screen = World.Screens->GetScreenDetail("Second");
    screen->LoadScreen(*World.Screens, true);
    World.RunUntil([&] { return screen->LoadedScene() && !screen->IsLoading(); });
    EXPECT_FALSE(screen->IsLoaded());
    Change("Second");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Second");
    for (int i = 0; i < 3; ++i) World.RunFrame();
    EXPECT_EQ(Scenes::Loaded().size(), scenes);
}

TEST_F(ScreenTest, KeepsWhatItIsToldToKeep) {
    Change("Kept");
    const Ref<BaseScreenController> kept = World.Screens->ActiveSceneController();
    Change("First");
    for (int i = 0; i < 5; ++i) World.RunFrame();
    ASSERT_TRUE(kept);
    EXPECT_FALSE(kept->IsActive());
    Change("Kept");
    EXPECT_EQ(World.Screens->ActiveSceneController(), kept.Get());
    ScreenManager::SetPreloadUserTurnedOn(false);
    Change("First");
    for (int i = 0; i < 5; ++i) World.RunFrame();
    EXPECT_FALSE(kept);
}

TEST_F(ScreenTest, AKeptScreenForgetsAWindowThatClosedMeanwhile) {
    Change("Kept");
    World.Windows->OpenWindowOnRoot(World.Definition("A"));
    Change("First");
    World.Windows->CloseWindow("A");
    Change("Kept");
    EXPECT_TRUE(World.Screens->ActiveSceneController()->IsVisible());
}

TEST_F(ScreenTest, APauseShowsItsOverlayAndHoldsTheTime) {
    SceneObject& overlay = SceneObject::Make("Pause");
    const Canvas& canvas = overlay.Add<Canvas>();
    auto& pause = overlay.Add<PauseManager>();
    World.RunFrame();
    for (const bool isPaused : {false, true, false}) {
        EXPECT_EQ(canvas.IsEnabled(), isPaused);
        EXPECT_EQ(Time::Scale(), isPaused ? 0 : 1);
        pause.Pause();
    }
}

TEST_F(ScreenTest, WindowsTakeTheFocusAndGiveItBack) {
    Change("First");
    TakeLog();
    World.Windows->OpenWindowOnRoot(World.Definition("A"));
    World.Windows->CloseWindow("A");
    const std::string log = TakeLog();
    EXPECT_LT(log.find("First.-f"), log.find("First.+f"));
    EXPECT_EQ(log.find("ready", log.find("First.+f")), std::string::npos) << "ready comes once a visit";
}

}  // namespace
