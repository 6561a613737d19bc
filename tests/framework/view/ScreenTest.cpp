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
    void ChangeScreen(const std::string& name, int parameter = 0) {
        EXPECT_TRUE(World.Screens->ChangeScreen(name, {std::string("x"), parameter}));
        for (int i = 0; i < 30 && World.Screens->IsChanging(); ++i) World.RunFrame();
        EXPECT_FALSE(World.Screens->IsChanging());
    }
    ViewWorld World;
};

TEST_F(ScreenTest, AChangeCallsTheHooksOfBothScreensInAFixedOrder) {
    ChangeScreen("First", 4);
    EXPECT_EQ(TakeLog(), "First.init First.prepare4 First.opened First.+f First.ready ");
    EXPECT_EQ(Scenes::Active()->Name(), "First");
    EXPECT_EQ(Scenes::Find("First")->Roots()[1]->Get<CanvasGroup>()->Alpha(), 1);
    EXPECT_FALSE(World.Screens->ChangeScreen(""));
    EXPECT_TRUE(World.Screens->ChangeScreen("Second"));
    EXPECT_FALSE(World.Screens->ChangeScreen("Kept"));
    World.RunFrames(12);
    EXPECT_EQ(TakeLog(), "First.closing First.destroy Second.init First.-f Second.prepare0 Second.opened Second.+f Second.ready ");
    EXPECT_FALSE(Scenes::Find("First"));
    ChangeScreen("Second");
    EXPECT_EQ(TakeLog(), "Second.closing Second.destroy Second.init Second.prepare0 Second.opened Second.+f Second.ready ")
        << "a change to the current screen must reload it";
}

TEST_F(ScreenTest, AScreenCanReturnWhileItIsStillBeingUnloaded) {
    ChangeScreen("First");
    std::string changes;
    World.Screens->OnScreenChangedSignal().AddListener([&](const std::string& name) {
        changes += name + " ";
        if (name != "Second") return;
        EXPECT_TRUE(World.Screens->ChangeScreen("First"));
    });
    ChangeScreen("Second");
    World.RunFrames(20);
    EXPECT_EQ(changes, "Second First ");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
    EXPECT_TRUE(Scenes::Find("First"));
    EXPECT_FALSE(Scenes::Find("Second"));
}

TEST_F(ScreenTest, AScreenCanOpenAfterTheManagerWasUnloaded) {
    ChangeScreen("First");
    bool isUnloaded = false;
    World.Screens->UnloadManager([&] { isUnloaded = true; });
    World.RunFrames(5);
    EXPECT_TRUE(isUnloaded);
    EXPECT_FALSE(Scenes::Find("First"));
    ChangeScreen("First");
    EXPECT_TRUE(Scenes::Find("First"));
}

TEST_F(ScreenTest, AFailedChangeDoesNotBlockLaterChanges) {
    ChangeScreen("First");
    ChangeScreen("Nowhere");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
    ChangeScreen("Second", -1);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>{"InvalidOperationError: bad screen"});
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
    EXPECT_TRUE(World.Screens->ActiveSceneController()->HasFocus()) << "the old screen must stay in use";
    World.RunFrames(3);
    EXPECT_FALSE(Scenes::Find("Second"));
    LoggingScreen::FailsToStart = true;
    ChangeScreen("Second");
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
    ChangeScreen("Second");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Second");
    ChangeScreen("Second", -1);
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(Scenes::Active()->Name(), "Second") << "after a failed reload, there is no old screen to return to";
    LoggingScreen::FailsToStart = true;
    ChangeScreen("Second");
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
    ChangeScreen("Second");
    EXPECT_TRUE(World.Screens->ActiveSceneController()) << "a screen can be opened after its reload has failed";
    LoggingScreen::FailsToLeave = true;
    ChangeScreen("Plain");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Plain");
    EXPECT_NE(Scenes::FindObject("ScreenController"), nullptr);
}

// Changes the screen without a transition. Uses the functions of its base class that return promises.
class PromiseChangeController : public AScreenChangeController, public RefTarget {
public:
    using AScreenChangeController::AScreenChangeController;
    Routine Run(std::string nextScreenName, ScreenParams parameters) override {
        InitializeController(std::move(nextScreenName));
        const Promise<> loaded = WhenLoadNewScreen();
        while (loaded.IsPending()) co_await NextFrame();
        InitializeNewScreen(parameters);
        WhenUnloadOldScreen().Then([](ScreenDetail* oldScreen) {
            const std::string name = oldScreen ? oldScreen->ScreenName : "nothing";
            Views::Log += "left " + name + " ";
        });
        ActivateNewScreen();
    }
};
class PromiseTransitionManager : public Component, public IScreenTransitionManager {
public:
    static void Describe(TypeBuilder<PromiseTransitionManager>& type) { type.Base<Component>(); }
    Preset PrepareTransition(const std::string&, const std::string&) override { return {}; }
    AScreenChangeController* GetCustomController(ScreenManager& manager) override {
        if (!_controller) _controller = std::make_unique<PromiseChangeController>(manager);
        return _controller.get();
    }

private:
    std::unique_ptr<PromiseChangeController> _controller;
};

TEST_F(ScreenTest, ACustomChangeControllerCanWaitForLoadingAndUnloading) {
    auto& transitions = SceneObject::Make("Changes").Add<PromiseTransitionManager>();
    Orvik::Core::AGame::RegisterService<IScreenTransitionManager>(Value(&transitions));
    ChangeScreen("First");
    EXPECT_NE(TakeLog().find("left nothing"), std::string::npos);
    ChangeScreen("Second");
    World.RunFrames(3);
    EXPECT_NE(TakeLog().find("left First"), std::string::npos);
    EXPECT_FALSE(Scenes::Find("First"));
}

