#include "engine/core/Routine.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

std::string log;
void Write(const std::string& text) { log += text + " "; }
std::string ConsumeLog() { return std::exchange(log, {}); }

struct ForFrames final : WaitObject {
    explicit ForFrames(int count) : RemainingFrames(count) {}
    bool KeepWaiting() override { return RemainingFrames-- > 0; }
    int RemainingFrames;
};

class Actor : public Component {
public:
    static void Describe(TypeBuilder<Actor>& type) { type.Base<Component>(); }

    Routine EndsImmediately(int number) {
        Write("quick" + std::to_string(number));
        co_return;
    }
    Routine TakesOneFrame(std::string text) {
        Write(text + "1");
        co_await NextFrame();
        Write(text + "2");
    }
    Routine Nested() {
        co_await EndsImmediately(1);
        co_await TakesOneFrame("a-text-long-enough-to-stand-on-the-heap-");
        Write("end");
    }
    Routine Fails() {
        co_await NextFrame();
        throw Error("boom");
    }
    Routine Catches() {
        try {
            co_await Fails();
        } catch (const std::exception& error) {
            Write(std::string("caught:") + error.what());
        }
        co_await NextFrame();
        Write("went-on");
    }
    Routine StopsItself() {
        co_await NextFrame();
        Handle.Stop();
        Write("still-here");
        co_await EndsImmediately(7);
        Write("NEVER");
    }
    Routine StopsInItsCondition() {
        co_await Until([this, result = true] {
            if (!Handle.IsRunning()) return false;
            Handle.Stop();
            return result;  // reads a capture after the routine was stopped
        });
        Write("NEVER");
    }
    Routine WaitsInAllWays() {
        co_await Until([this] { return Count > 2; });
        Write("until");
        co_await ForFrames(2);
        Write("frames");
        co_await EndOfFrame();
        Write("end");
        co_await EndOfFrame();
        Write("end2");
        co_await Seconds(0);
        Write("zero");
        co_await Seconds(0.25);
        Write("quarter");
    }
    Routine ReadsBothClocks() {
        co_await RealSeconds(0.15);
        Write("real");
        co_await Seconds(0.12);
        Write("scaled");
    }
    Routine WaitsFor(RoutineHandle other) {
        co_await other;
        Write("other-ended");
    }
    Routine Guarded() {
        struct Guard {
            ~Guard() { Write("guard"); }
        } guard;
        co_await TakesOneFrame("inner");
        co_await Seconds(100);
        Write("NEVER");
    }
    Routine DestroysItsObject() {
        DestroyNow(&GetTransform().Parent()->GetSceneObject());
        Write("after:" + Text);
        co_await NextFrame();
        Write("last:" + Text);
        co_await NextFrame();
        EXPECT_EQ(Get<Actor>(), this);
        EXPECT_EQ(GetTransform().Parent()->Position(), Vec3(3, 0, 0)) << "code may still read the destroyed objects";
        EXPECT_THROW(GetSceneObject().Add<Actor>(), NullReferenceError);
    }
    Routine RunsOther(Actor* other) {
        co_await other->DestroysItsObject();
        Write("goes-on");
    }
    Routine AssignsOverItself() {
        Write("d1");
        Member = Routine();
        Write("d2");
        co_await NextFrame();
        Write("NEVER");
    }

    bool StartsRoutineInOnDestroy = false;
    RoutineHandle Handle;  // of the routine that stops itself
    Routine Member;        // a routine that is advanced with Step() instead of being started
    int Count = 0;
    std::string Text = "its-memory-is-still-there";

protected:
    void OnDestroy() override {
        if (StartsRoutineInOnDestroy) StartRoutine(TakesOneFrame("last"));
    }
};

struct RoutineWorld : TestWorld {
    Actor& Player = SceneObject::Make("Player").Add<Actor>();
    RoutineWorld() { ConsumeLog(); }
};

TEST(Routine, AwaitingAnotherRoutineCostsNoExtraFrame) {
    RoutineWorld world;
    world.Player.StartRoutine(world.Player.Nested());
    Write("|");
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "quick1 a-text-long-enough-to-stand-on-the-heap-1 | a-text-long-enough-to-stand-on-the-heap-2 end ");
}

TEST(Routine, PassesExceptionsToTheAwaitingRoutineOrToTheLog) {
    RoutineWorld world;
    world.Player.StartRoutine(world.Player.Catches());
    world.RunFrame();
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "caught:boom went-on ");
    const RoutineHandle failing = world.Player.StartRoutine(world.Player.Fails());
    world.RunFrame();
    EXPECT_FALSE(failing.IsRunning());
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"Error: boom"});
}

