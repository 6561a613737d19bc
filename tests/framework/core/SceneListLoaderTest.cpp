#include "framework/core/SceneListLoader.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/scene/Loop.h"
#include "framework/core/LoadingRoutine.h"
#include "framework/core/ServiceBases.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core;

namespace {

std::vector<float> progress;
std::string events;

class Halfway : public Component, public virtual IHasLoadingRoutine {  // two that report 2 and 0 count as loaded
public:
    static void Describe(TypeBuilder<Halfway>& type) { type.Base<Component>().Field<&Halfway::_Progress>("_Progress"); }
    Routine LoadingRoutine() override {
        events += Name() + " ";
        co_return;
    }
    float GetLoadingProgress() const override { return _Progress; }

private:
    float _Progress = 0;
};

class Leaver : public AServiceManager<Leaver> {  // moves away as it wakes
public:
    static void Describe(TypeBuilder<Leaver>& type) { type.Base<AServiceManager>(); }
};

class ListLoader : public GameLoader {
public:
    static void Describe(TypeBuilder<ListLoader>& type) { type.Base<GameLoader>(); }

protected:
    void OnWake() override {
        SignalOnProgressChanged().AddListener([](float value) { progress.push_back(value); });
    }
    Routine OpenFirstScreen() override {
        events += Scenes::Active()->Name() + (Scenes::Find("Plain") ? " too many" : " open");
        co_return;
    }
};

TEST(GameLoader, LoadsTheListedScenesAndLeaves) {
    TestWorld world;
    RegisterType<Halfway>();
    RegisterType<ListLoader>();
    RegisterType<Leaver>();
    progress.clear(), events.clear();
    Loop::Start("Scenes/Listing");
    world.RunFor(1);
    EXPECT_EQ(events, "One Other Listed open");
    EXPECT_FALSE(Scenes::Find("Listing"));
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    for (const float reached : {0.25f, 0.5f, 1.0f})  // the first scene, the second, the initialisation
        EXPECT_TRUE(std::find(progress.begin(), progress.end(), reached) != progress.end()) << reached;
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"'Game/Moving:Halfway' left its scene as it woke, and is not loaded"});
}

}  // namespace
