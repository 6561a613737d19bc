#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

class TweenTest : public testing::Test {
protected:
    static void Pass(float seconds, int steps = 1) {
        for (int i = 0; i < steps; ++i) Tweens::Update(TweenUpdate::Frame, seconds / float(steps), seconds / float(steps));
    }
    Tween Slide(float to, float duration) { return SlideOf(_x, to, duration); }
    Tween SlideOf(float& value, float to, float duration) {
        return Tweens::To(
                   *_owner, [&value] { return value; }, [&value](float now) { value = now; }, to, duration)
            .SetEase(Ease::Linear);
    }
    Callback<void()> Note(char letter) {
        return [this, letter] { _calls += letter; };
    }

    TestWorld _world;
    Ref<SceneObject> _owner = &SceneObject::Make("Owner");
    float _x = 0, _y = 0;
    std::string _calls;
};

}  // namespace

TEST_F(TweenTest, BeginsWithItsFirstUpdateAndEndsExactly) {
    Tween tween = Slide(0.3f, 1).SetDelay(0.5f);
    tween.OnStart([this] { _x = 0.1f; }).OnComplete(Note('a')).OnComplete(Note('b'));
    Pass(9);
    EXPECT_FALSE(tween.HasStarted()) << "the first update takes no time";
    Pass(0.4f);
    EXPECT_EQ(_x, 0);
    Pass(0.6f);
    EXPECT_FLOAT_EQ(_x, 0.2f) << "what changed the value before it began counts";
    Pass(0.5f);
    EXPECT_EQ(_x, 0.3f);
    EXPECT_EQ(_calls, "ab");
    EXPECT_FALSE(tween.Exists());
    tween.Rewind();
    tween.Kill(true);
    EXPECT_EQ(_x, 0.3f) << "a handle that is over is harmless";
}

// A banner: text is set and slides in, a light fades up and down over it, and somebody waits for the end.
TEST_F(TweenTest, SequenceEndsAlikeInSmallStepsInOneStepAndCompleted) {
    const auto build = [this] {
        _x = 3, _y = 0, _calls.clear();
        TweenSequence sequence = Tweens::Sequence(*_owner);
        sequence.InsertCallback(0, [this] { _x = 0, _calls += 's'; });
        sequence.Insert(0, Slide(1, 0.3f).OnComplete(Note('a')));
        sequence.Insert(0.1f, SlideOf(_y, 1, 1));
        sequence.Insert(0.6f, SlideOf(_y, 0.25f, 0.8f));
        sequence.Insert(1, Slide(0, 1).OnComplete(Note('b')));
        sequence.AppendCallback(Note('e'));
        sequence.OnComplete(Note('E'));
        return sequence;
    };
    const struct {
        const char* Name;
        std::function<void(TweenSequence&)> Run;
        const char* Calls;
    } cases[] = {
        {"small steps", [](TweenSequence&) { Pass(2.1f, 200); }, "sabeE"},
        {"one step", [](TweenSequence&) { Pass(0), Pass(5); }, "sabeE"},
        {"completed", [](TweenSequence& sequence) { sequence.Complete(); }, "abE"},
        {"completed quietly", [](TweenSequence& sequence) { Pass(0.05f, 2), sequence.Complete(false); }, "s"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Name);
        TweenSequence sequence = build();
        each.Run(sequence);
        EXPECT_EQ(_calls, each.Calls);
        EXPECT_EQ(_x, 0);
        EXPECT_EQ(_y, 0.25f);
        EXPECT_FALSE(sequence.Exists());
    }

    TweenSequence sequence = build();
    Pass(1.5f, 30);
    EXPECT_NEAR(_x, 0.5f, 0.06f);
    sequence.Rewind();
    EXPECT_EQ(_x, 0) << "what the first tween found when it began";
    EXPECT_EQ(_y, 0);
    EXPECT_FALSE(sequence.IsPlaying());
}

