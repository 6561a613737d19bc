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

TEST(SafeSignal, AnExceptionDoesNotStopOtherListeners) {
    std::string calls;
    const auto makeListener = [&](char name) { return Callback<void()>([&calls, name] { calls += name; }); };
    SafeSignal<> signal;
    BaseSafeSignal::OnExceptionEvent().Add([&](const std::exception& error) { calls += error.what(); });
    const Callback<void()> first = makeListener('1');
    signal.AddListener(first);
    signal.AddListener(first);
    signal.AddListener([] { throw Error("!"); });
    signal.AddListener([&] { signal.AddOnce(makeListener('o')); });
    signal.AddOnce([&] { signal.AddOnce(makeListener('f')); });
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

TEST(SafeSignal, ListenersCanBeCopiedToASignalOfTheSameType) {
    int calls = 0;
    SafeSignal<int> source, target;
    SafeSignal<> other;
    source.AddListener([&](int amount) { calls += amount; });
    target.SetListener(source.listener());
    target.Dispatch(2);
    EXPECT_EQ(calls, 2);
    EXPECT_THROW(target.SetListener(other.listener()), InvalidCastError);
    EXPECT_FALSE(other.Listener.IsEmpty()) << "reading the listeners of an empty signal adds one that does nothing";
    target.Dispatch(2);
    EXPECT_EQ(calls, 4);
    target.SetListener({});
    target.Dispatch(2);
    EXPECT_EQ(calls, 4);
}

TEST(SafeSignal, CanBeDestroyedByItsListeners) {
    int calls = 0;
    for (const bool usesBaseListener : {false, true}) {
        auto signal = std::make_unique<SafeSignal<>>();
        const auto destroySignal = [&] {
            signal.reset();
            ++calls;
        };
        if (usesBaseListener)
            signal->AddListener([destroySignal](BaseSignal&, const Arguments&) { destroySignal(); });
        else
            signal->AddListener(destroySignal);
        signal->AddOnce([&](BaseSignal&, const Arguments&) { calls += 10; });
        signal->Dispatch();
    }
    EXPECT_EQ(calls, 2);
}

TEST(SafeSignal, RemovesDestroyedListeners) {
    struct Listener : RefTarget {
        void OnSignal() {}
    };
    SafeSignal<> signal;
    for (int i = 0; i < 100; ++i) {
        Listener listener;
        signal.AddListener({&listener, &Listener::OnSignal});
    }
    EXPECT_LT(signal.Listener.All().size(), 10u);
}

TEST(BaseSignal, BaseListenersAreCalledAfterTheOthers) {
    std::string calls;
    Component* sender = nullptr;
    {
        TestWorld world;
        Signal<int, Component&> signal;
        sender = &SceneObject::Make("Sender").GetTransform();
        GetBaseSignal(signal).AddListener([&](BaseSignal& baseSignal, const BaseSignal::Arguments& arguments) {
            calls += "b" + std::to_string(arguments[0].Get<int>()) + (arguments[1].As<Component>() == sender ? "s" : "?");
            EXPECT_EQ(baseSignal.GetTypes(), (std::vector<const void*>{TypeKey<int>(), TypeKey<Component>()}));
        });
        GetBaseSignal(signal).AddOnce([&](BaseSignal&, const BaseSignal::Arguments&) { calls += "o"; });
        signal.AddListener([&](int, Component&) { calls += "l"; });
        signal.Dispatch(3, *sender);
        signal.Dispatch(4, *sender);
        EXPECT_EQ(calls, "lb3solb4s");
        signal.RemoveAllListeners();
        signal.Dispatch(5, *sender);
        EXPECT_EQ(calls, "lb3solb4s");
    }
}

TEST(BaseSignal, ListenersCanBeAddedOnSeveralThreads) {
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

TEST(SignalExtensions, AnySignalCanBeDispatchedAtTheEndOfTheFrame) {
    TestWorld world;
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    using Orvik::Core::GlobalManager::SignalExtensions;
    int calls = 0;
    Signal<> signal;
    signal.AddListener([&] { ++calls; });
    auto destroyedSignal = std::make_unique<Signal<>>();
    destroyedSignal->AddListener([&] { calls += 100; });
    SignalExtensions::DispatchOnEOF(*destroyedSignal);
    destroyedSignal.reset();
    SignalExtensions::DispatchOnEOF(signal);
    SignalExtensions::DispatchOnEOF(signal);
    EXPECT_EQ(calls, 0);
    world.RunFrame();
    EXPECT_EQ(calls, 1);
}

TEST(SignalWithEOF, CallsEndOfFrameListenersOncePerFrame) {
    TestWorld world;
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    std::string calls;
    SignalWithEOF signal;
    signal.AddListener([&] { calls += "n"; });
    signal.AddEOFListener([&] { calls += "e"; });
    signal.Dispatch();
    signal.Dispatch();
    Orvik::Core::GlobalManager::SignalExtensions::DispatchOnEOF(signal);
    EXPECT_EQ(calls, "nn");
    {
        SignalWithEOF destroyedSignal;
        destroyedSignal.AddEOFListener([&] { calls += "?"; });
        destroyedSignal.Dispatch();
    }
    world.RunFrame();
    EXPECT_EQ(calls, "nneen") << "a dispatch at the end of the frame calls the end-of-frame listeners immediately";
}

}  // namespace
