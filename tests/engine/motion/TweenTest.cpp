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
    static void Advance(float seconds, int stepCount = 1) {
        const float stepSeconds = seconds / float(stepCount);
        for (int i = 0; i < stepCount; ++i) Tweens::Update(TweenUpdate::Frame, stepSeconds, stepSeconds);
    }
    Tween TweenX(float endValue, float duration) { return TweenValue(_x, endValue, duration); }
    Tween TweenValue(float& value, float endValue, float duration) {
        const auto get = [&value] { return value; };
        const auto set = [&value](float newValue) { value = newValue; };
        return Tweens::To(*_owner, get, set, endValue, duration).SetEase(Ease::Linear);
    }
    Callback<void()> Log(char letter) {
        return [this, letter] { _log += letter; };
    }

    TestWorld _world;
    Ref<SceneObject> _owner = &SceneObject::Make("Owner");
    float _x = 0, _y = 0;
    std::string _log;  // letters that the callbacks of a test have added
};

}  // namespace

TEST_F(TweenTest, StartsInItsFirstUpdateAndEndsExactlyAtTheEndValue) {
    Tween tween = TweenX(0.3f, 1).SetDelay(0.5f);
    tween.OnStart([this] { _x = 0.1f; }).OnComplete(Log('a')).OnComplete(Log('b'));
    Advance(9);
    EXPECT_FALSE(tween.HasStarted()) << "the first update only starts the delay, however long the frame was";
    Advance(0.4f);
    EXPECT_EQ(_x, 0);
    Advance(0.6f);
    EXPECT_FLOAT_EQ(_x, 0.2f) << "the start value is read after OnStart() callbacks, which may change it";
    Advance(0.5f);
    EXPECT_EQ(_x, 0.3f);
    EXPECT_EQ(_log, "ab");
    EXPECT_FALSE(tween.Exists());
    tween.Rewind();
    tween.Kill(true);
    EXPECT_EQ(_x, 0.3f) << "calls on a tween that has ended have no effect";
}

// In the sequence, x slides in and out again, while overlapping tweens change y.
TEST_F(TweenTest, ASequenceEndsWithTheSameValuesHoweverItsTimePasses) {
    const auto makeSequence = [this] {
        _x = 3;
        _y = 0;
        _log.clear();
        TweenSequence sequence = Tweens::Sequence(*_owner);
        sequence.InsertCallback(0, [this] {
            _x = 0;
            _log += 's';
        });
        sequence.Insert(0, TweenX(1, 0.3f).OnComplete(Log('a')));
        sequence.Insert(0.1f, TweenValue(_y, 1, 1));
        sequence.Insert(0.6f, TweenValue(_y, 0.25f, 0.8f));
        sequence.Insert(1, TweenX(0, 1).OnComplete(Log('b')));
        sequence.AppendCallback(Log('e'));
        sequence.OnComplete(Log('E'));
        return sequence;
    };
    const struct {
        const char* Name;
        std::function<void(TweenSequence&)> Run;
        const char* ExpectedLog;
    } cases[] = {
        {"small steps", [](TweenSequence&) { Advance(2.1f, 200); }, "sabeE"},
        {"one step",
         [](TweenSequence&) {
             Advance(0);
             Advance(5);
         },
         "sabeE"},
        {"completed", [](TweenSequence& sequence) { sequence.Complete(); }, "abE"},
        {"completed without callbacks",
         [](TweenSequence& sequence) {
             Advance(0.05f, 2);
             sequence.Complete(/*withCallbacks=*/false);
         },
         "s"},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        TweenSequence sequence = makeSequence();
        testCase.Run(sequence);
        EXPECT_EQ(_log, testCase.ExpectedLog);
        EXPECT_EQ(_x, 0);
        EXPECT_EQ(_y, 0.25f);
        EXPECT_FALSE(sequence.Exists());
    }

    TweenSequence sequence = makeSequence();
    Advance(1.5f, 30);
    EXPECT_NEAR(_x, 0.5f, 0.06f);
    sequence.Rewind();
    EXPECT_EQ(_x, 0) << "the value when the first tween started";
    EXPECT_EQ(_y, 0);
    EXPECT_FALSE(sequence.IsPlaying());
}