TEST_F(TweenTest, SequencePlacesItsParts) {
    float z = 0;
    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.Append(Slide(1, 1));
    sequence.Join(SlideOf(_y, 1, 2));
    sequence.Prepend(SlideOf(z, 1, 1));
    sequence.PrependCallback(Note('p'));
    sequence.Append(Tween());
    sequence.AppendInterval(1);
    sequence.AppendCallback(Note('i'));
    sequence.Join(Slide(5, 1));
    Pass(0);
    EXPECT_EQ(_calls, "p");
    Pass(1);
    EXPECT_EQ(z, 1);
    EXPECT_EQ(_x, 0);
    Pass(1);
    EXPECT_EQ(_x, 1);
    EXPECT_EQ(_y, 0.5f);
    Pass(1.5f);
    EXPECT_EQ(_calls, "p");
    Pass(1);
    EXPECT_EQ(_calls, "pi");
    EXPECT_EQ(_x, 3) << "joined to the last appended callback";

    sequence.Append(Slide(9, 1));
    EXPECT_EQ(_world.ConsumeWarnings().size(), 1u) << "nothing is added to what has begun";
}

TEST_F(TweenTest, AnEndlessTweenDoesNotHoldItsSequenceUp) {
    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.Append(Slide(1, 1).SetLoops(-1));
    sequence.AppendCallback(Note('e'));
    Pass(0);
    Pass(1.5f);
    EXPECT_EQ(_calls, "e");
}

TEST_F(TweenTest, LoopsGoRoundBackOrOn) {
    Slide(1, 1).SetLoops(3, LoopType::Restart).OnComplete(Note('r'));
    SlideOf(_y, 1, 1).SetLoops(3, LoopType::AddUp);
    float z = 0, w = 0;
    SlideOf(z, 1, 1).SetLoops(2, LoopType::BackAndForth);
    TweenSequence endless = Tweens::Sequence(*_owner);
    endless.AppendCallback(Note('c'));
    endless.Append(SlideOf(w, 1, 1));
    endless.SetLoops(-1);
    Pass(0);
    Pass(1.25f);
    EXPECT_FLOAT_EQ(_x, 0.25f);
    EXPECT_FLOAT_EQ(_y, 1.25f);
    EXPECT_FLOAT_EQ(z, 0.75f);
    EXPECT_FLOAT_EQ(w, 0.25f);
    EXPECT_EQ(_calls, "cc");
    Pass(5);
    EXPECT_EQ(_x, 1);
    EXPECT_EQ(_y, 3);
    EXPECT_EQ(z, 0);
    EXPECT_FLOAT_EQ(w, 0.25f);
    endless.Complete();
    EXPECT_EQ(w, 1);
    EXPECT_FALSE(endless.Exists());

    _calls.clear();
    TweenSequence nothing = Tweens::Sequence(*_owner);
    nothing.AppendCallback(Note('n'));
    nothing.SetLoops(-1);
    Pass(1, 3);
    EXPECT_EQ(_calls, "nnn") << "an endless loop without length does one round an update";
}

TEST_F(TweenTest, RunsBackToItsStart) {
    Tween tween = Slide(1, 1).SetAutoRemove(false).OnComplete(Note('c')).OnRewound(Note('r'));
    tween.Complete(false);
    EXPECT_EQ(_x, 1);
    EXPECT_TRUE(tween.IsComplete());
    EXPECT_FALSE(tween.IsPlaying());

    tween.PlayBackwards(0.5f);
    tween.SetAutoRemove(true);
    Pass(0);
    Pass(0.75f);
    EXPECT_FLOAT_EQ(_x, 0.75f);
    EXPECT_EQ(_calls, "");
    tween.Complete();
    EXPECT_EQ(_x, 0) << "completed in the running direction";
    EXPECT_EQ(_calls, "r");
    EXPECT_FALSE(tween.Exists());
}

