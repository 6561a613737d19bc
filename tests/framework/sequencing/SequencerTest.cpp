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
    std::shared_ptr<CallbackSequenceAction> MakeLogAction(const std::string& text, float delay = 0) {
        auto action = std::make_shared<CallbackSequenceAction>([this, text] { Log += text; }, delay);
        action->StringID = text;
        return action;
    }
    std::shared_ptr<WaitingSequenceAction> MakeWaitingAction() { return std::make_shared<WaitingSequenceAction>(); }
    Tween MakeTween(float seconds = 1) {
        return Tweens::Run(*Owner, 0.f, 1.f, seconds, [this](float value) { Progress = value; }).SetEase(Ease::Linear);
    }

    TestWorld World;
    Ref<SceneObject> Owner = &SceneObject::Make("Owner");
    ISequencer* Service = nullptr;
    std::string Log;
    float Progress = 0;
};

TEST_F(SequencerTest, ActionsPlayOneAfterTheOtherAndTracksAtTheSameTime) {
    ASSERT_TRUE(Service);
    Service->Append(MakeLogAction("a"));
    Service->Append(MakeLogAction("b"));
    EXPECT_TRUE(Service->IsPlaying());
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "ab");
    EXPECT_TRUE(Service->IsCompleted());

    const auto playing = MakeWaitingAction();
    Service->Append(playing, "PopUps");
    World.RunFrame();
    Service->Append(MakeLogAction("last"), "PopUps");
    Service->Prepend(MakeLogAction("next"), "PopUps");
    Service->Prepend(MakeLogAction("first"), "PopUps", false);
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

TEST_F(SequencerTest, ActionsInNestedTracksCanBeFoundById) {
    const auto nestedAction = MakeWaitingAction();
    nestedAction->StringID = "deep";
    nestedAction->ObjectID = Owner;
    Service->Append(nestedAction, "A.B");
    EXPECT_FALSE(Service->GetTrackSequence("A.B"));
    ASSERT_TRUE(Service->GetTrackSequence("A"));
    EXPECT_EQ(Service->GetTrackSequence("A")->GetTrackSequence("B")->Actions().front(), nestedAction);
    EXPECT_EQ(Service->GetSequenceAction("deep"), nestedAction);
    EXPECT_EQ(Service->GetSequenceAction(Owner), nestedAction);
    EXPECT_EQ(Service->GetSequenceAction(7), nullptr);
    EXPECT_EQ(nestedAction->PrintTrackPath(), "_._._.deep");
    EXPECT_TRUE(WaitForSequenceEnd("A").KeepWaiting());
    Service->GetTrackSequence("A")->Kill();
    EXPECT_FALSE(nestedAction->IsActive());
    Service->Append(MakeLogAction("again"), "A");
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "again") << "a killed track must be usable again";
}

TEST_F(SequencerTest, AnActionCanBeAddedToATrackThatIsJustEnding) {
    Service->Append(MakeLogAction("1"), "First");
    Service->Append([this] { Service->Append(MakeLogAction("2"), "First"); }, 0, "Second");
    World.RunFor(0.1);
    EXPECT_EQ(TakeLog(), "12");
}

TEST_F(SequencerTest, ParallelActionsAreUpdatedOncePerFrame) {
    struct Counter : ASequenceAction {
        void Update(float) override {
            ++Updates;
            if (ActionToKill) ActionToKill->Kill();
            if (Updates == 2) SetAsComplete();
        }
        int Updates = 0;
        std::shared_ptr<ASequenceAction> ActionToKill;
    };
    const auto parallelSequence = std::make_shared<Sequence>();
    parallelSequence->RunActionsInParallel = true;
    std::vector<std::shared_ptr<Counter>> counters;
    for (int i = 0; i < 5; ++i) counters.push_back(std::make_shared<Counter>());
    for (const auto& counter : counters) parallelSequence->Append(counter);
    counters[2]->ActionToKill = counters[4];
    Service->Append(parallelSequence);
    World.RunFrame();
    EXPECT_EQ(counters[3]->Updates, 1);
    EXPECT_EQ(counters[4]->Updates, 0);
    World.RunFrame();
    EXPECT_FALSE(parallelSequence->IsActive());
    EXPECT_EQ(counters[3]->Updates, 2);
}