TEST_F(TweenTest, SequencesPlaceTheirElementsInTime) {
    float z = 0;
    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.Append(TweenX(1, 1));
    sequence.Join(TweenValue(_y, 1, 2));
    sequence.Prepend(TweenValue(z, 1, 1));
    sequence.PrependCallback(Log('p'));
    sequence.Append(Tween());
    sequence.AppendInterval(1);
    sequence.AppendCallback(Log('i'));
    sequence.Join(TweenX(5, 1));
    Advance(0);
    EXPECT_EQ(_log, "p");
    Advance(1);
    EXPECT_EQ(z, 1);
    EXPECT_EQ(_x, 0);
    Advance(1);
    EXPECT_EQ(_x, 1);
    EXPECT_EQ(_y, 0.5f);
    Advance(1.5f);
    EXPECT_EQ(_log, "p");
    Advance(1);
    EXPECT_EQ(_log, "pi");
    EXPECT_EQ(_x, 3) << "Join() starts the tween together with the last appended element, a callback";

    sequence.Append(TweenX(9, 1));
    EXPECT_EQ(_world.ConsumeWarnings().size(), 1u) << "nothing can be appended after the sequence has started";
}

TEST_F(TweenTest, AnEndlessTweenDoesNotBlockItsSequence) {
    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.Append(TweenX(1, 1).SetLoops(-1));
    sequence.AppendCallback(Log('e'));
    Advance(0);
    Advance(1.5f);
    EXPECT_EQ(_log, "e");
}

TEST_F(TweenTest, LoopsRestartReverseOrContinueFromTheEndValue) {
    TweenX(1, 1).SetLoops(3, LoopType::Restart).OnComplete(Log('r'));
    TweenValue(_y, 1, 1).SetLoops(3, LoopType::Accumulate);
    float z = 0, w = 0;
    TweenValue(z, 1, 1).SetLoops(2, LoopType::BackAndForth);
    TweenSequence endless = Tweens::Sequence(*_owner);
    endless.AppendCallback(Log('c'));
    endless.Append(TweenValue(w, 1, 1));
    endless.SetLoops(-1);
    Advance(0);
    Advance(1.25f);
    EXPECT_FLOAT_EQ(_x, 0.25f);
    EXPECT_FLOAT_EQ(_y, 1.25f);
    EXPECT_FLOAT_EQ(z, 0.75f);
    EXPECT_FLOAT_EQ(w, 0.25f);
    EXPECT_EQ(_log, "cc");
    Advance(5);
    EXPECT_EQ(_x, 1);
    EXPECT_EQ(_y, 3);
    EXPECT_EQ(z, 0);
    EXPECT_FLOAT_EQ(w, 0.25f);
    endless.Complete();
    EXPECT_EQ(w, 1);
    EXPECT_FALSE(endless.Exists());

    _log.clear();
    TweenSequence withoutDuration = Tweens::Sequence(*_owner);
    withoutDuration.AppendCallback(Log('n'));
    withoutDuration.SetLoops(-1);
    Advance(1, 3);
    EXPECT_EQ(_log, "nnn") << "an endless sequence without duration runs one loop in each update";
}

TEST_F(TweenTest, CanBePlayedBackwards) {
    Tween tween = TweenX(1, 1).SetAutoRemove(false).OnComplete(Log('c')).OnRewound(Log('r'));
    tween.Complete(false);
    EXPECT_EQ(_x, 1);
    EXPECT_TRUE(tween.IsComplete());
    EXPECT_FALSE(tween.IsPlaying());

    tween.PlayBackwards(0.5f);
    tween.SetAutoRemove(true);
    Advance(0);
    Advance(0.75f);
    EXPECT_FLOAT_EQ(_x, 0.75f);
    EXPECT_EQ(_log, "");
    tween.Complete();
    EXPECT_EQ(_x, 0) << "a tween that plays backwards is completed at its start value";
    EXPECT_EQ(_log, "r");
    EXPECT_FALSE(tween.Exists());
}