// Each case ends or holds a tween of x from 0 to 1 that has just reached a half.
TEST_F(TweenTest, LifeTable) {
    struct Plain {
    } plain;
    SceneObject& other = SceneObject::Make("Other");
    const struct {
        const char* Name;
        std::function<void(Tween&)> Act;
        float Ends;
        const char* Calls;
    } cases[] = {
        {"left alone", [](Tween&) {}, 1, "c"},
        {"killed by handle", [](Tween& t) { t.Kill(); }, 0.5f, "k"},
        {"killed and completed", [](Tween& t) { t.Kill(true); }, 1, "c"},
        {"killed by its owner", [&](Tween&) { Tweens::Kill(*_owner); }, 0.5f, "k"},
        {"killed by a plain object", [&](Tween& t) { t.SetTag(TweenTag(&plain)), Tweens::Kill(TweenTag(&plain)); }, 0.5f, "k"},
        {"killed by a number", [](Tween& t) { t.SetTag(TweenTag(2)), Tweens::Kill(TweenTag(3)), Tweens::Kill(TweenTag(2), true); }, 1, "c"},
        {"killed by a type", [](Tween& t) { t.SetTag(TweenTag::Of<Plain>()), Tweens::Kill(TweenTag::Of<Plain>()); }, 0.5f, "k"},
        {"re-tagged, so its owner does not reach it", [&](Tween& t) { t.SetTag(other), Tweens::Kill(*_owner); }, 1, "c"},
        {"paused", [](Tween& t) { t.Pause(); }, 0.5f, ""},
        {"without time", [](Tween& t) { t.SetTimeScale(0); }, 0.5f, ""},
        {"its partner destroyed", [&](Tween& t) { t.KillWhenDestroyed(other), DestroyNow(&other); }, 0.5f, "k"},
        {"its owner destroyed", [&](Tween&) { DestroyNow(_owner); }, 0.5f, "k"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Name);
        _x = 0, _calls.clear();
        Tween tween = Slide(1, 1).OnComplete(Note('c')).OnKilled(Note('k'));
        Pass(0), Pass(0.5f);
        each.Act(tween);
        Pass(1);
        EXPECT_EQ(_x, each.Ends);
        EXPECT_EQ(_calls, each.Calls);
        tween.Kill();
    }
}

TEST_F(TweenTest, CallbacksMayChangeWhatRuns) {
    Tween first = Slide(1, 0);
    first.OnComplete([&] { first.Kill(), SlideOf(_y, 1, 0); });
    Pass(1);
    EXPECT_EQ(_y, 0) << "made during the pass: begins in the next one";
    Pass(1);
    EXPECT_EQ(_y, 1);

    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.AppendCallback([&] { sequence.Complete(); });
    sequence.AppendCallback(Note('x'));
    sequence.Append(Slide(7, 1).OnComplete(Note('a')));
    sequence.OnComplete(Note('E'));
    Pass(1);
    EXPECT_EQ(_calls, "aE");
    EXPECT_EQ(_x, 7);

    Tween child = Slide(8, 1);
    TweenSequence killed = Tweens::Sequence(*_owner);
    killed.AppendCallback([&] { killed.Kill(); });
    killed.Append(child);
    child.Kill();
    Tweens::Kill(TweenTag());
    EXPECT_TRUE(child.Exists()) << "a child lives and dies with its sequence";
    Pass(1);
    EXPECT_FALSE(child.Exists());
    EXPECT_EQ(_x, 7);

    _owner->GetTransform().SetPosition({4, 0, 0});
    Tween punch = Tweens::PunchPosition(_owner->GetTransform(), {1, 0, 0}, 1);
    punch.OnStart([&] { punch.Complete(); });
    Pass(0);
    EXPECT_EQ(_owner->GetTransform().Position().x, 4) << "told to end before it had looked where it was";

    Tween hasty = Slide(9, 1);
    hasty.OnStart([&] { hasty.Complete(); });
    Pass(0);
    EXPECT_EQ(_x, 9) << "its first step comes no more";
}

