#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "engine/core/Type.h"
#include "visuals/animation/TimeControler.h"

using namespace Engine;
using namespace Brindle::Framework;

namespace {

using EndValue = TimeDimension::TimeEndValue;

std::string StepsOf(TimeControler& timing, int frames, float delta) {  // what it tells, and "!" when all is complete
    std::string steps;
    timing.Action().Add({[&](TimeControler::ActionTypes step) { steps += "dsep"[static_cast<int>(step)]; }});
    timing.TIMING_COMPETED.Add({[&] { steps += '!'; }});
    timing.ProcessPlay();
    for (int i = 0; i < frames; ++i) timing.Update(delta);
    return steps;
}

}  // namespace

TEST(TimeControlerTest, MapsProgressToTheValueThatIsWanted) {
    struct Case {
        const char* What;
        TimeDimension Dimension;
        float T, Expected;
    };
    const AnimationCurve straight = AnimationCurve::Straight();
    const Case cases[] = {
        {"plain", {}, 0.25f, 0.25f},
        {"there", {.YoyoEmulation = true}, 0.25f, 0.5f},
        {"and back", {.YoyoEmulation = true}, 0.75f, 0.5f},
        {"and home", {.YoyoEmulation = true}, 1, 0},
        {"moving step", {.TSplit = 4, .TSplitPercentDelay = 0.5f}, 0.0625f, 0.125f},
        {"resting step", {.TSplit = 4, .TSplitPercentDelay = 0.5f}, 0.2f, 0.25f},
        {"next step", {.TSplit = 4, .TSplitPercentDelay = 0.5f}, 0.375f, 0.5f},
        {"steps without motion start at the start", {.TSplit = 2, .TSplitPercentDelay = 1}, 0, 0},
        {"steps without motion", {.TSplit = 2, .TSplitPercentDelay = 1}, 0.25f, 0.5f},
        {"shifted", {.TShift = 0.5f}, 0, 0.5f},
        {"shifted to the end", {.TShift = 0.5f}, 0.5f, 1},
        {"shifted round", {.TShift = 0.5f}, 0.75f, 0.25f},
        {"shifted backwards", {.TRange = {2, 1}, .TShift = 0.5f}, 0.25f, 1.25f},
        {"range", {.TRange = {10, 20}}, 0.5f, 15},
        {"ends at the start", {.TRange = {10, 20}, .TEndValue = EndValue::Start}, 1, 10},
        {"ends elsewhere", {.TEndValue = EndValue::Custom, .TEndValueCustom = 7}, 1, 7},
    };
    TimeControler timing;
    timing.EaseFunction = EaseFunctions::Linear;
    for (const Case& each : cases) {
        timing.TDimension = each.Dimension;
        EXPECT_NEAR(timing.GetT(each.T), each.Expected, 1e-4f) << each.What;
    }
}

TEST(TimeControlerTest, EasesLeadFromTheirStartToTheirEnd) {
    struct Case {
        EaseFunctions Ease;
        float Start, Quarter, End;
    };
    const Case cases[] = {
        {EaseFunctions::Linear, 0, 0.25f, 1},        {EaseFunctions::QuaterSin, 0, 0.38268f, 1},
        {EaseFunctions::HalfSin, 0, 0.70709f, 0},    {EaseFunctions::Sin, 0, 0.5f, 0},
        {EaseFunctions::OutQuint, 0, 0.7627f, 1},    {EaseFunctions::OutElastic, 0, 1.0393f, 1},
        {EaseFunctions::InOutCubic, 0, 0.03125f, 1}, {EaseFunctions::InCubic, 0, 0.015625f, 1},
        {EaseFunctions::Digital, 1, 1, 0},
    };
    for (const Case& each : cases) {
        const std::string_view name = NameOf(each.Ease);
        EXPECT_NEAR(TimeControler::GetTByFunction(0, each.Ease), each.Start, 1e-3f) << name;
        EXPECT_NEAR(TimeControler::GetTByFunction(0.25f, each.Ease), each.Quarter, 1e-3f) << name;
        EXPECT_NEAR(TimeControler::GetTByFunction(2, each.Ease), each.End, 1e-3f) << name;
    }
}