TEST_F(SequencerTest, PrependingAnActionDuringAParallelUpdateUpdatesNoneTwice) {
    struct Counter : ASequenceAction {
        void Update(float) override {
            ++Updates;
            if (ActionToPrepend) Parent->Prepend(std::exchange(ActionToPrepend, nullptr));
        }
        int Updates = 0;
        std::shared_ptr<ASequenceAction> ActionToPrepend;
        Sequence* Parent = nullptr;
    };
    const auto parallelSequence = std::make_shared<Sequence>();
    parallelSequence->RunActionsInParallel = true;
    const auto first = std::make_shared<Counter>(), second = std::make_shared<Counter>();
    for (const auto& counter : {first, second}) {
        counter->Parent = parallelSequence.get();
        counter->ActionToPrepend = std::make_shared<Counter>();
    }
    parallelSequence->Append(first);
    parallelSequence->Append(second);
    Service->Append(parallelSequence);
    World.RunFrame();
    EXPECT_EQ(first->Updates, 1);
    EXPECT_EQ(second->Updates, 1);
}

TEST_F(SequencerTest, PrependingAnActionDuringAPauseDoesNotBlockItsTrack) {
    const auto playing = MakeWaitingAction();
    Service->Append(playing, "PopUps");
    World.RunFrame();
    Service->Pause(true);
    Service->Prepend(MakeLogAction("news"), "PopUps");
    Service->Pause(false);
    playing->IsFinished = true;
    World.RunFrame();
    EXPECT_EQ(TakeLog(), "news");
    EXPECT_FALSE(Service->ContainsTrackSequence("PopUps"));
}

TEST_F(SequencerTest, ActionsWaitForTheirDelays) {
    struct Case {
        float Delay;
        int FrameDelay, ExpectedUpdates;
    };
    for (const auto& [delay, frameDelay, expectedUpdates] : {Case{0.5f, 0, 3}, Case{0, 2, 3}, Case{0, 0, 1}, Case{0.1f, 1, 3}}) {
        const auto action = MakeLogAction("x", delay);
        action->SetFrameDelay(static_cast<std::uint16_t>(frameDelay));
        int updateCount = 0;
        while (!action->IsCompleted() && updateCount < 10) {
            action->Update(0.25f);
            ++updateCount;
        }
        EXPECT_EQ(updateCount, expectedUpdates) << delay << " " << frameDelay;
    }
    constexpr std::uint16_t skippedUpdates = 2;
    CallbackSequenceAction inThirdUpdate([this] { Log += "now"; }, skippedUpdates);
    for (int i = 0; i < 2; ++i) inThirdUpdate.Update(0.25f);
    EXPECT_FALSE(inThirdUpdate.IsCompleted());
    inThirdUpdate.Update(0.25f);
    EXPECT_TRUE(inThirdUpdate.IsCompleted());
    TakeLog();
    const auto pending = MakeLogAction("pending", 1);
    pending->Complete(false);
    EXPECT_EQ(TakeLog(), "");
    pending->Dispose();
    EXPECT_TRUE(pending->Reset(2));
    EXPECT_TRUE(pending->IsActive() && !pending->IsCompleted() && pending->RemainingDelay() == 2);
}

