/*
 * Checks in which order an EventAggregator calls its listeners, and what happens when a listener
 * registers, unregisters, triggers, stops, throws or disposes in the middle of an event. The
 * listeners of the fixture write to one shared log, so a string such as "b2 c2 a2 " shows who was
 * called, in which order and with how many points. A test sets the Action of a listener to make it
 * act on the aggregator during its call. At the end, a coroutine waits for an event through the
 * registered aggregator service.
 */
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

// Handler() builds a new handler each time; Unregister() still finds the earlier registration
// because both name the same object and method. OnKill() logs before it runs Action, so a call
// that throws appears in the log too.
struct Listener : RefTarget {
    Listener(std::string& log, char name) : Log(log), Name(name) {}
    void OnKill(const EventKill& event) {
        Log += Name + std::to_string(event.Points) + " ";
        if (Action) Action(event);
    }
    EventHandler<EventKill> Handler() { return {this, &Listener::OnKill}; }
    std::string& Log;  // "a2 ": listener a was called with an event of 2 points
    char Name;
    std::function<void(const EventKill&)> Action;
};

struct EventAggregatorTest : testing::Test {
    std::string Log;
    EventAggregator Bus;
    Listener A{Log, 'a'}, B{Log, 'b'}, C{Log, 'c'};
    std::string LogOfTrigger() {  // triggers an event of 2 points and returns what its listeners have logged
        Log.clear();
        // The empty braces initialize the base IEvent and the 2 sets Points. If this throws, Log
        // still holds the calls made so far, which tests read afterwards.
        Bus.Trigger(EventKill{{}, 2});
        return Log;
    }
};

TEST_F(EventAggregatorTest, ListenersOfHighPriorityComeFirstThenTheNewest) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler(), HandlerPriority::High);
    Bus.Register(C.Handler());
    // B has high priority. C and A share the normal one, where the later registration comes first.
    EXPECT_EQ(LogOfTrigger(), "b2 c2 a2 ");
    Bus.Register(A.Handler(), HandlerPriority::High);
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 4);
    Bus.Unregister(A.Handler());
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 2) << "a call of Unregister() removes one registration of each priority";
    EXPECT_EQ(LogOfTrigger(), "b2 c2 ");
    Log.clear();
    // Given only a type, the aggregator creates the event itself, with the default of 1 point.
    Bus.Trigger(TypeOf<EventKill>());
    EXPECT_EQ(Log, "b1 c1 ");
}

TEST_F(EventAggregatorTest, RemovingAOneTimeListenerKeepsItsOtherRegistrations) {
    Bus.Register(A.Handler());
    Bus.RegisterOnce(A.Handler());
    EXPECT_EQ(LogOfTrigger(), "a2 a2 ");
    EXPECT_EQ(LogOfTrigger(), "a2 ");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 1);
}

TEST_F(EventAggregatorTest, AOneTimeListenerIsNotCalledByEventsThatItTriggers) {
    Bus.RegisterOnce(A.Handler());
    bool throwsNext = true;
    A.Action = [&](const EventKill& event) {
        // The nested event has 1 point and must not reach A, whose one-time call is still running;
        // otherwise "a1 " would be in the log.
        if (event.Points > 0) Bus.Trigger(EventKill{{}, event.Points - 1});
        if (std::exchange(throwsNext, false)) throw Error("first call");
    };
    EXPECT_THROW(LogOfTrigger(), Error);
    EXPECT_EQ(Log, "a2 ");
    EXPECT_EQ(LogOfTrigger(), "a2 ") << "a one-time listener that threw an exception must be called again";
    EXPECT_EQ(LogOfTrigger(), "");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 0);
}

TEST_F(EventAggregatorTest, ListenersCanBeAddedAndRemovedDuringAnEvent) {
    Bus.Register(A.Handler());
    Bus.Register(A.Handler());
    Bus.Register(B.Handler());
    B.Action = [&](const EventKill&) {
        Bus.Unregister(A.Handler());
        Bus.Unregister(A.Handler());
        Bus.Register(C.Handler());
        // Limits the changes to one event. Keep this as the last statement, since it replaces the
        // function that is just running.
        B.Action = {};
    };
    EXPECT_EQ(LogOfTrigger(), "b2 a2 a2 ") << "during an event, removed listeners are still called and new ones are not";
    EXPECT_EQ(LogOfTrigger(), "c2 b2 ");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 2);

    int depth = 0;
    B.Action = [&](const EventKill&) {
        Bus.Unregister(C.Handler());
        if (++depth < 3) Bus.Trigger(EventKill{{}, depth});
    };
    // C is removed in the outer event but is still called in both nested ones, as the removal
    // takes effect after the outermost event. The nested events carry the depths 1 and 2 as
    // points; at depth 3 no further one is triggered.
    EXPECT_EQ(LogOfTrigger(), "c2 b2 c1 b1 c2 b2 ");
    EXPECT_EQ(LogOfTrigger(), "b2 ");
}

TEST_F(EventAggregatorTest, AnEventReachesAllListenersEvenIfOneDisposesTheAggregator) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler());
    B.Action = [&](const EventKill&) { Bus.Dispose(); };
    EXPECT_EQ(LogOfTrigger(), "b2 a2 ");
    EXPECT_EQ(LogOfTrigger(), "");
}

