#include "framework/core/SafeSignals.h"

#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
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
    signal.AddListener([&](BaseSafeSignal&, const Arguments& arguments) { calls += std::to_string(arguments.size()); });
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
    world.Frame();
    EXPECT_EQ(calls, "nneen") << "a dispatch at the end of the frame calls them at once";
}

}  // namespace
