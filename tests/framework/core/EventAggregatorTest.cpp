#include "framework/core/EventAggregator.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core;
using namespace Orvik::Core::Events;

namespace {

struct EventKill : IEvent {
    static void Describe(TypeBuilder<EventKill>&) {}
    int Points = 1;
};

struct Hearer : RefTarget {
    explicit Hearer(std::string& log, char name) : Log(log), Name(name) {}
    void Hear(const EventKill& event) {
        Log += Name + std::to_string(event.Points) + " ";
        if (Do) Do(event);
    }
    EventHandler<EventKill> Handler() { return {this, &Hearer::Hear}; }
    std::string& Log;
    char Name;
    std::function<void(const EventKill&)> Do;
};

struct EventAggregatorTest : testing::Test {
    std::string Log;
    EventAggregator Bus;
    Hearer A{Log, 'a'}, B{Log, 'b'}, C{Log, 'c'};
    std::string Trigger() {
        Log.clear();
        Bus.Trigger(EventKill{{}, 2});
        return Log;
    }
};

TEST_F(EventAggregatorTest, CallsHighFirstThenTheNewest) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler(), HandlerPriority::High);
    Bus.Register(C.Handler());
    EXPECT_EQ(Trigger(), "b2 c2 a2 ");
    Bus.Register(A.Handler(), HandlerPriority::High);
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 4);
    Bus.Unregister(A.Handler());
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 2) << "one registration at each level goes";
    EXPECT_EQ(Trigger(), "b2 c2 ");
    Log.clear();
    Bus.Trigger(TypeOf<EventKill>());
    EXPECT_EQ(Log, "b1 c1 ");
}

TEST_F(EventAggregatorTest, AOnceRegistrationRemovesExactlyItself) {
    Bus.Register(A.Handler());
    Bus.RegisterOnce(A.Handler());
    EXPECT_EQ(Trigger(), "a2 a2 ");
    EXPECT_EQ(Trigger(), "a2 ");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 1);
}
TEST_F(EventAggregatorTest, AOnceRegistrationIsNotCalledByItsOwnEvent) {
    Bus.RegisterOnce(A.Handler());
    bool fails = true;
    A.Do = [&](const EventKill& event) {
        if (event.Points > 0) Bus.Trigger(EventKill{{}, event.Points - 1});
        if (std::exchange(fails, false)) throw Error("not yet");
    };
    EXPECT_THROW(Trigger(), Error);
    EXPECT_EQ(Log, "a2 ");
    EXPECT_EQ(Trigger(), "a2 ") << "a call that failed was none";
    EXPECT_EQ(Trigger(), "");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 0);
}

TEST_F(EventAggregatorTest, BearsChangesDuringAPass) {
    Bus.Register(A.Handler());
    Bus.Register(A.Handler());
    Bus.Register(B.Handler());
    B.Do = [&](const EventKill&) {
        Bus.Unregister(A.Handler());
        Bus.Unregister(A.Handler());
        Bus.Register(C.Handler());
        B.Do = {};
    };
    EXPECT_EQ(Trigger(), "b2 a2 a2 ") << "who leaves is still called, who joins not yet";
    EXPECT_EQ(Trigger(), "c2 b2 ");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 2);

    int depth = 0;
    B.Do = [&](const EventKill&) {
        Bus.Unregister(C.Handler());
        if (++depth < 3) Bus.Trigger(EventKill{{}, depth});
    };
    EXPECT_EQ(Trigger(), "c2 b2 c1 b1 c2 b2 ");
    EXPECT_EQ(Trigger(), "b2 ");
}

TEST_F(EventAggregatorTest, APassGoesOnWhenTheBusIsDisposedOfInIt) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler());
    B.Do = [&](const EventKill&) { Bus.Dispose(); };
    EXPECT_EQ(Trigger(), "b2 a2 ");
    EXPECT_EQ(Trigger(), "");
}