TEST_F(TweenTest, AnExceptionEndsOnlyItsTween) {
    const auto fail = [](float) { throw InvalidOperationError("no such place"); };
    Tween broken = Tweens::Run(*_owner, 0.f, 1.f, 1, fail);
    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.Append(Tweens::Run(*_owner, 0.f, 1.f, 1, fail));
    sequence.Join(Slide(1, 1));
    sequence.OnComplete(Note('E'));
    Pass(0), Pass(1);
    EXPECT_FALSE(broken.Exists());
    EXPECT_EQ(_x, 1);
    EXPECT_EQ(_calls, "E");
    EXPECT_EQ(_world.ConsumeWarnings().size(), 2u);
}

TEST_F(TweenTest, PunchesAddUpWithOtherMotionAndEndWhereItPutTheObject) {
    Transform& transform = _owner->GetTransform();
    const auto push = [&](Vec3 direction) {
        const auto add = [&transform, direction, last = 0.f](Vec3 now) mutable {
            transform.SetPosition(transform.Position() + direction * (now.x - std::exchange(last, now.x)));
        };
        return Tweens::Punch(
            transform, [] { return Vec3(0); }, add, {1, 0, 0}, 1);
    };
    push({0, 1, 0});
    push({1, 1, 0});
    Pass(0), Pass(0.05f);
    EXPECT_GT(transform.Position().y, 1.5f);
    transform.SetPosition(transform.Position() + Vec3(10, 0, 0));
    Pass(1, 30), Pass(1);
    EXPECT_NEAR(transform.Position().x, 10, 1e-5f);
    EXPECT_NEAR(transform.Position().y, 0, 1e-5f);
}

TEST_F(TweenTest, TransformsTurnShakeAndCount) {
    Transform& transform = _owner->GetTransform();
    transform.SetLocalRotation(Math::FromEuler({0, 350, 0}));
    Tweens::LocalRotate(transform, {0, 10, 0}, 1).SetEase(Ease::Linear);
    Pass(0), Pass(0.5f);
    EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Math::FromEuler({0, 0, 0})), 0, 0.1f) << "the short way";
    Pass(1);
    for (const float yaw : {-90.f, 270.f}) {
        transform.SetLocalRotation(Math::FromEuler({0, 90, 0}));
        Tweens::LocalRotate(transform, {0, yaw, 0}, 1).SetEase(Ease::Linear);
        Pass(0), Pass(0.5f);
        EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Quat(1, 0, 0, 0)), 0, 0.1f) << "half a turn goes over yaw 0";
        Pass(1);
    }
    transform.SetLocalRotation(Math::FromEuler({0, 10, 0}));

    Tweens::RotateBy(transform, {0, -360, 0}, 1).SetEase(Ease::Linear);
    Pass(0), Pass(0.25f);
    EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Math::FromEuler({0, -80, 0})), 0, 0.1f);
    Pass(1);
    EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Math::FromEuler({0, 10, 0})), 0, 0.1f);

    Tween shake = Tweens::ShakePosition(transform, {30, 0, 0}, 1, 20).SetAutoRemove(false);
    Pass(0), Pass(0.125f);
    const Vec3 shaken = transform.LocalPosition();
    EXPECT_NE(shaken.x, 0);
    EXPECT_LE(std::abs(shaken.x), 30);
    EXPECT_EQ(shaken.y, 0);
    Pass(2);
    EXPECT_EQ(transform.LocalPosition(), Vec3(0));
    shake.Rewind();
    shake.Play();
    Pass(0.125f);
    EXPECT_EQ(transform.LocalPosition(), shaken) << "the same way again";

    int coins = 0;
    Tweens::By(
        *_owner, [&](int more) { coins += more; }, 10, 1);
    Pass(0), Pass(1, 60), Pass(1);
    EXPECT_EQ(coins, 10);
}
