#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "engine/core/Type.h"
#include "visuals/animation/TimeControler.h"

using namespace Engine;
using namespace Brindle::Framework;

namespace {

using EndValue = TimeDimension::TimeEndValue;

// Plays the timing for some frames and returns one character for each of its events:
// d: the initial delay starts; s: a loop starts; e: a loop ends; p: all loops have been played; !: the timing is completed.
std::string PlayAndRecordEvents(TimeControler& timing, int frameCount, float frameSeconds) {
    std::string events;
    timing.Action().Add({[&](TimeControler::ActionTypes event) { events += "dsep"[static_cast<int>(event)]; }});
    timing.TIMING_COMPETED.Add({[&] { events += '!'; }});
    timing.ProcessPlay();
    for (int i = 0; i < frameCount; ++i) timing.Update(frameSeconds);
    return events;
}

}  // namespace

TEST(TimeControlerTest, MapsTheProgressOfALoopToAnOutputValue) {
    struct Case {
        const char* Description;
        TimeDimension Dimension;
        float Progress, ExpectedValue;
    };
    const Case cases[] = {
        {"default", {}, 0.25f, 0.25f},
        {"yoyo, forwards", {.YoyoEmulation = true}, 0.25f, 0.5f},
        {"yoyo, backwards", {.YoyoEmulation = true}, 0.75f, 0.5f},
        {"yoyo, end", {.YoyoEmulation = true}, 1, 0},
        {"split, first step moves", {.TSplit = 4, .TSplitPercentDelay = 0.5f}, 0.0625f, 0.125f},
        {"split, first step pauses", {.TSplit = 4, .TSplitPercentDelay = 0.5f}, 0.2f, 0.25f},
        {"split, second step", {.TSplit = 4, .TSplitPercentDelay = 0.5f}, 0.375f, 0.5f},
        {"split without movement, start", {.TSplit = 2, .TSplitPercentDelay = 1}, 0, 0},
        {"split without movement, first step", {.TSplit = 2, .TSplitPercentDelay = 1}, 0.25f, 0.5f},
        {"shifted", {.TShift = 0.5f}, 0, 0.5f},
        {"shifted to the end", {.TShift = 0.5f}, 0.5f, 1},
        {"shifted past the end", {.TShift = 0.5f}, 0.75f, 0.25f},
        {"shifted, reversed range", {.TRange = {2, 1}, .TShift = 0.5f}, 0.25f, 1.25f},
        {"range", {.TRange = {10, 20}}, 0.5f, 15},
        {"ends with the start value", {.TRange = {10, 20}, .TEndValue = EndValue::Start}, 1, 10},
        {"ends with a custom value", {.TEndValue = EndValue::Custom, .TEndValueCustom = 7}, 1, 7},
    };
    TimeControler timing;
    timing.EaseFunction = EaseFunctions::Linear;
    for (const Case& testCase : cases) {
        timing.TDimension = testCase.Dimension;
        EXPECT_NEAR(timing.GetT(testCase.Progress), testCase.ExpectedValue, 1e-4f) << testCase.Description;
    }
}

TEST(TimeControlerTest, EaseFunctionsReturnTheExpectedValues) {
    struct Case {
        EaseFunctions Ease;
        float AtStart, AtQuarter, AtEnd;
    };
    const Case cases[] = {
        {EaseFunctions::Linear, 0, 0.25f, 1},        {EaseFunctions::QuaterSin, 0, 0.38268f, 1},
        {EaseFunctions::HalfSin, 0, 0.70709f, 0},    {EaseFunctions::Sin, 0, 0.5f, 0},
        {EaseFunctions::OutQuint, 0, 0.7627f, 1},    {EaseFunctions::OutElastic, 0, 1.0393f, 1},
        {EaseFunctions::InOutCubic, 0, 0.03125f, 1}, {EaseFunctions::InCubic, 0, 0.015625f, 1},
        {EaseFunctions::Digital, 1, 1, 0},
    };
    for (const Case& testCase : cases) {
        const std::string_view name = NameOf(testCase.Ease);
        EXPECT_NEAR(TimeControler::GetTByFunction(0, testCase.Ease), testCase.AtStart, 1e-3f) << name;
        EXPECT_NEAR(TimeControler::GetTByFunction(0.25f, testCase.Ease), testCase.AtQuarter, 1e-3f) << name;
        EXPECT_NEAR(TimeControler::GetTByFunction(2, testCase.Ease), testCase.AtEnd, 1e-3f) << name << ": progress above 1 counts as 1";
    }
}

