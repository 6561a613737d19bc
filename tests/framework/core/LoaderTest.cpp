#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "framework/core/AGame.h"
#include "framework/core/GameLoaderOrdered.h"
#include "framework/core/LoadOrder.h"
#include "framework/core/LoadOrderConstraints.h"
#include "framework/core/LoaderDisplays.h"
#include "framework/core/LoadingRoutine.h"
#include "framework/core/ServiceBases.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core;

namespace {

// What happened to the objects: "A! " A has woken, "[A" starts to load, "]" has loaded, "~A" has finished its asynchronous loading.
std::string events;

class Loadable : public Component, public IHasAsyncLoadingRoutine {
public:
    static void Describe(TypeBuilder<Loadable>& type) {
        type.Base<Component>()
            .Field<&Loadable::_Frames>("_Frames")
            .Field<&Loadable::_TailFrames>("_TailFrames")
            .Field<&Loadable::_Fails>("_Fails");
    }
    Routine LoadingRoutine() override {
        events += "[" + Name();
        if (_Fails) throw Error("cannot load");
        for (int i = 0; i < _Frames; ++i) co_await NextFrame();
        events += "]";
    }
    Routine AsyncLoadingRoutine() override {
        for (int i = 0; i < _TailFrames; ++i) co_await NextFrame();
        if (_TailFrames > 0) events += "~" + Name();
    }
    float GetLoadingProgress() const override { return 1.5f; }

protected:
    void OnWake() override { events += Name() + "! "; }

private:
    int _Frames = 0, _TailFrames = 0;
    bool _Fails = false;
};

class Mover : public AServiceManager<Mover> {  // moves its object below the game's root object when it wakes
public:
    static void Describe(TypeBuilder<Mover>& type) { type.Base<AServiceManager>(); }
};

class Dying : public Component, public IHasLoadingRoutine {  // destroys its object when it is loaded
public:
    static void Describe(TypeBuilder<Dying>& type) { type.Base<Component>(); }
    Routine LoadingRoutine() override {
        Destroy(&GetSceneObject());
        co_await NextFrame();
        throw Error("must not be reached");
    }
    float GetLoadingProgress() const override { return 0; }
};

class WatchedLoader : public GameLoaderOrdered {
public:
    static void Describe(TypeBuilder<WatchedLoader>& type) { type.Base<GameLoaderOrdered>(); }

protected:
    void OnWake() override {
        SignalOnProgressChanged().AddListener([](float value) { Progress.push_back(value); });
    }
    Routine OnLoadEnding() override {
        events += " end";
        co_return;
    }
    void OnLoadCompleted() override { events += " done"; }

public:
    static std::vector<float> Progress;
};
std::vector<float> WatchedLoader::Progress;

class LoaderTest : public testing::Test {
protected:
    LoaderTest() {
        RegisterType<Loadable>();
        RegisterType<Mover>();
        RegisterType<Dying>();
        RegisterType<WatchedLoader>();
        events.clear();
        WatchedLoader::Progress.clear();
    }
    void StartGame(const char* loadOrder) {
        GameLoaderOrdered::SetLoadOrder(Content::Load<LoadOrderDefinition>(loadOrder));
        Loop::Start("Scenes/Loading");
    }
    TestWorld _world;
};

TEST_F(LoaderTest, LoadsTheManagersInOrderWithGrowingProgress) {
    StartGame("Start/Order");
    const Ref<Scene> loadingScene = Scenes::Find("Loading");
    const Ref<ALabel> text = Scenes::FindFirst<ALabel>();
    std::string progressText;
    EXPECT_TRUE(Application::RunsInBackground() || WatchedLoader::Progress.empty());
    for (int i = 0; i < 60 && loadingScene; ++i) {
        _world.RunFrame();
        if (text) progressText = text->Text();
    }
    ASSERT_FALSE(loadingScene) << "the loader must unload its scene; events: " << events;
    EXPECT_EQ(events, "A(Clone)! A(Clone)! [A][A]Below! [Below]~AC(Clone)! [C] end done");
    EXPECT_TRUE(_world.ConsumeWarnings().empty());
    EXPECT_FALSE(Application::RunsInBackground());

    const std::vector<float>& progress = WatchedLoader::Progress;
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_NEAR(progress.back(), 1, 1e-5);
    const float totalWeight = 1 + 1 + (2 + 4 + 1) + (1 + 1) + (1 + 1);  // of the start, the end, and the templates A, B and C
    const float progressAfterFirstTemplate = 3 / totalWeight;
    EXPECT_TRUE(
        std::any_of(progress.begin(), progress.end(), [&](float value) { return std::abs(value - progressAfterFirstTemplate) < 1e-5f; }));
    EXPECT_EQ(progressText, "100%");

    const Ref<Scene> managers = Scenes::Find("Managers");
    ASSERT_TRUE(managers);
    std::string roots;
    for (const SceneObject* root : managers->Roots()) roots += root->Name() + " ";
    EXPECT_EQ(roots, "Game A B C ");
}

TEST_F(LoaderTest, TheLoadOrderIsCheckedAgainstTheRequiredServices) {
    auto order = Content::Load<LoadOrderDefinition>("Start/Order");  // four items: A, one without a template, B, and C
    const ServiceType loadable = ServiceType::Of<Loadable>(), loader = ServiceType::Of<WatchedLoader>();
    EXPECT_EQ(DependencyStateOf(loadable, *order, 0), DependencyState::Inconclusive);
    EXPECT_EQ(DependencyStateOf(loadable, *order, 2), DependencyState::Satisfied);
    EXPECT_EQ(DependencyStateOf(loader, *order, 0), DependencyState::NotSatisfied);
    EXPECT_EQ(DependencyStateOf(loader, *order, 2), DependencyState::Undecidable);
    DeclareRequiredServices<Loadable>({"a progress bar", {loader}});
    std::vector<std::string> errors;
    CheckLoadOrder(*order, errors);
    ASSERT_FALSE(errors.empty());
    EXPECT_EQ(errors[0], "'A' requires the service WatchedLoader for a progress bar, but no earlier item of the load order provides it");
    DeclareProvidedService<Loadable>({loader});
    errors.clear();
    CheckLoadOrder(*order, errors);
    EXPECT_TRUE(errors.empty());
}

// After all objects have woken, the loader finds only components on the template's root object and on its direct children.
TEST_F(LoaderTest, ReportsComponentsThatAreNeverLoaded) {
    std::vector<std::string> errors;
    CheckLoadOrder(*Content::Load<LoadOrderDefinition>("Start/PassedOverOrder"), errors);
    EXPECT_EQ(errors,
              (std::vector<std::string>{"'Group/Moving:Loadable' is never loaded, because Mover moves their common object out of the "
                                        "template when it wakes; put both on the root object of the template",
                                        "'Group/Plain/Deep:Loadable' is never loaded; put it on the root object of the template "
                                        "or on a direct child of that object"}));
    StartGame("Start/PassedOverOrder");
    _world.RunFor(1);
    EXPECT_FALSE(Scenes::Find("Loading")) << "the remaining components must be loaded";
    const std::vector<std::string> logged = _world.ConsumeWarnings();
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_NE(logged[0].find("Moving:Loadable"), std::string::npos) << logged[0];
}

TEST_F(LoaderTest, ContinuesIfAComponentDestroysItself) {
    StartGame("Start/DyingOrder");
    _world.RunFor(1);
    EXPECT_FALSE(Scenes::Find("Loading"));
    EXPECT_TRUE(_world.ConsumeWarnings().empty());
}

TEST_F(LoaderTest, ReportsAManagerThatFails) {
    StartGame("Start/FailingOrder");
    _world.RunFor(1);
    EXPECT_TRUE(_world.HasLogged("Failing")) << "the log must name the template";
    EXPECT_TRUE(_world.HasLogged("cannot load"));
    EXPECT_TRUE(Scenes::Find("Loading"));
}

TEST_F(LoaderTest, ReportsOnceAManagerThatNeverFinishes) {
    StartGame("Start/HangingOrder");
    _world.RunFor(25);
    const std::vector<std::string> errors = _world.ConsumeWarnings();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("Hanging"), std::string::npos) << errors[0];
}

TEST_F(LoaderTest, ContinuesWithoutALoadOrder) {
    StartGame("Start/Nothing");
    _world.RunFor(1);
    EXPECT_FALSE(Scenes::Find("Loading"));
    EXPECT_EQ(_world.ConsumeWarnings().size(), 1u);
}

TEST_F(LoaderTest, TheDisplayedProgressNeverDecreases) {
    StartGame("Start/HangingOrder");
    _world.RunFrame();
    ABaseLoaderDisplay* display = Scenes::FindFirst<ABaseLoaderDisplay>();
    const Ref<ALabel> text = Scenes::FindFirst<ALabel>();
    std::string shownTexts;
    for (const float value : {0.5f, 0.4f, std::nanf(""), 0.996f, 1.2f}) {
        display->SetPercentage(value);
        shownTexts += text->Text() + " ";
    }
    EXPECT_EQ(shownTexts, "50% 50% 50% 99% 100% ");
}

}  // namespace
