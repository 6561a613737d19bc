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

struct IWorker {
    virtual ~IWorker() = default;
    virtual void Work(int amount) = 0;
};

class Worker : public Component, public virtual IWorker {
public:
    static void Describe(TypeBuilder<Worker>& type) { type.Base<Component>(); }
    void Work(int amount) override { CompletedWork += amount; }

    Signal<int> WorkSignal;
    int CompletedWork = 0, FrameCount = 0, LoopCount = 0;

protected:
    void OnStart() override {
        WorkSignal.AddListener({this, &Worker::Work});
        StartRoutine(WaitInALoop());
        StartRoutine(WaitLong());
    }
    void OnFrame() override {
        GetTransform().SetLocalPosition({0, 0, static_cast<float>(++FrameCount)});
        WorkSignal.Dispatch(1);
    }
    void OnLateFrame() override { Get<IWorker>()->Work(1); }

private:
    Routine WaitInALoop() {
        for (;; ++LoopCount) {
            co_await NextFrame();
            co_await Until([this] { return FrameCount % 2 == 0; });
            co_await Seconds(0.01);
            co_await EndOfFrame();
        }
    }
    Routine WaitLong() { co_await RealSeconds(1000); }
};

// Covers components, signals, coroutines, an animator, a tween and a canvas, while no objects are created or destroyed.
TEST(SteadyFrame, AllocatesNoMemory) {
    UiWorld world;
    std::vector<Worker*> workers;
    for (int i = 0; i < 200; ++i) workers.push_back(&SceneObject::Make("Worker").Add<Worker>());
    Instantiate(Content::Load<SceneObject>("Motion/Hero"))->Get<Animator>()->SetFloat("AimX", 1);
    float tweened = 0;
    Tweens::To(
        *workers[0], [&] { return tweened; }, [&](float newValue) { tweened = newValue; }, 1, 100);
    for (int i = 0; i < 20; ++i) world.MakeImage("Image", *world.RootCanvas, {0, 0, 10, 10});
    world.RunFor(0.5);
    world.UiCamera->Render();

    const int previousLoopCount = workers[0]->LoopCount;
    const float previousTweened = tweened;
    const Allocations allocations;
    world.RunFor(1);
    world.UiCamera->Render();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(workers[199]->CompletedWork, 2 * workers[199]->FrameCount);
    EXPECT_GT(workers[0]->LoopCount, previousLoopCount + 10);
    EXPECT_GT(tweened, previousTweened);
}

}  // namespace
