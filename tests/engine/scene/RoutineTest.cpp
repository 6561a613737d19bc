#include "engine/core/Routine.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

std::string Log;
void Say(const std::string& text) { Log += text + " "; }
std::string TakeLog() { return std::exchange(Log, {}); }

struct ForFrames final : WaitObject {
    explicit ForFrames(int count) : Left(count) {}
    bool KeepWaiting() override { return Left-- > 0; }
    int Left;
};

class Actor : public Component {
public:
    static void Describe(TypeBuilder<Actor>& type) { type.Base<Component>(); }

    Routine Quick(int number) {
        Say("quick" + std::to_string(number));
        co_return;
    }
    Routine Slow(std::string text) {
        Say(text + "1");
        co_await NextFrame();
        Say(text + "2");
    }
    Routine Nested() {
        co_await Quick(1);
        co_await Slow("a-text-long-enough-to-stand-on-the-heap-");
        Say("end");
    }
    Routine Fails() {
        co_await NextFrame();
        throw Error("boom");
    }
    Routine Catches() {
        try {
            co_await Fails();
        } catch (const std::exception& error) {
            Say(std::string("caught:") + error.what());
        }
        co_await NextFrame();
        Say("went-on");
    }
    Routine StopsItself() {
        co_await NextFrame();
        Own.Stop();
        Say("still-here");
        co_await Quick(7);
        Say("NEVER");
    }
    Routine StopsWhileItIsAsked() {
        co_await Until([this, answer = true] {
            if (!Own.IsRunning()) return false;
            Own.Stop();
            return answer;
        });
        Say("NEVER");
    }
    Routine Waits() {
        co_await Until([this] { return Count > 2; });
        Say("until");
        co_await ForFrames(2);
        Say("frames");
        co_await EndOfFrame();
        Say("end");
        co_await EndOfFrame();
        Say("end2");
        co_await Seconds(0);
        Say("zero");
        co_await Seconds(0.25);
        Say("quarter");
    }
    Routine ReadsBothClocks() {
        co_await RealSeconds(0.15);
        Say("real");
        co_await Seconds(0.12);
        Say("scaled");
    }
    Routine WaitsFor(RoutineHandle other) {
        co_await other;
        Say("heard");
    }
    Routine Guarded() {
        struct Guard {
            ~Guard() { Say("guard"); }
        } guard;
        co_await Slow("inner");
        co_await Seconds(100);
        Say("NEVER");
    }
    Routine DestroysItsObject() {
        DestroyNow(&GetTransform().Parent()->GetSceneObject());
        Say("after:" + Text);
        co_await NextFrame();
        Say("last:" + Text);
        co_await NextFrame();
        EXPECT_EQ(Get<Actor>(), this);
        EXPECT_EQ(GetTransform().Parent()->Position(), Vec3(3, 0, 0)) << "it may also look around";
        EXPECT_THROW(GetSceneObject().Add<Actor>(), NullReferenceError);
    }
    Routine RunsOther(Actor* other) {
        co_await other->DestroysItsObject();
        Say("goes-on");
    }
    Routine DropsItself() {
        Say("d1");
        Mine = Routine();
        Say("d2");
        co_await NextFrame();
        Say("NEVER");
    }

    bool StartsOneAtLast = false;
    RoutineHandle Own;
    Routine Mine;
    int Count = 0;
    std::string Text = "its-memory-is-still-there";

protected:
    void OnDestroy() override {
        if (StartsOneAtLast) StartRoutine(Slow("last"));
    }
};

struct World : TestWorld {
    Actor& Player = SceneObject::Make("Player").Add<Actor>();
    World() { TakeLog(); }
};

TEST(Routine, NestsWithoutCostingAFrame) {
    World stage;
    stage.Player.StartRoutine(stage.Player.Nested());
    Say("|");
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "quick1 a-text-long-enough-to-stand-on-the-heap-1 | a-text-long-enough-to-stand-on-the-heap-2 end ");
}

TEST(Routine, BringsAnErrorToItsCallerElseToTheLog) {
    World stage;
    stage.Player.StartRoutine(stage.Player.Catches());
    stage.RunFrame();
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "caught:boom went-on ");
    const RoutineHandle failing = stage.Player.StartRoutine(stage.Player.Fails());
    stage.RunFrame();
    EXPECT_FALSE(failing.IsRunning());
    EXPECT_EQ(stage.ConsumeWarnings(), std::vector<std::string>{"Error: boom"});
}

