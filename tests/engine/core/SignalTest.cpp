#include "engine/core/Signal.h"

#include <gtest/gtest.h>

#include <optional>
#include <stdexcept>

#include "engine/core/Promise.h"

using namespace Engine;

namespace {

struct Listener : RefTarget {
    explicit Listener(std::string& log, char name) : Log(log), Name(name) {}
    void OnDispatched(int value) { Log += Name + std::to_string(value) + " "; }
    std::string& Log;
    char Name;
};

TEST(Signal, IgnoresDuplicateListenersAndCallsInOrderOfAdding) {
    std::string log;
    Listener a(log, 'a'), b(log, 'b');
    Signal<int> signal;
    signal.AddListener({&b, &Listener::OnDispatched});
    signal.AddListener({&a, &Listener::OnDispatched});
    signal.AddListener({&b, &Listener::OnDispatched});
    signal.AddOnce({&b, &Listener::OnDispatched});
    signal.Dispatch(1);
    signal.RemoveListener({&b, &Listener::OnDispatched});
    signal.Dispatch(2);
    EXPECT_EQ(log, "b1 a1 b1 a2 ");
}

TEST(Signal, ListenersMayChangeDuringADispatch) {
    std::string log;
    Signal<int> signal;
    auto destroyed = std::make_unique<Listener>(log, 'd');
    Listener removed(log, 'r'), added(log, 'n');
    signal.AddListener([&](int) {
        signal.RemoveListener({&removed, &Listener::OnDispatched});
        signal.AddListener({&added, &Listener::OnDispatched});
        destroyed.reset();
    });
    signal.AddListener({&removed, &Listener::OnDispatched});
    signal.AddListener({destroyed.get(), &Listener::OnDispatched});
    signal.Dispatch(1);
    EXPECT_EQ(log, "r1 ") << "a removed listener is still called, an added listener not yet, a destroyed listener never";
    signal.Dispatch(2);
    EXPECT_EQ(log, "r1 n2 ");
}

TEST(Signal, AListenerAtTheAddressOfADestroyedOneCountsAsNew) {
    std::string log;
    Signal<int> signal;
    std::optional<Listener> storage;
    for (const char name : {'a', 'b'}) {
        storage.emplace(log, name);
        signal.AddListener({&*storage, &Listener::OnDispatched});
    }
    signal.Dispatch(1);
    EXPECT_EQ(log, "b1 ");
}

TEST(Signal, AListenerForOneCallMayAddItselfAgain) {
    int calls = 0;
    Signal<> signal;
    Callback<void()> addingItself;
    addingItself = Callback<void()>([&] {
        ++calls;
        signal.AddOnce(addingItself);
    });
    signal.AddOnce(addingItself);
    signal.Dispatch();
    EXPECT_EQ(calls, 1);
    signal.Dispatch();
    EXPECT_EQ(calls, 2);
    signal.RemoveAllListeners();
    addingItself = {};
}

TEST(Signal, MayBeDestroyedDuringItsOwnDispatch) {
    std::string log;
    Listener last(log, 'l');
    auto signal = std::make_unique<Signal<int>>();
    signal->AddListener([&](int) { signal.reset(); });
    signal->AddListener({&last, &Listener::OnDispatched});
    signal->Dispatch(1);
    EXPECT_EQ(log, "l1 ");
}

TEST(Signal, AnExceptionOfAListenerReachesTheCallerAndTheSignalStaysUsable) {
    int calls = 0;
    Signal<> signal;
    signal.AddListener([&] {
        if (++calls == 1) throw std::runtime_error("first");
    });
    EXPECT_THROW(signal.Dispatch(), std::runtime_error);
    signal.Dispatch();
    EXPECT_EQ(calls, 2);
}

TEST(CallbackList, KeepsDuplicatesAndRemovesTheLastOne) {
    std::string log;
    Listener a(log, 'a'), b(log, 'b');
    CallbackList<int> list;
    for (Listener* listener : {&a, &b, &a}) list.Add({listener, &Listener::OnDispatched});
    EXPECT_TRUE(list.Remove({&a, &Listener::OnDispatched}));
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

TEST(Callback, EqualsTheCallbackOfTheBaseClassAndCallsTheOverride) {
    Derived object;
    const Callback<int()> throughDerived(&object, &Derived::Answer), throughBase(&object, &Base::Answer);
    EXPECT_TRUE(throughDerived == throughBase);
    EXPECT_EQ(throughBase(), 2);
}

TEST(Callback, DoesNothingAfterItsObjectOrOwnerIsDestroyed) {
    auto object = std::make_unique<Derived>();
    const Callback<int()> method(object.get(), &Derived::Answer);
    const Callback<int()> closure(object.get(), [] { return 7; });
    EXPECT_EQ(method() + closure(), 9);
    object.reset();
    EXPECT_EQ(method() + closure(), 0);
    EXPECT_FALSE(method.IsLive());
    EXPECT_TRUE(method);
}

TEST(Promise, KeepsItsFirstResultAndCallsLateListenersImmediately) {
    std::string log;
    const Promise<int> promise, copy = promise;
    const Callback<void(int)> removed([&](int) { log += "never "; });
    promise.Then([&](int value) { log += "then" + std::to_string(value) + " "; }).OnFail([&](std::string) { log += "fail "; });
    promise.Then(removed).Finally([&] { log += "finally "; });
    promise.Remove(removed);
    copy.Resolve(3);
    copy.Fail("too late");
    copy.Resolve(4);
    promise.Then([&](int value) { log += "late" + std::to_string(value); });
    EXPECT_EQ(log, "then3 finally late3");

    const Promise<> failed;
    failed.Fail("no network");
    std::string reason;
    failed.OnFail([&](std::string text) { reason = text; }).Then([&] { reason = "resolved"; });
    EXPECT_EQ(reason, "no network");
}

}  // namespace
