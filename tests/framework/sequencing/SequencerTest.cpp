#include "framework/sequencing/sequencer/Sequencer.h"

#include <gtest/gtest.h>

#include "engine/motion/Tweens.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "framework/sequencing/sequencer/SequenceActions.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core;
using namespace Orvik::SequenceActions;
using namespace Orvik::SequenceActions::Actions;

namespace {

struct SequencerTest : testing::Test, RefTarget {
    SequencerTest() {
        SceneObject::Make("Game").Add<DefaultGame>();
        SceneObject::Make("Sequencer").Add<RegisterISequencer>();
        World.RunFrame();
        Service = AGame::Service<ISequencer>();
    }
    std::string TakeLog() { return std::exchange(Log, {}); }
    std::shared_ptr<CallbackSequenceAction> Say(const std::string& text, float delay = 0) {
        auto action = std::make_shared<CallbackSequenceAction>([this, text] { Log += text; }, delay);
        action->StringID = text;
        return action;
    }
    std::shared_ptr<WaitingSequenceAction> Wait() { return std::make_shared<WaitingSequenceAction>(); }
    Tween MakeTween(float seconds = 1) {
        return Tweens::Run(*Owner, 0.f, 1.f, seconds, [this](float now) { Progress = now; }).SetEase(Ease::Linear);
    }

    TestWorld World;
    Ref<SceneObject> Owner = &SceneObject::Make("Owner");
    ISequencer* Service = nullptr;
    std::string Log;
    float Progress = 0;
};

TEST_F(SequencerTest, PlaysOneAfterTheOtherAndTracksBesideIt) {
    ASSERT_TRUE(Service);
    Service->Append(Say("a"));
    Service->Append(Say("b"));
    EXPECT_TRUE(Service->IsPlaying());
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "ab");
    EXPECT_TRUE(Service->IsCompleted());

    const auto playing = Wait();
    Service->Append(playing, "PopUps");
    World.RunFrame();
    Service->Append(Say("last"), "PopUps");
    Service->Prepend(Say("next"), "PopUps");
    Service->Prepend(Say("first"), "PopUps", false);
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "first");
    EXPECT_TRUE(playing->IsPlaying() && Service->ContainsTrackSequence("PopUps"));
    playing->IsFinished = true;
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "nextlast");
    EXPECT_FALSE(Service->ContainsTrackSequence("PopUps"));
    EXPECT_FALSE(playing->IsActive());
    EXPECT_FALSE(WaitForSequenceEnd("PopUps").KeepWaiting());
}

TEST_F(SequencerTest, FindsActionsByIdInNestedTracks) {
    const auto deep = Wait();
    deep->StringID = "deep";
    deep->ObjectID = Owner;
    Service->Append(deep, "A.B");
    EXPECT_FALSE(Service->GetTrackSequence("A.B"));
    ASSERT_TRUE(Service->GetTrackSequence("A"));
    EXPECT_EQ(Service->GetTrackSequence("A")->GetTrackSequence("B")->Actions().front(), deep);
    EXPECT_EQ(Service->GetSequenceAction("deep"), deep);
    EXPECT_EQ(Service->GetSequenceAction(Owner), deep);
    EXPECT_EQ(Service->GetSequenceAction(7), nullptr);
    EXPECT_EQ(deep->PrintTrackPath(), "_._._.deep");
    EXPECT_TRUE(WaitForSequenceEnd("A").KeepWaiting());
    Service->GetTrackSequence("A")->Kill();
    EXPECT_FALSE(deep->IsActive());
    Service->Append(Say("again"), "A");
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "again") << "a killed track takes nothing with it";
}

TEST_F(SequencerTest, ATrackThatEndsAsAnotherOneFeedsItLosesNothing) {
    Service->Append(Say("1"), "First");
    Service->Append([this] { Service->Append(Say("2"), "First"); }, 0, "Second");
    World.RunFor(0.1);
    EXPECT_EQ(TakeLog(), "12");
}