TEST(TimeControlerTest, TellsEachStepOnce) {
    struct Case {
        const char* What;
        float FirstDelay, Delay;
        int Loops, SequenceLoops;
        float SequenceDelay;
        const char* Steps;
    };
    const Case cases[] = {
        {"nothing to play", 0, 0, 0, 0, 0, "!"},
        {"two loops with a pause", 0, 0.5f, 2, 0, 0, "sesep!"},
        {"a first delay, the block twice", 0.5f, 0, 1, 1, 1, "dsepsep!"},
        {"a delay before repeats that never come", 0, 0, 1, 0, 1, "sep!"},
        {"endless", 0, 0, -1, 0, 0, "sesesesesesesesesese"},
    };
    for (const Case& each : cases) {
        TimeControler timing;
        timing.FirstDelay = each.FirstDelay;
        timing.Delay = each.Delay;
        timing.Loops = each.Loops;
        timing.SequenceLoops = each.SequenceLoops;
        timing.SequenceLoopDelay = each.SequenceDelay;
        const std::string steps = StepsOf(timing, 120, 0.1f);
        EXPECT_EQ(steps.substr(0, 20), each.Steps) << each.What;
        EXPECT_EQ(timing.IsCompleted(), each.Loops >= 0) << each.What;
    }
}

TEST(TimeControlerTest, HoldsItsEndDuringThePause) {
    TimeControler timing;
    timing.Loops = 2;
    timing.Delay = 0.5f;
    timing.ProcessPlay();
    for (int i = 0; i < 13; ++i) timing.Update(0.1f);
    EXPECT_FLOAT_EQ(timing.GetTFromFunction(), timing.GetT(1));
    EXPECT_FALSE(timing.IsLoopingProgressing());
    for (int i = 0; i < 5; ++i) timing.Update(0.1f);
    EXPECT_TRUE(timing.IsLoopingProgressing());
}

TEST(TimeControlerTest, PlaysAgainFromTheStartOnlyWhereItShould) {
    struct Case {
        PlayMode Mode;
        bool StartsAgain;
    };
    for (const Case each : {Case{PlayMode::FromBegin, true}, Case{PlayMode::FromBeginOnce, false}, Case{PlayMode::OnPlay, true},
                            Case{PlayMode::RandomInTimeOnce, false}}) {
        TimeControler timing;
        timing._PlayMode = each.Mode;
        int restarts = 0;
        timing.RESET_FROM_ENABLE.Add({[&] { ++restarts; }});
        timing.ProcessPlay();
        timing.ProcessPlay();
        EXPECT_EQ(restarts, each.StartsAgain ? 2 : 1) << NameOf(each.Mode);
        timing.Reset(false, false);
        timing.ProcessPlay();
        EXPECT_EQ(restarts, each.StartsAgain ? 3 : 2) << NameOf(each.Mode);
    }
}

TEST(TimeControlerTest, AStoppedOneShowsItsStartAndThenItsEnd) {
    TimeControler timing;
    timing.Duration = 0;
    timing.EaseFunction = EaseFunctions::Linear;
    timing.TDimension.TRange = {3, 5};
    timing.ProcessPlay();
    timing.Stop();
    EXPECT_FLOAT_EQ(timing.Update(0.1f), 3);
    EXPECT_TRUE(timing.IsCompleted());
    EXPECT_FLOAT_EQ(timing.Update(0.1f), 5);
    EXPECT_FLOAT_EQ(timing.Duration, TimeControler::MINIMAL_DURATION);
}

TEST(TimeControlerTest, AListenerMayStartItAgainWhenItCompletes) {
    TimeControler timing;
    timing.Loops = 1;
    timing.ProcessPlay();
    timing.TIMING_COMPETED.Add({[&] { timing.Play(); }});
    for (int i = 0; i < 12; ++i) timing.Update(0.1f);
    EXPECT_FALSE(timing.IsCompleted());
    EXPECT_LT(timing.GetTOriginal(), 0.5f);
}

TEST(TimeControlerTest, StartedAgainAtItsEndItPlaysAllOfItAgain) {
    TimeControler once;
    once.Loops = 1;
    int loops = 0;
    once.Action().Add({[&](TimeControler::ActionTypes step) {
        if (step == TimeControler::ActionTypes::ProcessEnd && ++loops == 1) once.Play();
    }});
    once.Play();
    for (int i = 0; i < 30; ++i) once.Update(0.1f);
    EXPECT_EQ(loops, 2);

    TimeControler timing;
    timing.Loops = 2;
    timing.FirstDelay = 0.5f;
    int starts = 0, ends = 0;
    timing.Action().Add({[&](TimeControler::ActionTypes step) {
        if (step == TimeControler::ActionTypes::ProgressStart) ++starts;
        if (step == TimeControler::ActionTypes::ProgressCompleted && ++ends == 1) timing.Play();
    }});
    timing.Play();
    while (ends == 0) timing.Update(0.1f);
    EXPECT_EQ(starts, 2);
    timing.Update(0.1f);
    EXPECT_EQ(starts, 2) << "the first delay runs";
    for (int i = 0; i < 40; ++i) timing.Update(0.1f);
    EXPECT_EQ(starts, 4);
    EXPECT_EQ(ends, 2);
}