TEST_F(EventAggregatorTest, AOnceRegistrationThatLeavesIsStillCalledInThePass) {
    Bus.RegisterOnce(A.Handler());
    Bus.Register(B.Handler());
    B.Do = [&](const EventKill&) { Bus.Unregister(A.Handler()); };
    EXPECT_EQ(Trigger(), "b2 a2 ");
    EXPECT_EQ(Trigger(), "b2 ");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 1);
}

struct EventPlain : IEvent {  // nobody has described it
    int Points = 7;
};
TEST_F(EventAggregatorTest, TriggersByType) {
    int points = 0;
    Bus.Trigger(typeid(EventPlain));
    Bus.Register<EventPlain>([&](const EventPlain& event) { points += event.Points; });
    Bus.Trigger(typeid(EventPlain)), Bus.Trigger(typeid(EventPlain));
    EXPECT_EQ(points, 14);
}

TEST_F(EventAggregatorTest, StopsForOnePassOnly) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler(), HandlerPriority::High);
    Bus.Register(C.Handler(), HandlerPriority::High);
    C.Do = [&](const EventKill& event) { Bus.StopPropagation(event); };
    EXPECT_EQ(Trigger(), "c2 b2 ");
    C.Do = [&](const EventKill& event) { Bus.StopPropagationImmediately(event); };
    EXPECT_EQ(Trigger(), "c2 ");
    C.Do = {};
    EXPECT_EQ(Trigger(), "c2 b2 a2 ");
    bool isInner = false;
    C.Do = [&](const EventKill& event) {
        if (isInner) return Bus.StopPropagationImmediately(event);
        isInner = true;
        Bus.Trigger(event);
    };
    EXPECT_EQ(Trigger(), "c2 c2 b2 a2 ") << "a stop ends the inner pass alone";
    isInner = false;
    C.Do = [&](const EventKill& event) {
        if (std::exchange(isInner, true)) return;
        Bus.StopPropagation(event);
        Bus.Trigger(event);
    };
    EXPECT_EQ(Trigger(), "c2 c2 b2 a2 b2 ") << "and the outer one alone";
}

TEST_F(EventAggregatorTest, BringsExceptionsToTheRaiser) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler(), HandlerPriority::High);
    A.Do = [](const EventKill&) { throw Error("normal"); };
    B.Do = [](const EventKill&) { throw Error("high"); };
    EXPECT_THROW(Trigger(), Error);
    EXPECT_EQ(Log, "b2 ");
    Bus.DelayExceptionsOnTrigger = true;
    try {
        Trigger();
        FAIL();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "high");
    }
    EXPECT_EQ(Log, "b2 a2 ");
    Bus.Unregister(A.Handler());
    Bus.RegisterOnce(C.Handler(), HandlerPriority::High);
    EXPECT_THROW(Trigger(), Error);
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 1) << "the used one is gone, though another failed behind it";
}

class Waiter : public Component {
public:
    static void Describe(TypeBuilder<Waiter>& type) { type.Base<Component>(); }
    Routine Wait() {
        co_await WaitForEvent<EventKill>();
        IsOver = true;
    }
    bool IsOver = false;
};

TEST(WaitForEvent, GoesOnAfterTheFirstEvent) {
    TestWorld world;
    SceneObject::Make("Game").Add<DefaultGame>();
    const auto bus = std::make_shared<EventAggregator>();
    AGame::RegisterService<EventAggregator>(Value(bus));
    Waiter& waiter = SceneObject::Make("Waiter").Add<Waiter>();
    waiter.StartRoutine(waiter.Wait());
    world.RunFrame();
    EXPECT_FALSE(waiter.IsOver);
    bus->Trigger(EventKill());
    EXPECT_EQ(bus->GetNumberOfHandlers(), 0);
    world.RunFrame();
    EXPECT_TRUE(waiter.IsOver);
    waiter.StartRoutine(waiter.Wait()).Stop();
    EXPECT_EQ(bus->GetNumberOfHandlers(), 0);
}

}  // namespace