// In each case, x is tweened from 0 to 1. Halfway, a function kills or pauses the tween, or does something that should not affect it.
TEST_F(TweenTest, CanBeKilledOrPausedInManyWays) {
    struct PlainStruct {
    } plainObject;
    SceneObject& other = SceneObject::Make("Other");
    const struct {
        const char* Name;
        std::function<void(Tween&)> Change;
        float ExpectedX;
        const char* ExpectedLog;  // "c": completed, "k": killed
    } cases[] = {
        {"unchanged", [](Tween&) {}, 1, "c"},
        {"killed by its handle", [](Tween& tween) { tween.Kill(); }, 0.5f, "k"},
        {"killed and completed", [](Tween& tween) { tween.Kill(/*complete=*/true); }, 1, "c"},
        {"killed by its owner", [&](Tween&) { Tweens::Kill(*_owner); }, 0.5f, "k"},
        {"killed by a pointer as its tag",
         [&](Tween& tween) {
             tween.SetTag(TweenTag(&plainObject));
             Tweens::Kill(TweenTag(&plainObject));
         },
         0.5f, "k"},
        {"killed by a number as its tag",
         [](Tween& tween) {
             tween.SetTag(TweenTag(2));
             Tweens::Kill(TweenTag(3));
             Tweens::Kill(TweenTag(2), /*complete=*/true);
         },
         1, "c"},
        {"killed by a type as its tag",
         [](Tween& tween) {
             tween.SetTag(TweenTag::Of<PlainStruct>());
             Tweens::Kill(TweenTag::Of<PlainStruct>());
         },
         0.5f, "k"},
        {"no longer tagged with its owner",
         [&](Tween& tween) {
             tween.SetTag(other);
             Tweens::Kill(*_owner);
         },
         1, "c"},
        {"paused", [](Tween& tween) { tween.Pause(); }, 0.5f, ""},
        {"time scale 0", [](Tween& tween) { tween.SetTimeScale(0); }, 0.5f, ""},
        {"object of KillWhenDestroyed() destroyed",
         [&](Tween& tween) {
             tween.KillWhenDestroyed(other);
             DestroyNow(&other);
         },
         0.5f, "k"},
        {"owner destroyed", [&](Tween&) { DestroyNow(_owner); }, 0.5f, "k"},
        {"completed after its owner was destroyed",
         [&](Tween& tween) {
             DestroyNow(_owner);
             tween.Complete();
         },
         0.5f, "k"},
        {"rewound after its owner was destroyed",
         [&](Tween& tween) {
             DestroyNow(_owner);
             tween.Rewind();
         },
         0.5f, "k"},
        {"killed and completed after its owner was destroyed",
         [&](Tween& tween) {
             DestroyNow(_owner);
             tween.Kill(/*complete=*/true);
         },
         0.5f, "k"},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        if (!_owner) _owner = &SceneObject::Make("Owner");
        _x = 0;
        _log.clear();
        Tween tween = TweenX(1, 1).OnComplete(Log('c')).OnKilled(Log('k'));
        Advance(0);
        Advance(0.5f);
        testCase.Change(tween);
        Advance(1);
        EXPECT_EQ(_x, testCase.ExpectedX);
        EXPECT_EQ(_log, testCase.ExpectedLog);
        tween.Kill();
    }
}

TEST_F(TweenTest, CallbacksMayKillCompleteAndCreateTweens) {
    Tween first = TweenX(1, 0);
    first.OnComplete([&] {
        first.Kill();
        TweenValue(_y, 1, 0);
    });
    Advance(1);
    EXPECT_EQ(_y, 0) << "a tween that is created during an update starts in the next update";
    Advance(1);
    EXPECT_EQ(_y, 1);

    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.AppendCallback([&] { sequence.Complete(); });
    sequence.AppendCallback(Log('x'));
    sequence.Append(TweenX(7, 1).OnComplete(Log('a')));
    sequence.OnComplete(Log('E'));
    Advance(1);
    EXPECT_EQ(_log, "aE");
    EXPECT_EQ(_x, 7);

    Tween child = TweenX(8, 1);
    TweenSequence killed = Tweens::Sequence(*_owner);
    killed.AppendCallback([&] { killed.Kill(); });
    killed.Append(child);
    child.Kill();
    Tweens::Kill(TweenTag());
    EXPECT_TRUE(child.Exists()) << "a tween in a sequence can only be killed together with the sequence";
    Advance(1);
    EXPECT_FALSE(child.Exists());
    EXPECT_EQ(_x, 7);

    _owner->GetTransform().SetPosition({4, 0, 0});
    Tween punch = Tweens::PunchPosition(_owner->GetTransform(), {1, 0, 0}, 1);
    punch.OnStart([&] { punch.Complete(); });
    Advance(0);
    EXPECT_EQ(_owner->GetTransform().Position().x, 4) << "completed before it has read the start position";

    Tween completedAtStart = TweenX(9, 1);
    completedAtStart.OnStart([&] { completedAtStart.Complete(); });
    Advance(0);
    EXPECT_EQ(_x, 9) << "the tween must not set the value again after it was completed";
}