TEST_F(SequencerTest, UpdatesEachOnceWhenAllPlayTogether) {
    struct Counter : ASequenceAction {
        void Update(float) override {
            ++Updates;
            if (Also) Also->Kill();
            if (Updates == 2) SetAsComplete();
        }
        int Updates = 0;
        std::shared_ptr<ASequenceAction> Also;
    };
    const auto all = std::make_shared<Sequence>();
    all->RunActionsInParallel = true;
    std::vector<std::shared_ptr<Counter>> counters;
    for (int i = 0; i < 5; ++i) counters.push_back(std::make_shared<Counter>());
    for (const auto& counter : counters) all->Append(counter);
    counters[2]->Also = counters[4];
    Service->Append(all);
    World.RunFrame();
    EXPECT_EQ(counters[3]->Updates, 1);
    EXPECT_EQ(counters[4]->Updates, 0);
    World.RunFrame();
    EXPECT_FALSE(all->IsActive());
    EXPECT_EQ(counters[3]->Updates, 2);
}

TEST_F(SequencerTest, WhoJoinsInFrontWhileAllPlayTogetherUpdatesNobodyTwice) {
    struct Counter : ASequenceAction {
        void Update(float) override {
            ++Updates;
            if (Newcomer) All->Prepend(std::exchange(Newcomer, nullptr));
        }
        int Updates = 0;
        std::shared_ptr<ASequenceAction> Newcomer;
        Sequence* All = nullptr;
    };
    const auto all = std::make_shared<Sequence>();
    all->RunActionsInParallel = true;
    const auto first = std::make_shared<Counter>(), second = std::make_shared<Counter>();
    for (const auto& each : {first, second}) {
        each->All = all.get();
        each->Newcomer = std::make_shared<Counter>();
    }
    all->Append(first);
    all->Append(second);
    Service->Append(all);
    World.RunFrame();
    EXPECT_EQ(first->Updates, 1);
    EXPECT_EQ(second->Updates, 1);
}

TEST_F(SequencerTest, WhoJoinsInFrontDuringAPauseHoldsUpNobody) {
    const auto playing = Wait();
    Service->Append(playing, "PopUps");
    World.RunFrame();
    Service->Pause(true);
    Service->Prepend(Say("news"), "PopUps");
    Service->Pause(false);
    playing->IsFinished = true;
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "news");
    EXPECT_FALSE(Service->ContainsTrackSequence("PopUps"));
}

TEST_F(SequencerTest, WaitsItsDelays) {
    struct Case {
        float Delay;
        int FrameDelay, Updates;
    };
    for (const auto& [delay, frameDelay, updates] : {Case{0.5f, 0, 3}, Case{0, 2, 3}, Case{0, 0, 1}, Case{0.1f, 1, 3}}) {
        const auto action = Say("x", delay);
        action->SetFrameDelay(static_cast<std::uint16_t>(frameDelay));
        int count = 0;
        while (!action->IsCompleted() && ++count < 10) action->Update(0.25f);
        EXPECT_EQ(count, updates) << delay << " " << frameDelay;
    }
    CallbackSequenceAction inThirdUpdate([this] { Log += "now"; }, std::uint16_t{2});
    for (int i = 0; i < 2; ++i) inThirdUpdate.Update(0.25f);
    EXPECT_FALSE(inThirdUpdate.IsCompleted());
    inThirdUpdate.Update(0.25f);
    EXPECT_TRUE(inThirdUpdate.IsCompleted());
    TakeLog();
    const auto pending = Say("pending", 1);
    pending->Complete(false);
    EXPECT_EQ(TakeLog(), "");
    pending->Dispose();
    EXPECT_TRUE(pending->Reset(2));
    EXPECT_TRUE(pending->IsActive() && !pending->IsCompleted() && pending->RemainingDelay() == 2);
}

TEST_F(SequencerTest, ATweenPlaysAndEndsWithItsAction) {
    Service->SetTimeScale(0.5f);
    const auto action = std::make_shared<TweenSequenceAction>(MakeTween());
    World.RunFor(0.2);
    EXPECT_EQ(Progress, 0) << "not before the action plays";
    int completed = 0;
    action->OnComplete.Add([&](ASequenceAction&) { ++completed; });
    Service->Append(action, "T");
    Service->Append(Say("after"), "T");
    World.RunFor(1);
    EXPECT_NEAR(Progress, 0.5f, 0.05f);
    Service->Pause(true);
    World.RunFor(1);
    EXPECT_NEAR(Progress, 0.5f, 0.05f);
    Service->Pause(false);
    World.RunFor(1.1);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(TakeLog(), "after");

    EXPECT_TRUE(action->Reset(MakeTween()));
    Service->AddSingleImmediate(action);
    World.RunFor(0.5);
    EXPECT_NEAR(Progress, 0.5f, 0.05f) << "outside the sequence it keeps its speed";
    action->OnComplete.Add([&](ASequenceAction&) { ++completed; });
    action->Kill(true);
    EXPECT_EQ(completed, 2);
    EXPECT_EQ(Progress, 1);
    EXPECT_THROW(TweenSequenceAction(Tween{}), ArgumentNullError);
}