TEST_F(EventAggregatorTest, AOneTimeListenerThatIsRemovedDuringAnEventIsStillCalled) {
    Bus.RegisterOnce(A.Handler());
    Bus.Register(B.Handler());
    B.Action = [&](const EventKill&) { Bus.Unregister(A.Handler()); };
    EXPECT_EQ(LogOfTrigger(), "b2 a2 ");
    EXPECT_EQ(LogOfTrigger(), "b2 ");
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 1);
}

struct EventPlain : IEvent {  // has no function Describe
    int Points = 7;
};
TEST_F(EventAggregatorTest, EventsCanBeTriggeredByTheirType) {
    int points = 0;
    // Nobody listens yet, so this event must have no effect; the two later ones give 2 * 7 = 14
    // points.
    Bus.Trigger(typeid(EventPlain));
    Bus.Register<EventPlain>([&](const EventPlain& event) { points += event.Points; });
    Bus.Trigger(typeid(EventPlain));
    Bus.Trigger(typeid(EventPlain));
    EXPECT_EQ(points, 14);
}

TEST_F(EventAggregatorTest, StoppingThePropagationAffectsOnlyTheCurrentEvent) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler(), HandlerPriority::High);
    Bus.Register(C.Handler(), HandlerPriority::High);
    C.Action = [&](const EventKill& event) { Bus.StopPropagation(event); };
    // StopPropagation() still lets the other listeners of the same priority run, so B is called
    // and A is not. StopPropagationImmediately() skips B as well.
    EXPECT_EQ(LogOfTrigger(), "c2 b2 ");
    C.Action = [&](const EventKill& event) { Bus.StopPropagationImmediately(event); };
    EXPECT_EQ(LogOfTrigger(), "c2 ");
    C.Action = {};
    EXPECT_EQ(LogOfTrigger(), "c2 b2 a2 ");

    bool isNested = false;
    C.Action = [&](const EventKill& event) {
        if (isNested) {
            Bus.StopPropagationImmediately(event);
            return;
        }
        isNested = true;
        // The nested event is the same object as the outer one, so a stop has to belong to the
        // running trigger and not to the event object.
        Bus.Trigger(event);
    };
    EXPECT_EQ(LogOfTrigger(), "c2 c2 b2 a2 ") << "stopping the nested event must not stop the outer one";

    isNested = false;
    C.Action = [&](const EventKill& event) {
        if (std::exchange(isNested, true)) return;
        Bus.StopPropagation(event);
        Bus.Trigger(event);
    };
    // The first "c2" is the outer call, "c2 b2 a2" the whole nested event, and the last "b2" the
    // outer event finishing its priority.
    EXPECT_EQ(LogOfTrigger(), "c2 c2 b2 a2 b2 ") << "stopping the outer event must not stop the nested one";
}

TEST_F(EventAggregatorTest, ExceptionsReachTheCodeThatTriggersTheEvent) {
    Bus.Register(A.Handler());
    Bus.Register(B.Handler(), HandlerPriority::High);
    A.Action = [](const EventKill&) { throw Error("normal"); };
    B.Action = [](const EventKill&) { throw Error("high"); };
    EXPECT_THROW(LogOfTrigger(), Error);
    EXPECT_EQ(Log, "b2 ");
    Bus.DelayExceptionsOnTrigger = true;
    try {
        LogOfTrigger();
        FAIL();
    } catch (const Error& error) {
        // Both listeners have thrown by now; the first exception is the one that is passed on.
        EXPECT_STREQ(error.what(), "high");
    }
    EXPECT_EQ(Log, "b2 a2 ");
    Bus.Unregister(A.Handler());
    // As the newest listener of high priority, C is called before B throws.
    Bus.RegisterOnce(C.Handler(), HandlerPriority::High);
    EXPECT_THROW(LogOfTrigger(), Error);
    EXPECT_EQ(Bus.GetNumberOfHandlers(), 1) << "a one-time listener must be removed even if a later listener throws";
}

class Waiter : public Component {
public:
    static void Describe(TypeBuilder<Waiter>& type) { type.Base<Component>(); }
    Routine Wait() {
        co_await WaitForEvent<EventKill>();
        HasFinished = true;
    }
    bool HasFinished = false;
};

TEST(WaitForEvent, ContinuesAfterTheFirstEvent) {
    TestWorld world;
    SceneObject::Make("Game").Add<DefaultGame>();
    const auto bus = std::make_shared<EventAggregator>();
    // WaitForEvent() receives no aggregator as an argument, so one has to be registered as a
    // service before the routine starts.
    AGame::RegisterService<EventAggregator>(Value(bus));
    Waiter& waiter = SceneObject::Make("Waiter").Add<Waiter>();
    waiter.StartRoutine(waiter.Wait());
    world.RunFrame();
    EXPECT_FALSE(waiter.HasFinished);
    bus->Trigger(EventKill());
    EXPECT_EQ(bus->GetNumberOfHandlers(), 0);
    world.RunFrame();
    EXPECT_TRUE(waiter.HasFinished);
    // Stopping a routine that waits must not leave its handler behind in the aggregator.
    waiter.StartRoutine(waiter.Wait()).Stop();
    EXPECT_EQ(bus->GetNumberOfHandlers(), 0);
}

}  // namespace