TEST(Routine, SupportsAllWaits) {
    RoutineWorld world;
    world.Player.StartRoutine(world.Player.WaitsInAllWays());
    for (int frame = 0; frame < 12; ++frame) {
        Write(std::to_string(frame));
        world.Player.Count = frame;
        world.RunFrame(0.1);
    }
    EXPECT_EQ(ConsumeLog(), "0 1 2 3 until 4 5 frames end 6 end2 7 zero 8 9 10 quarter 11 ");
}

TEST(Routine, WaitsForScaledOrRealSeconds) {
    RoutineWorld world;
    Time::SetScale(0);
    world.Player.StartRoutine(world.Player.ReadsBothClocks());
    for (int frame = 0; frame < 5; ++frame) world.RunFrame(0.1);
    EXPECT_EQ(ConsumeLog(), "real ");
    Time::SetScale(0.5f);
    for (int frame = 0; frame < 2; ++frame) world.RunFrame(0.1);
    EXPECT_EQ(ConsumeLog(), "");
    world.RunFrame(0.1);
    EXPECT_EQ(ConsumeLog(), "scaled ");
}

TEST(Routine, CanAwaitAStartedRoutine) {
    RoutineWorld world;
    const RoutineHandle slow = world.Player.StartRoutine(world.Player.TakesOneFrame("x"));
    world.Player.StartRoutine(world.Player.WaitsFor(slow));
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "x1 x2 other-ended ");
}

TEST(Routine, CanStopItselfAndBeStopped) {
    RoutineWorld world;
    world.Player.Handle = world.Player.StartRoutine(world.Player.StopsItself());
    world.RunFrame();
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "still-here ");
    world.Player.Handle.Stop();
    world.Player.Handle = world.Player.StartRoutine(world.Player.StopsInItsCondition());
    EXPECT_TRUE(world.Player.Handle.IsRunning());
    world.RunFrame();
    EXPECT_FALSE(world.Player.Handle.IsRunning());

    const RoutineHandle guarded = world.Player.StartRoutine(world.Player.Guarded());
    world.RunFrame();
    guarded.Stop();
    EXPECT_EQ(ConsumeLog(), "inner1 inner2 guard ") << "Stop() destroys the local variables before it returns";
}

TEST(Routine, EndsWhenItsObjectIsDeactivatedButNotWhenItsComponentIsDisabled) {
    RoutineWorld world;
    world.Player.StartRoutine(world.Player.TakesOneFrame("a"));
    world.Player.SetEnabled(false);
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "a1 a2 ");
    const RoutineHandle slow = world.Player.StartRoutine(world.Player.TakesOneFrame("b"));
    world.Player.GetSceneObject().SetActive(false);
    EXPECT_FALSE(slow.IsRunning());
    EXPECT_FALSE(world.Player.StartRoutine(world.Player.TakesOneFrame("c")).IsRunning());
    EXPECT_EQ(world.ConsumeWarnings().size(), 1u);
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "b1 ");
}

TEST(Routine, EndsWhenOnlyItsComponentIsDestroyed) {
    RoutineWorld world;
    world.Player.StartsRoutineInOnDestroy = true;
    world.Player.StartRoutine(world.Player.TakesOneFrame("a"));
    DestroyNow(&world.Player);
    EXPECT_FALSE(world.Player.StartRoutine(world.Player.TakesOneFrame("b")).IsRunning());
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "a1 last1 ");
}

TEST(Routine, KeepsTheMemoryOfItsDestroyedObjectWhileItRuns) {
    RoutineWorld world;
    Transform& parent = SceneObject::Make("Parent").GetTransform();
    parent.SetPosition({3, 0, 0});
    Actor& other = SceneObject::Make("Other", &parent).Add<Actor>();
    world.Player.StartRoutine(world.Player.RunsOther(&other));
    world.RunFrame();
    world.RunFrame();
    EXPECT_EQ(ConsumeLog(), "after:its-memory-is-still-there last:its-memory-is-still-there goes-on ");
}

TEST(Routine, CanBeSteppedManuallyAndDestroyedInItsOwnStep) {
    RoutineWorld world;
    {
        Routine slow = world.Player.TakesOneFrame("h");
        EXPECT_EQ(ConsumeLog(), "");
        EXPECT_TRUE(slow.Step());
        EXPECT_FALSE(slow.Step());
        EXPECT_FALSE(slow.Step());
    }
    EXPECT_EQ(ConsumeLog(), "h1 h2 ");
    world.Player.Member = world.Player.AssignsOverItself();
    EXPECT_FALSE(world.Player.Member.Step());
    EXPECT_EQ(ConsumeLog(), "d1 d2 ");
    Routine failing = world.Player.Fails();
    EXPECT_TRUE(failing.Step());
    EXPECT_THROW(failing.Step(), Error);
}

}  // namespace
