#include "framework/core/SafeSignals.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Utils::Signals;
using Orvik::Core::Utils::SignalWithEOF;

namespace {

TEST(SafeSignal, OneErrorStopsNobodyElse) {
    std::string calls;
    const auto say = [&](char what) { return Callback<void()>([&calls, what] { calls += what; }); };
    SafeSignal<> signal;
    BaseSafeSignal::OnExceptionEvent().Add([&](const std::exception& error) { calls += error.what(); });
    const Callback<void()> first = say('1');
    signal.AddListener(first);
    signal.AddListener(first);
    signal.AddListener([] { throw Error("!"); });
    signal.AddListener([&] { signal.AddOnce(say('o')); });
    signal.AddOnce([&] { signal.AddOnce(say('f')); });
    signal.AddListener([&](BaseSignal&, const Arguments& arguments) { calls += std::to_string(arguments.size()); });
    signal.Dispatch();
    EXPECT_EQ(calls, "1!o0");
    signal.RemoveAllListeners();
    signal.Dispatch();
    EXPECT_EQ(calls, "1!o0");
    BaseSafeSignal::OnExceptionEvent().Clear();

    SafeSignal<int, std::string> typed;
    typed.AddListener([&](int number, std::string text) { calls = text + std::to_string(number); });
    typed.Dispatch(4, "four ");
    EXPECT_EQ(calls, "four 4");
    EXPECT_EQ(typed.GetTypes(), (std::vector<const void*>{TypeKey<int>(), TypeKey<std::string>()}));
}

TEST(SafeSignal, GivesAndTakesItsListenersAsOneValue) {
    int calls = 0;
    SafeSignal<int> a, b;
    SafeSignal<> other;
    a.AddListener([&](int by) { calls += by; });
    b.SetListener(a.listener());
    b.Dispatch(2);
    EXPECT_EQ(calls, 2);
    EXPECT_THROW(b.SetListener(other.listener()), InvalidCastError);
    EXPECT_FALSE(other.Listener.IsEmpty()) << "one that does nothing";
    b.Dispatch(2);
    EXPECT_EQ(calls, 4);
    b.SetListener({});
    b.Dispatch(2);
    EXPECT_EQ(calls, 4);
}

TEST(SafeSignal, MayEndInItsOwnDispatch) {
    int calls = 0;
    for (const bool byBaseListener : {false, true}) {
        auto signal = std::make_unique<SafeSignal<>>();
        const auto end = [&] { signal.reset(), ++calls; };
        if (byBaseListener)
            signal->AddListener([end](BaseSignal&, const Arguments&) { end(); });
        else
            signal->AddListener(end);
        signal->AddOnce([&](BaseSignal&, const Arguments&) { calls += 10; });
        signal->Dispatch();
    }
    EXPECT_EQ(calls, 2);
}

TEST(SafeSignal, ForgetsListenersThatWereDestroyed) {
    struct Hearer : RefTarget {
        void Hear() {}
    };
    SafeSignal<> signal;
    for (int i = 0; i < 100; ++i) {
        Hearer hearer;
        signal.AddListener({&hearer, &Hearer::Hear});
    }
    EXPECT_LT(signal.Listener.All().size(), 10u);
}

TEST(BaseSignal, HearsOfEachDispatchAfterTheOthers) {
    std::string calls;
    Component* sender = nullptr;
    {
        TestWorld world;
        Signal<int, Component&> signal;
        sender = &SceneObject::Make("Sender").GetTransform();
        GetBaseSignal(signal).AddListener([&](BaseSignal& which, const BaseSignal::Arguments& arguments) {
            calls += "b" + std::to_string(arguments[0].Get<int>()) + (arguments[1].As<Component>() == sender ? "s" : "?");
            EXPECT_EQ(which.GetTypes(), (std::vector<const void*>{TypeKey<int>(), TypeKey<Component>()}));
        });
        GetBaseSignal(signal).AddOnce([&](BaseSignal&, const BaseSignal::Arguments&) { calls += "o"; });
        signal.AddListener([&](int, Component&) { calls += "l"; });
        signal.Dispatch(3, *sender), signal.Dispatch(4, *sender);
        EXPECT_EQ(calls, "lb3solb4s");
        signal.RemoveAllListeners();
        signal.Dispatch(5, *sender);
        EXPECT_EQ(calls, "lb3solb4s");
    }
}

TEST(BaseSignal, ThreadsLoseNoListener) {
    SafeSignal<> signal;
    std::atomic<int> calls = 0;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&] {
            for (int i = 0; i < 200; ++i) signal.Listener.Add([&] { ++calls; });
        });
    for (std::thread& thread : threads) thread.join();
    signal.Dispatch();
    EXPECT_EQ(calls, 800);
}

TEST(SignalExtensions, AnySignalCanWaitForTheEndOfTheFrame) {
    TestWorld world;
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    using Orvik::Core::GlobalManager::SignalExtensions;
    int calls = 0;
    Signal<> signal;
    signal.AddListener([&] { ++calls; });
    auto gone = std::make_unique<Signal<>>();
    gone->AddListener([&] { calls += 100; });
    SignalExtensions::DispatchOnEOF(*gone);
    gone.reset();
    SignalExtensions::DispatchOnEOF(signal), SignalExtensions::DispatchOnEOF(signal);
    EXPECT_EQ(calls, 0);
    world.RunFrame();
    EXPECT_EQ(calls, 1);
}

TEST(SignalWithEOF, CallsItsLateListenersOnceAFrame) {
    TestWorld world;
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    std::string calls;
    SignalWithEOF signal;
    signal.AddListener([&] { calls += "n"; });
    signal.AddEOFListener([&] { calls += "e"; });
    signal.Dispatch(), signal.Dispatch();
    Orvik::Core::GlobalManager::SignalExtensions::DispatchOnEOF(signal);
    EXPECT_EQ(calls, "nn");
    {
        SignalWithEOF gone;
        gone.AddEOFListener([&] { calls += "?"; });
        gone.Dispatch();
    }
    world.RunFrame();
    EXPECT_EQ(calls, "nneen") << "a dispatch at the end of the frame calls them at once";
}

}  // namespace