TEST_F(TweenTest, AnExceptionEndsOnlyItsTween) {
    const auto fail = [](float) { throw InvalidOperationError("a setter fails"); };
    Tween failing = Tweens::Run(*_owner, 0.f, 1.f, 1, fail);
    TweenSequence sequence = Tweens::Sequence(*_owner);
    sequence.Append(Tweens::Run(*_owner, 0.f, 1.f, 1, fail));
    sequence.Join(TweenX(1, 1));
    sequence.OnComplete(Log('E'));
    Advance(0);
    Advance(1);
    EXPECT_FALSE(failing.Exists());
    EXPECT_EQ(_x, 1);
    EXPECT_EQ(_log, "E");
    EXPECT_EQ(_world.ConsumeWarnings().size(), 2u);
}

TEST_F(TweenTest, SeveralPunchesAddUpAndDoNotDisturbOtherMovement) {
    Transform& transform = _owner->GetTransform();
    const auto punch = [&](Vec3 direction) {
        const auto getZero = [] { return Vec3(0); };
        const auto move = [&transform, direction, previousOffset = 0.f](Vec3 value) mutable {
            const float offset = value.x;
            transform.SetPosition(transform.Position() + direction * (offset - previousOffset));
            previousOffset = offset;
        };
        return Tweens::Punch(transform, getZero, move, {1, 0, 0}, 1);
    };
    punch({0, 1, 0});
    punch({1, 1, 0});
    Advance(0);
    Advance(0.05f);
    EXPECT_GT(transform.Position().y, 1.5f);
    transform.SetPosition(transform.Position() + Vec3(10, 0, 0));
    Advance(1, 30);
    Advance(1);
    EXPECT_NEAR(transform.Position().x, 10, 1e-5f);
    EXPECT_NEAR(transform.Position().y, 0, 1e-5f);
}

TEST_F(TweenTest, RotatesTheShorterWayShakesAndCounts) {
    Transform& transform = _owner->GetTransform();
    transform.SetLocalRotation(Math::FromEuler({0, 350, 0}));
    Tweens::LocalRotate(transform, {0, 10, 0}, 1).SetEase(Ease::Linear);
    Advance(0);
    Advance(0.5f);
    EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Math::FromEuler({0, 0, 0})), 0, 0.1f) << "rotates the shorter way";
    Advance(1);
    for (const float yaw : {-90.f, 270.f}) {
        transform.SetLocalRotation(Math::FromEuler({0, 90, 0}));
        Tweens::LocalRotate(transform, {0, yaw, 0}, 1).SetEase(Ease::Linear);
        Advance(0);
        Advance(0.5f);
        EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Quat(1, 0, 0, 0)), 0, 0.1f) << "a rotation by 180 degrees passes through yaw 0";
        Advance(1);
    }
    transform.SetLocalRotation(Math::FromEuler({0, 10, 0}));

    Tweens::RotateBy(transform, {0, -360, 0}, 1).SetEase(Ease::Linear);
    Advance(0);
    Advance(0.25f);
    EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Math::FromEuler({0, -80, 0})), 0, 0.1f);
    Advance(1);
    EXPECT_NEAR(Math::Angle(transform.LocalRotation(), Math::FromEuler({0, 10, 0})), 0, 0.1f);

    Tween shake = Tweens::ShakePosition(transform, {30, 0, 0}, 1, 20).SetAutoRemove(false);
    Advance(0);
    Advance(0.125f);
    const Vec3 shaken = transform.LocalPosition();
    EXPECT_NE(shaken.x, 0);
    EXPECT_LE(std::abs(shaken.x), 30);
    EXPECT_EQ(shaken.y, 0);
    Advance(2);
    EXPECT_EQ(transform.LocalPosition(), Vec3(0));
    shake.Rewind();
    shake.Play();
    Advance(0.125f);
    EXPECT_EQ(transform.LocalPosition(), shaken) << "repeats the same movement";

    int coins = 0;
    const auto addCoins = [&](int difference) { coins += difference; };
    Tweens::By(*_owner, addCoins, 10, 1);
    Advance(0);
    Advance(1, 60);
    Advance(1);
    EXPECT_EQ(coins, 10);
}