TEST_F(SequencerTest, ADestroyedObjectHoldsUpNobody) {
    struct Custom : CustomTweenSequenceAction {
        explicit Custom(SequencerTest& test) : Test(test) {}
        bool TryGetAnimation(Tween& tween) override { return tween = Test.MakeTween(), true; }
        void HandleActionCompleted() override { Test.Log += "handled "; }
        SequencerTest& Test;
    };
    const auto playing = std::make_shared<Custom>(*this);
    SceneObject& parent = SceneObject::Make("Picture", {}, true);
    const auto color = std::make_shared<GraphicColorSequenceAction>(&parent.Add<Image>(), Color(1, 0, 0), 1.f, false);
    Service->Append(playing, "PopUps");
    Service->Append(std::make_shared<TweenSequenceAction>(MakeTween()), "PopUps");
    Service->Append(color, "PopUps");
    Service->Append(Say("free"), "PopUps");
    World.RunFor(0.2);
    DestroyNow(Owner.Get());
    DestroyNow(&parent);
    World.RunFor(0.1);
    EXPECT_EQ(TakeLog(), "handled free");
}

TEST_F(SequencerTest, AFailureIsLoggedOnceAndTriedAgain) {
    int tries = 0;
    Service->Append([&] {
        if (++tries < 4) throw InvalidOperationError("not yet");
    });
    Service->Append(Say("done"));
    World.RunFor(0.5);
    EXPECT_EQ(TakeLog(), "done");
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
}

TEST_F(SequencerTest, ActionsMayEndWhatTheyStandIn) {
    Service->Append([this] { Service->GetTrackSequence("T")->Complete(); }, 0, "T");
    Service->Append(Say("passed over", 5), "T");
    World.RunFor(0.1);
    EXPECT_EQ(TakeLog(), "passed over");
    EXPECT_TRUE(Service->IsCompleted());

    Service->Append([this] { dynamic_cast<Sequencer&>(*Service).MainSequence().RemoveTrack("T"); }, 5, "T");
    Service->GetTrackSequence("T")->Complete();
    EXPECT_FALSE(Service->ContainsTrackSequence("T"));

    const auto last = std::make_shared<CallbackSequenceAction>([this] { Service->GetTrackSequence("T")->Kill(true); });
    last->OnComplete.Add([this](ASequenceAction&) { Log += "completed"; });
    Service->Append(last, "T");
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "completed");
}

TEST_F(SequencerTest, AListenersErrorLeavesNoOtherTrackPaused) {
    const auto first = Wait(), second = Wait();
    first->OnPlay.Add([](ASequenceAction&) { throw InvalidOperationError("a mistake"); });
    Service->Append(first, "A");
    Service->Append(second, "B");
    World.RunFrame();
    Service->Pause(true);
    Service->Pause(false);
    EXPECT_TRUE(first->IsPlaying() && second->IsPlaying());
}

TEST_F(SequencerTest, ImmediateActionsMayGoWhileTheyRun) {
    const auto older = Wait(), killed = Wait();
    Service->AddSingleImmediate(older);
    Service->AddSingleImmediate(killed);
    World.RunFrame();
    killed->Kill();
    older->IsFinished = true;
    World.RunFrame();
    EXPECT_FALSE(older->IsCompleted()) << "the pass ends with one that is gone";
    World.RunFrame();
    EXPECT_FALSE(older->IsActive());
}

TEST_F(SequencerTest, ASteadyFrameAllocatesNothing) {
    Service->Append(Wait(), "A");
    Service->Append(Wait(), "A.B");
    Service->AddSingleImmediate(Wait());
    World.RunFor(0.1);
    const Allocations allocations;
    dynamic_cast<Sequencer*>(Service)->OnUpdate();
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