TEST_F(SequencerTest, ATweenActionControlsItsTween) {
    Service->SetTimeScale(0.5f);
    const auto action = std::make_shared<TweenSequenceAction>(MakeTween());
    World.RunFor(0.2);
    EXPECT_EQ(Progress, 0) << "the tween must not start before its action";
    int completed = 0;
    action->OnComplete.Add([&](ASequenceAction&) { ++completed; });
    Service->Append(action, "T");
    Service->Append(MakeLogAction("after"), "T");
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
    EXPECT_NEAR(Progress, 0.5f, 0.05f) << "the time scale of the sequence must not affect immediate actions";
    action->OnComplete.Add([&](ASequenceAction&) { ++completed; });
    action->Kill(true);
    EXPECT_EQ(completed, 2);
    EXPECT_EQ(Progress, 1);
    EXPECT_THROW(TweenSequenceAction(Tween{}), ArgumentNullError);
}

TEST_F(SequencerTest, ActionsOfDestroyedObjectsDoNotBlockTheirTrack) {
    struct TestTweenAction : CustomTweenSequenceAction {
        explicit TestTweenAction(SequencerTest& test) : Test(test) {}
        bool TryGetAnimation(Tween& tween) override {
            tween = Test.MakeTween();
            return true;
        }
        void HandleActionCompleted() override { Test.Log += "handled "; }
        SequencerTest& Test;
    };
    const auto playing = std::make_shared<TestTweenAction>(*this);
    SceneObject& imageObject = SceneObject::Make("Picture", {}, true);
    const auto color = std::make_shared<GraphicColorSequenceAction>(&imageObject.Add<Image>(), Color(1, 0, 0), 1.f, false);
    Service->Append(playing, "PopUps");
    Service->Append(std::make_shared<TweenSequenceAction>(MakeTween()), "PopUps");
    Service->Append(color, "PopUps");
    Service->Append(MakeLogAction("free"), "PopUps");
    World.RunFor(0.2);
    DestroyNow(Owner.Get());
    DestroyNow(&imageObject);
    World.RunFor(0.1);
    EXPECT_EQ(TakeLog(), "handled free");
}

TEST_F(SequencerTest, AnActionThatThrowsIsRepeated) {
    int tries = 0;
    Service->Append([&] {
        if (++tries < 4) throw InvalidOperationError("not yet");
    });
    Service->Append(MakeLogAction("done"));
    World.RunFor(0.5);
    EXPECT_EQ(TakeLog(), "done");
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
}

TEST_F(SequencerTest, ActionsCanEndTheirOwnTrack) {
    Service->Append([this] { Service->GetTrackSequence("T")->Complete(); }, 0, "T");
    Service->Append(MakeLogAction("skipped", 5), "T");
    World.RunFor(0.1);
    EXPECT_EQ(TakeLog(), "skipped");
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

TEST_F(SequencerTest, AnExceptionInAListenerDoesNotKeepOtherTracksPaused) {
    const auto first = MakeWaitingAction(), second = MakeWaitingAction();
    first->OnPlay.Add([](ASequenceAction&) { throw InvalidOperationError("error in a listener"); });
    Service->Append(first, "A");
    Service->Append(second, "B");
    World.RunFrame();
    Service->Pause(true);
    Service->Pause(false);
    EXPECT_TRUE(first->IsPlaying() && second->IsPlaying());
}

TEST_F(SequencerTest, ImmediateActionsCanBeKilledWhileTheyPlay) {
    const auto older = MakeWaitingAction(), killed = MakeWaitingAction();
    Service->AddSingleImmediate(older);
    Service->AddSingleImmediate(killed);
    World.RunFrame();
    killed->Kill();
    older->IsFinished = true;
    World.RunFrame();
    EXPECT_FALSE(older->IsCompleted()) << "removing the killed action ends the update of the immediate actions for this frame";
    World.RunFrame();
    EXPECT_FALSE(older->IsActive());
}

TEST_F(SequencerTest, ASteadyFrameAllocatesNothing) {
    Service->Append(MakeWaitingAction(), "A");
    Service->Append(MakeWaitingAction(), "A.B");
    Service->AddSingleImmediate(MakeWaitingAction());
    World.RunFor(0.1);
    const Allocations allocations;
    dynamic_cast<Sequencer*>(Service)->OnUpdate();
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