TEST_F(ScreenTest, AReloadCanKeepTheOldSceneUntilTheNewOneIsLoaded) {
    ChangeScreen("First");
    const auto screen = World.Screens->GetScreenDetail("First");
    for (const auto mode : {ScreenDetail::ReloadMode::LoadThenUnloadAsync, ScreenDetail::ReloadMode::LoadThenWaitForUnloadAsync}) {
        const Ref<Scene> oldScene = screen->LoadedScene();
        const std::size_t scenes = Scenes::Loaded().size();
        World.Screens->StartRoutine(screen->ReloadScene(mode));
        World.RunFrame();
        EXPECT_TRUE(oldScene) << "the old scene must stay until the new one is loaded";
        World.RunUntil([&] { return screen->IsLoaded() && !oldScene; });
        EXPECT_TRUE(screen->ScreenController());
        EXPECT_EQ(Scenes::Loaded().size(), scenes);
    }
    screen->ScreenName = "Nowhere";
    const Ref<Scene> oldScene = screen->LoadedScene();
    World.Screens->StartRoutine(screen->ReloadScene(ScreenDetail::ReloadMode::LoadThenUnloadAsync));
    World.RunFrames(3);
    EXPECT_TRUE(oldScene && screen->LoadedScene() == oldScene && screen->LoadError() && screen->IsLoaded());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(ScreenTest, AScreenThatCannotBePreloadedDoesNotBlockOthers) {
    SetField(*World.Screens, "_ScreenPreloadSetting",
             std::vector<ScreenPreloadSettings>{{"Nowhere", ScreenPreloadType::Preload}, {"Second", ScreenPreloadType::Preload}});
    ChangeScreen("First");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_TRUE(World.Screens->Preloaded());
    EXPECT_TRUE(World.Screens->GetScreenDetail("Second")->IsLoaded());
    EXPECT_EQ(World.Screens->CurrentScreenID(), "First");
}

TEST_F(ScreenTest, AScreenNoticesAWindowThatClosesDuringAFailedChange) {
    ChangeScreen("First");
    World.Windows->OpenWindowOnRoot(World.Definition("A"));
    EXPECT_TRUE(World.Screens->ChangeScreen("Nowhere"));
    World.Windows->CloseWindow("A");
    World.RunFrames(5);
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    EXPECT_TRUE(World.Screens->ActiveSceneController()->HasFocus());
    EXPECT_FALSE(World.Screens->ActiveSceneController()->IsOccluded());
}

TEST_F(ScreenTest, AdditionalScenesAreMergedIntoTheScreen) {
    ChangeScreen("Merged");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "one of the additional scenes does not exist";
    std::string roots;
    for (const SceneObject* root : Scenes::Find("Merged")->Roots()) roots += root->Name() + " ";
    EXPECT_EQ(roots, "Ground MergedPart MergedPiece ScreenController ");
    EXPECT_FALSE(Scenes::Find("MergedPart") || Scenes::Find("MergedPiece"));
}

TEST_F(ScreenTest, AChangeToAScreenThatIsAlreadyLoadingLoadsItOnlyOnce) {
    ChangeScreen("First");
    const std::size_t scenes = Scenes::Loaded().size();
    const auto screen = World.Screens->GetScreenDetail("Second");
    screen->LoadScreen(*World.Screens, true);
    World.RunUntil([&] { return screen->LoadedScene() && !screen->IsLoading(); });
    EXPECT_FALSE(screen->IsLoaded());
    ChangeScreen("Second");
    EXPECT_EQ(World.Screens->CurrentScreenID(), "Second");
    World.RunFrames(3);
    EXPECT_EQ(Scenes::Loaded().size(), scenes);
}

TEST_F(ScreenTest, AStoredScreenIsKeptUnlessPreloadingIsTurnedOff) {
    ChangeScreen("Kept");
    const Ref<BaseScreenController> keptScreen = World.Screens->ActiveSceneController();
    ChangeScreen("First");
    World.RunFrames(5);
    ASSERT_TRUE(keptScreen);
    EXPECT_FALSE(keptScreen->IsActive());
    ChangeScreen("Kept");
    EXPECT_EQ(World.Screens->ActiveSceneController(), keptScreen.Get());
    ScreenManager::SetPreloadUserTurnedOn(false);
    ChangeScreen("First");
    World.RunFrames(5);
    EXPECT_FALSE(keptScreen);
}

TEST_F(ScreenTest, AStoredScreenNoticesAWindowThatClosesWhileItIsInactive) {
    ChangeScreen("Kept");
    World.Windows->OpenWindowOnRoot(World.Definition("A"));
    ChangeScreen("First");
    World.Windows->CloseWindow("A");
    ChangeScreen("Kept");
    EXPECT_TRUE(World.Screens->ActiveSceneController()->IsVisible());
}

TEST_F(ScreenTest, APauseShowsItsOverlayAndStopsTheTime) {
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

TEST_F(ScreenTest, AWindowTakesTheFocusFromTheScreenUntilItCloses) {
    ChangeScreen("First");
    TakeLog();
    World.Windows->OpenWindowOnRoot(World.Definition("A"));
    World.Windows->CloseWindow("A");
    const std::string log = TakeLog();
    EXPECT_LT(log.find("First.-f"), log.find("First.+f"));
    EXPECT_EQ(log.find("ready", log.find("First.+f")), std::string::npos) << "the screen must be ready only once per visit";
}

}  // namespace