TEST(Routine, KnowsEveryWait) {
    World stage;
    stage.Player.StartRoutine(stage.Player.Waits());
    for (int frame = 0; frame < 12; ++frame) {
        Say(std::to_string(frame));
        stage.Player.Count = frame;
        stage.RunFrame(0.1);
    }
    EXPECT_EQ(TakeLog(), "0 1 2 3 until 4 5 frames end 6 end2 7 zero 8 9 10 quarter 11 ");
}

TEST(Routine, WaitsByTheClockThatItNames) {
    World stage;
    Time::SetScale(0);
    stage.Player.StartRoutine(stage.Player.ReadsBothClocks());
    for (int frame = 0; frame < 5; ++frame) stage.RunFrame(0.1);
    EXPECT_EQ(TakeLog(), "real ");
    Time::SetScale(0.5f);
    for (int frame = 0; frame < 2; ++frame) stage.RunFrame(0.1);
    EXPECT_EQ(TakeLog(), "");
    stage.RunFrame(0.1);
    EXPECT_EQ(TakeLog(), "scaled ");
}

TEST(Routine, WaitsForAStartedOne) {
    World stage;
    const RoutineHandle slow = stage.Player.StartRoutine(stage.Player.Slow("x"));
    stage.Player.StartRoutine(stage.Player.WaitsFor(slow));
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "x1 x2 heard ");
}

TEST(Routine, CanBeStoppedFromInsideAndOutside) {
    World stage;
    stage.Player.Own = stage.Player.StartRoutine(stage.Player.StopsItself());
    stage.RunFrame();
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "still-here ");
    stage.Player.Own.Stop();
    stage.Player.Own = stage.Player.StartRoutine(stage.Player.StopsWhileItIsAsked());
    EXPECT_TRUE(stage.Player.Own.IsRunning());
    stage.RunFrame();
    EXPECT_FALSE(stage.Player.Own.IsRunning());

    const RoutineHandle guarded = stage.Player.StartRoutine(stage.Player.Guarded());
    stage.RunFrame();
    guarded.Stop();
    EXPECT_EQ(TakeLog(), "inner1 inner2 guard ") << "its locals go in the call";
}

TEST(Routine, EndsWithItsObjectButNotWhenOnlyDisabled) {
    World stage;
    stage.Player.StartRoutine(stage.Player.Slow("a"));
    stage.Player.SetEnabled(false);
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "a1 a2 ");
    const RoutineHandle slow = stage.Player.StartRoutine(stage.Player.Slow("b"));
    stage.Player.GetSceneObject().SetActive(false);
    EXPECT_FALSE(slow.IsRunning());
    EXPECT_FALSE(stage.Player.StartRoutine(stage.Player.Slow("c")).IsRunning());
    EXPECT_EQ(stage.ConsumeWarnings().size(), 1u);
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "b1 ");
}

TEST(Routine, EndsWithItsComponentAlsoWhenThatOneGoesAlone) {
    World stage;
    stage.Player.StartsOneAtLast = true;
    stage.Player.StartRoutine(stage.Player.Slow("a"));
    DestroyNow(&stage.Player);
    EXPECT_FALSE(stage.Player.StartRoutine(stage.Player.Slow("b")).IsRunning());
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "a1 last1 ");
}

TEST(Routine, KeepsTheMemoryOfADestroyedObjectWhoseMemberItIs) {
    World stage;
    Transform& parent = SceneObject::Make("Parent").GetTransform();
    parent.SetPosition({3, 0, 0});
    Actor& other = SceneObject::Make("Other", &parent).Add<Actor>();
    stage.Player.StartRoutine(stage.Player.RunsOther(&other));
    stage.RunFrame();
    stage.RunFrame();
    EXPECT_EQ(TakeLog(), "after:its-memory-is-still-there last:its-memory-is-still-there goes-on ");
}

TEST(Routine, CanBeSteppedByHandAndDroppedInItsOwnStep) {
    World stage;
    {
        Routine slow = stage.Player.Slow("h");
        EXPECT_EQ(TakeLog(), "");
        EXPECT_TRUE(slow.Step());
        EXPECT_FALSE(slow.Step());
        EXPECT_FALSE(slow.Step());
    }
    EXPECT_EQ(TakeLog(), "h1 h2 ");
    stage.Player.Mine = stage.Player.DropsItself();
    EXPECT_FALSE(stage.Player.Mine.Step());
    EXPECT_EQ(TakeLog(), "d1 d2 ");
    Routine failing = stage.Player.Fails();
    EXPECT_TRUE(failing.Step());
    EXPECT_THROW(failing.Step(), Error);
}

}  // namespace
