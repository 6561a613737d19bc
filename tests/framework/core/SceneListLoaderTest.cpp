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

std::vector<float> progressValues;
std::string events;

// Always reports the progress that is set in the scene file. The loader waits until the average progress of all components is 1. In the
// test, one component reports 0 and another reports 2, so the average is 1 at once.
class Halfway : public Component, public virtual IHasLoadingRoutine {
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

class Leaver : public AServiceManager<Leaver> {  // moves its object out of its scene when it wakes
public:
    static void Describe(TypeBuilder<Leaver>& type) { type.Base<AServiceManager>(); }
};

class ListLoader : public GameLoader {
public:
    static void Describe(TypeBuilder<ListLoader>& type) { type.Base<GameLoader>(); }

protected:
    void OnWake() override {
        SignalOnProgressChanged().AddListener([](float value) { progressValues.push_back(value); });
    }
    Routine OpenFirstScreen() override {
        const bool isUnloaded = !Scenes::Find("Plain");
        events += Scenes::Active()->Name() + (isUnloaded ? " open" : " too many");
        co_return;
    }
};

TEST(GameLoader, LoadsTheListedScenesAndUnloadsItsOwn) {
    TestWorld world;
    RegisterType<Halfway>();
    RegisterType<ListLoader>();
    RegisterType<Leaver>();
    progressValues.clear();
    events.clear();
    Loop::Start("Scenes/Listing");
    world.RunFor(1);
    EXPECT_EQ(events, "One Other Listed open");
    EXPECT_FALSE(Scenes::Find("Listing"));
    EXPECT_TRUE(std::is_sorted(progressValues.begin(), progressValues.end()));
    for (const float reached : {0.25f, 0.5f, 1.0f})  // after the first scene, the second scene and the initialisation
        EXPECT_TRUE(std::find(progressValues.begin(), progressValues.end(), reached) != progressValues.end()) << reached;
    EXPECT_EQ(world.ConsumeWarnings(),
              std::vector<std::string>{"'Game/Moving:Halfway' is not loaded, because it moved out of its scene when it woke"});
}

}  // namespace
