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
        if (_Fails) throw Error("no room left");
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

class Mover : public AServiceManager<Mover> {  // moves away as it wakes
public:
    static void Describe(TypeBuilder<Mover>& type) { type.Base<AServiceManager>(); }
};

class Dying : public Component, public IHasLoadingRoutine {
public:
    static void Describe(TypeBuilder<Dying>& type) { type.Base<Component>(); }
    Routine LoadingRoutine() override {
        Destroy(&GetSceneObject());
        co_await NextFrame();
        throw Error("nobody is left");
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
    void Start(const char* order) {
        GameLoaderOrdered::SetLoadOrder(Content::Load<LoadOrderDefinition>(order));
        Loop::Start("Scenes/Loading");
    }
    TestWorld _world;
};

TEST_F(LoaderTest, BringsUpTheManagersInOrderWithGrowingProgress) {
    Start("Start/Order");
    const Ref<Scene> first = Scenes::Find("Loading");
    const Ref<ALabel> text = Scenes::FindFirst<ALabel>();
    std::string shown;
    EXPECT_TRUE(Application::RunsInBackground() || WatchedLoader::Progress.empty());
    for (int i = 0; i < 60 && first; ++i) {
        _world.RunFrame();
        if (text) shown = text->Text();
    }
    ASSERT_FALSE(first) << "the loader leaves its scene: " << events;
    EXPECT_EQ(events, "A(Clone)! A(Clone)! [A][A]Below! [Below]~AC(Clone)! [C] end done");
    EXPECT_TRUE(_world.ConsumeWarnings().empty());
    EXPECT_FALSE(Application::RunsInBackground());

    const std::vector<float>& progress = WatchedLoader::Progress;
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_NEAR(progress.back(), 1, 1e-5);
    const float total = 1 + 1 + (2 + 4 + 1) + (1 + 1) + (1 + 1);  // start, end, A, B, C
    EXPECT_TRUE(std::any_of(progress.begin(), progress.end(), [&](float value) { return std::abs(value - 3 / total) < 1e-5f; }))
        << "after the start and the first template";
    EXPECT_EQ(shown, "100%");

    const Ref<Scene> managers = Scenes::Find("Managers");
    ASSERT_TRUE(managers);
    std::string roots;
    for (const SceneObject* root : managers->Roots()) roots += root->Name() + " ";
    EXPECT_EQ(roots, "Game A B C ");
}

TEST_F(LoaderTest, TheOrderIsCheckedAgainstWhatManagersNeed) {
    auto order = Content::Load<LoadOrderDefinition>("Start/Order");  // A, one without template, B, C
    const ServiceType loadable = ServiceType::Of<Loadable>(), loader = ServiceType::Of<WatchedLoader>();
    EXPECT_EQ(DependencyStateOf(loadable, *order, 0), DependencyState::Inconclusive);
    EXPECT_EQ(DependencyStateOf(loadable, *order, 2), DependencyState::Satisfied);
    EXPECT_EQ(DependencyStateOf(loader, *order, 0), DependencyState::NotSatisfied);
    EXPECT_EQ(DependencyStateOf(loader, *order, 2), DependencyState::Undecidable);
    DeclareRequiredServices<Loadable>({"a progress bar", {loader}});
    std::vector<std::string> faults;
    CheckLoadOrder(*order, faults);
    ASSERT_FALSE(faults.empty());
    EXPECT_EQ(faults[0], "'A' needs an item before it that brings WatchedLoader, for a progress bar");
    DeclareProvidedService<Loadable>({loader});
    faults.clear();
    CheckLoadOrder(*order, faults);
    EXPECT_TRUE(faults.empty());
}

// Only the template's object and its children are looked at, and only after all of them have woken.
TEST_F(LoaderTest, NamesWhatIsNeverLoaded) {
    std::vector<std::string> faults;
    CheckLoadOrder(*Content::Load<LoadOrderDefinition>("Start/PassedOverOrder"), faults);
    EXPECT_EQ(faults, (std::vector<std::string>{"'Group/Moving:Loadable' is never loaded, for Mover moves its object away as it wakes; "
                                                "put both on the template's own object",
                                                "'Group/Plain/Deep:Loadable' is never loaded; it must stand on the template's own object "
                                                "or a child of it"}));
    Start("Start/PassedOverOrder");
    _world.RunFor(1);
    EXPECT_FALSE(Scenes::Find("Loading")) << "the rest goes on";
    const std::vector<std::string> logged = _world.ConsumeWarnings();
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_NE(logged[0].find("Moving:Loadable"), std::string::npos) << logged[0];
}
TEST_F(LoaderTest, PassesOverWhatDestroysItself) {
    Start("Start/DyingOrder");
    _world.RunFor(1);
    EXPECT_FALSE(Scenes::Find("Loading"));
    EXPECT_TRUE(_world.ConsumeWarnings().empty());
}

TEST_F(LoaderTest, NamesWhatItWaitsFor) {
    Start("Start/FailingOrder");
    _world.RunFor(1);
    EXPECT_TRUE(_world.HasLogged("Failing")) << "the template";
    EXPECT_TRUE(_world.HasLogged("no room left"));
    EXPECT_TRUE(Scenes::Find("Loading"));
}
TEST_F(LoaderTest, SaysOnceWhatItWaitsFor) {
    Start("Start/HangingOrder");
    _world.RunFor(25);
    const std::vector<std::string> faults = _world.ConsumeWarnings();
    ASSERT_EQ(faults.size(), 1u);
    EXPECT_NE(faults[0].find("Hanging"), std::string::npos) << faults[0];
}
TEST_F(LoaderTest, GoesOnWithoutAnOrder) {
    Start("Start/Nothing");
    _world.RunFor(1);
    EXPECT_FALSE(Scenes::Find("Loading"));
    EXPECT_EQ(_world.ConsumeWarnings().size(), 1u);
}

TEST_F(LoaderTest, DisplaysNeverGoBack) {
    Start("Start/HangingOrder");
    _world.RunFrame();
    ABaseLoaderDisplay* display = Scenes::FindFirst<ABaseLoaderDisplay>();
    const Ref<ALabel> text = Scenes::FindFirst<ALabel>();
    std::string shown;
    for (const float value : {0.5f, 0.4f, std::nanf(""), 0.996f, 1.2f}) {
        display->SetPercentage(value);
        shown += text->Text() + " ";
    }
    EXPECT_EQ(shown, "50% 50% 50% 99% 100% ");
}

}  // namespace