TEST(TimeControlerTest, ReportsEachEventOnce) {
    struct Case {
        const char* Description;
        float FirstDelay, Delay;
        int Loops, SequenceLoops;
        float SequenceDelay;
        const char* ExpectedEvents;
    };
    const Case cases[] = {
        {"nothing to play", 0, 0, 0, 0, 0, "!"},
        {"two loops with a pause", 0, 0.5f, 2, 0, 0, "sesep!"},
        {"an initial delay, then a block that is repeated once", 0.5f, 0, 1, 1, 1, "dsepsep!"},
        {"a delay between blocks, but no repeats", 0, 0, 1, 0, 1, "sep!"},
        {"endless", 0, 0, -1, 0, 0, "sesesesesesesesesese"},
    };
    constexpr std::size_t maxEventCount = 20;  // of an endless timing, only the first events are compared
    for (const Case& testCase : cases) {
        TimeControler timing;
        timing.FirstDelay = testCase.FirstDelay;
        timing.Delay = testCase.Delay;
        timing.Loops = testCase.Loops;
        timing.SequenceLoops = testCase.SequenceLoops;
        timing.SequenceLoopDelay = testCase.SequenceDelay;
        const std::string events = PlayAndRecordEvents(timing, 120, 0.1f);
        EXPECT_EQ(events.substr(0, maxEventCount), testCase.ExpectedEvents) << testCase.Description;
        EXPECT_EQ(timing.IsCompleted(), testCase.Loops >= 0) << testCase.Description;
    }
}

TEST(TimeControlerTest, KeepsTheEndValueDuringTheDelayBetweenLoops) {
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

TEST(TimeControlerTest, PlayingAgainRestartsTheTimingExceptInOnceModes) {
    struct Case {
        PlayMode Mode;
        bool Restarts;
    };
    for (const Case testCase : {Case{PlayMode::FromBegin, true}, Case{PlayMode::FromBeginOnce, false}, Case{PlayMode::OnPlay, true},
                                Case{PlayMode::RandomInTimeOnce, false}}) {
        TimeControler timing;
        timing._PlayMode = testCase.Mode;
        int startCount = 0;
        timing.RESET_FROM_ENABLE.Add({[&] { ++startCount; }});
        timing.ProcessPlay();
        timing.ProcessPlay();
        EXPECT_EQ(startCount, testCase.Restarts ? 2 : 1) << NameOf(testCase.Mode);
        timing.Reset(/*randomFirstDelay=*/false, /*randomDelay=*/false);
        timing.ProcessPlay();
        EXPECT_EQ(startCount, testCase.Restarts ? 3 : 2) << NameOf(testCase.Mode);
    }
}

TEST(TimeControlerTest, AStoppedTimingReturnsItsStartValueAndThenItsEndValue) {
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

TEST(TimeControlerTest, AListenerCanRestartTheTimingWhenItIsCompleted) {
    TimeControler timing;
    timing.Loops = 1;
    timing.ProcessPlay();
    timing.TIMING_COMPETED.Add({[&] { timing.Play(); }});
    for (int i = 0; i < 12; ++i) timing.Update(0.1f);
    EXPECT_FALSE(timing.IsCompleted());
    EXPECT_LT(timing.GetTOriginal(), 0.5f);
}

TEST(TimeControlerTest, ATimingThatIsRestartedAtItsEndPlaysAllLoopsAgain) {
    TimeControler singleLoop;
    singleLoop.Loops = 1;
    int loopCount = 0;
    singleLoop.Action().Add({[&](TimeControler::ActionTypes event) {
        if (event != TimeControler::ActionTypes::ProcessEnd) return;
        ++loopCount;
        if (loopCount == 1) singleLoop.Play();
    }});
    singleLoop.Play();
    for (int i = 0; i < 30; ++i) singleLoop.Update(0.1f);
    EXPECT_EQ(loopCount, 2);

    TimeControler twoLoops;
    twoLoops.Loops = 2;
    twoLoops.FirstDelay = 0.5f;
    int startCount = 0, completionCount = 0;
    twoLoops.Action().Add({[&](TimeControler::ActionTypes event) {
        if (event == TimeControler::ActionTypes::ProgressStart) ++startCount;
        if (event != TimeControler::ActionTypes::ProgressCompleted) return;
        ++completionCount;
        if (completionCount == 1) twoLoops.Play();
    }});
    twoLoops.Play();
    while (completionCount == 0) twoLoops.Update(0.1f);
    EXPECT_EQ(startCount, 2);
    twoLoops.Update(0.1f);
    EXPECT_EQ(startCount, 2) << "the next loop starts only after the initial delay";
    for (int i = 0; i < 40; ++i) twoLoops.Update(0.1f);
    EXPECT_EQ(startCount, 4);
    EXPECT_EQ(completionCount, 2);
}
