#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Instantiate.h"
#include "tests/engine/ui/UiWorld.h"
#include "tests/support/Allocations.h"

using namespace Engine;

namespace {

struct IWorks {
    virtual ~IWorks() = default;
    virtual void Work(int by) = 0;
};

class Worker : public Component, public virtual IWorks {
public:
    static void Describe(TypeBuilder<Worker>& type) { type.Base<Component>(); }
    void Work(int by) override { Done += by; }

    Signal<int> Worked;
    int Done = 0, Frames = 0, Rounds = 0;

protected:
    void OnStart() override {
        Worked.AddListener({this, &Worker::Work});
        StartRoutine(GoRound());
        StartRoutine(WaitLong());
    }
    void OnFrame() override {
        GetTransform().SetLocalPosition({0, 0, static_cast<float>(++Frames)});
        Worked.Dispatch(1);
    }
    void OnLateFrame() override { Get<IWorks>()->Work(1); }

private:
    Routine GoRound() {
        for (;; ++Rounds) {
            co_await NextFrame();
            co_await Until([this] { return Frames % 2 == 0; });
            co_await Seconds(0.01);
            co_await EndOfFrame();
        }
    }
    Routine WaitLong() { co_await RealSeconds(1000); }
};

// All that a running level does in a frame when nobody comes or goes.
TEST(SteadyFrame, AsksForNoMemory) {
    UiWorld world;
    std::vector<Worker*> workers;
    for (int i = 0; i < 200; ++i) workers.push_back(&SceneObject::Make("Worker").Add<Worker>());
    Instantiate(Content::Load<SceneObject>("Motion/Hero"))->Get<Animator>()->SetFloat("AimX", 1);
    float tweened = 0;
    Tweens::To(
        *workers[0], [&] { return tweened; }, [&](float now) { tweened = now; }, 1, 100);
    for (int i = 0; i < 20; ++i) world.MakeImage("Image", *world.Root, {0, 0, 10, 10});
    world.RunFor(0.5);
    world.Eye->Render();

    const int rounds = workers[0]->Rounds;
    const float before = tweened;
    const Allocations allocations;
    world.RunFor(1);
    world.Eye->Render();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(workers[199]->Done, 2 * workers[199]->Frames);
    EXPECT_GT(workers[0]->Rounds, rounds + 10);
    EXPECT_GT(tweened, before);
}

}  // namespace
