#include "engine/core/Signal.h"

#include <gtest/gtest.h>

#include <optional>
#include <stdexcept>

#include "engine/core/Promise.h"

using namespace Engine;

namespace {

struct Listener : RefTarget {
    explicit Listener(std::string& log, char name) : Log(log), Name(name) {}
    void Hear(int value) { Log += Name + std::to_string(value) + " "; }
    std::string& Log;
    char Name;
};

TEST(Signal, HoldsAnEqualListenerOnceAndCallsInOrderOfAdding) {
    std::string log;
    Listener a(log, 'a'), b(log, 'b');
    Signal<int> signal;
    signal.AddListener({&b, &Listener::Hear});
    signal.AddListener({&a, &Listener::Hear});
    signal.AddListener({&b, &Listener::Hear});
    signal.AddOnce({&b, &Listener::Hear});
    signal.Dispatch(1);
    signal.RemoveListener({&b, &Listener::Hear});
    signal.Dispatch(2);
    EXPECT_EQ(log, "b1 a1 b1 a2 ");
}

TEST(Signal, BearsEveryChangeDuringACall) {
    std::string log;
    Signal<int> signal;
    auto dying = std::make_unique<Listener>(log, 'd');
    Listener removed(log, 'r'), added(log, 'n');
    signal.AddListener([&](int) {
        signal.RemoveListener({&removed, &Listener::Hear});
        signal.AddListener({&added, &Listener::Hear});
        dying.reset();
    });
    signal.AddListener({&removed, &Listener::Hear});
    signal.AddListener({dying.get(), &Listener::Hear});
    signal.Dispatch(1);
    EXPECT_EQ(log, "r1 ") << "a removed one is still called, an added one not yet, a destroyed one never";
    signal.Dispatch(2);
    EXPECT_EQ(log, "r1 n2 ");
}

TEST(Signal, HearsANewObjectInThePlaceOfADeadOne) {
    std::string log;
    Signal<int> signal;
    std::optional<Listener> place;
    for (const char name : {'a', 'b'}) {
        place.emplace(log, name);
        signal.AddListener({&*place, &Listener::Hear});
    }
    signal.Dispatch(1);
    EXPECT_EQ(log, "b1 ");
}

TEST(Signal, AOnceListenerMayAddItselfAgain) {
    int calls = 0;
    Signal<> signal;
    Callback<void()> again;
    again = Callback<void()>([&] {
        ++calls;
        signal.AddOnce(again);
    });
    signal.AddOnce(again);
    signal.Dispatch();
    EXPECT_EQ(calls, 1);
    signal.Dispatch();
    EXPECT_EQ(calls, 2);
    signal.RemoveAllListeners();
    again = {};
}

TEST(Signal, MayDieInItsOwnCall) {
    std::string log;
    Listener last(log, 'l');
    auto signal = std::make_unique<Signal<int>>();
    signal->AddListener([&](int) { signal.reset(); });
    signal->AddListener({&last, &Listener::Hear});
    signal->Dispatch(1);
    EXPECT_EQ(log, "l1 ");
}

TEST(Signal, AnExceptionLeavesTheCallAndHarmsNothing) {
    int calls = 0;
    Signal<> signal;
    signal.AddListener([&] {
        if (++calls == 1) throw std::runtime_error("first");
    });
    EXPECT_THROW(signal.Dispatch(), std::runtime_error);
    signal.Dispatch();
    EXPECT_EQ(calls, 2);
}

TEST(CallbackList, KeepsDuplicatesAndRemovesTheLatest) {
    std::string log;
    Listener a(log, 'a'), b(log, 'b');
    CallbackList<int> list;
    for (Listener* each : {&a, &b, &a}) list.Add({each, &Listener::Hear});
    EXPECT_TRUE(list.Remove({&a, &Listener::Hear}));
    list(1);
    EXPECT_EQ(log, "a1 b1 ");
}

struct Base : RefTarget {
    virtual ~Base() = default;
    virtual int Answer() { return 1; }
};
struct Derived : Base {
    int Answer() override { return 2; }
};

TEST(Callback, IsTheSameThroughBaseAndDerivedClassAndRunsTheOverride) {
    Derived object;
    const Callback<int()> own(&object, &Derived::Answer), inherited(&object, &Base::Answer);
    EXPECT_TRUE(own == inherited);
    EXPECT_EQ(inherited(), 2);
}

TEST(Callback, OfADestroyedObjectOrOwnerDoesNothing) {
    auto object = std::make_unique<Derived>();
    const Callback<int()> operation(object.get(), &Derived::Answer);
    const Callback<int()> closure(object.get(), [] { return 7; });
    EXPECT_EQ(operation() + closure(), 9);
    object.reset();
    EXPECT_EQ(operation() + closure(), 0);
    EXPECT_FALSE(operation.IsLive());
    EXPECT_TRUE(operation);
}

TEST(Promise, TheFirstOutcomeCountsAndLateListenersHearItAtOnce) {
    std::string log;
    const Promise<int> promise, copy = promise;
    const Callback<void(int)> taken([&](int) { log += "never "; });
    promise.Then([&](int value) { log += "then" + std::to_string(value) + " "; }).OnFail([&](std::string) { log += "fail "; });
    promise.Then(taken).Finally([&] { log += "finally "; });
    promise.Remove(taken);
    copy.Resolve(3);
    copy.Fail("too late");
    copy.Resolve(4);
    promise.Then([&](int value) { log += "late" + std::to_string(value); });
    EXPECT_EQ(log, "then3 finally late3");

    const Promise<> broken;
    broken.Fail("no network");
    std::string reason;
    broken.OnFail([&](std::string text) { reason = text; }).Then([&] { reason = "kept"; });
    EXPECT_EQ(reason, "no network");
}

}  // namespace
