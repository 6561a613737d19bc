/*
 * Checks the service registry of AGame, its queue of actions for the main thread, its end-of-frame
 * callbacks, and the handler list HookList. A Wallet registers itself as IWallet when it is added
 * to a scene object, so creating one is enough to set off the callbacks that wait for that
 * service. Tests call World.RunFrame() to let updates, queued actions and end-of-frame calls
 * happen, and then read their order from strings and counters. The static functions of AGame work
 * with the Game object that the fixture creates.
 */
#include "framework/core/AGame.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/ServiceBases.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Core;

namespace {

struct IWallet {
    virtual ~IWallet() = default;
    virtual int Gold() const = 0;
};

class Wallet : public AService<IWallet>, public virtual IWallet, public virtual IUpdateHandler, public virtual IApplicationPauseHandler {
public:
    static void Describe(TypeBuilder<Wallet>& type) { type.Base<AService<IWallet>>(); }
    int Gold() const override { return 5; }
    void OnUpdate() override {
        ++UpdateCount;
        if (ThrowsOnUpdate) throw Error("update");
    }
    void OnApplicationPause(bool isPaused) override { Pauses += isPaused ? 'p' : 'r'; }
    bool ThrowsOnUpdate = false;
    int UpdateCount = 0;
    std::string Pauses;
};

// Run() awaits the LoadingRoutine() of the base class, which includes the one-frame wait of
// ServiceLoadingRoutine(). This gives a test a moment in which the manager exists but is not yet
// registered.
class LoadableManager : public ALoadableServiceManager<LoadableManager> {
public:
    static void Describe(TypeBuilder<LoadableManager>& type) { type.Base<ALoadableServiceManager<LoadableManager>>(); }
    Routine Run() { co_await LoadingRoutine(); }

protected:
    Routine ServiceLoadingRoutine() override { co_await NextFrame(); }
};

// Switches itself off inside its own call, so the set of active handlers changes while it is being
// called. The log is held by reference and must outlive the handler.
class EndOfFrameLogger : public AEndOfFrameHandler, public virtual AnyObject {
public:
    EndOfFrameLogger(std::string& log, char name) : Log(log), Name(name) {}
    void OnEndOfFrame() override {
        Log += Name;
        SetEndOfFrameCallbackEnabled(false);
    }
    std::string& Log;
    char Name;
};

struct AGameTest : testing::Test {
    // Must stay before Game: members are initialized in the order of their declaration, and the
    // initializer of Game already creates a scene object.
    TestWorld World;
    DefaultGame& Game = SceneObject::Make("Game").Add<DefaultGame>();
};

TEST_F(AGameTest, FindsServicesByTypeAndNotifiesThoseWhoWaitForThem) {
    std::string log;
    AGame::WhenService<IWallet>().Then([&](Ref<IWallet> wallet) {
        // A lookup must find the service while the callback is still running, hence "found" in the
        // expected log.
        const bool isRegistered = AGame::Service<IWallet>() == wallet.Get();
        log += "first" + std::to_string(wallet->Gold()) + (isRegistered ? "found " : "missing ");
    });
    AGame::AddOnServiceCallback<IWallet>([&](Ref<IWallet>) { log += "second "; });
    const Callback<void(Ref<IWallet>)> removedCallback([&](Ref<IWallet>) { log += "never"; });
    AGame::AddOnServiceCallback<IWallet>(removedCallback);
    AGame::RemoveOnServiceCallback<IWallet>(removedCallback);
    EXPECT_EQ(AGame::Service<IWallet>(), nullptr);

    Wallet& wallet = SceneObject::Make("Wallet").Add<Wallet>();
    EXPECT_EQ(log, "first5found second ");
    EXPECT_FALSE(AGame::WhenService<IWallet>().IsPending());

    // The newer wallet takes over the IWallet entry. Unregistering or destroying the older one
    // afterwards must leave that entry alone.
    Wallet& newer = SceneObject::Make("Newer").Add<Wallet>();
    EXPECT_EQ(AGame::Service<IWallet>(), &newer);
    World.RunFrame();
    EXPECT_EQ(wallet.UpdateCount, 0) << "a service that was replaced gets no updates";
    EXPECT_EQ(newer.UpdateCount, 1);
    EXPECT_FALSE(AGame::UnregisterService<IWallet>(Value(&wallet)));
    DestroyNow(&wallet);
    EXPECT_TRUE(AGame::IsServiceRegisteredWith<IWallet>(Value(&newer)));
    DestroyNow(&newer);
    EXPECT_FALSE(AGame::IsServiceRegistered<IWallet>());
    EXPECT_TRUE(AGame::WhenService<IWallet>().IsPending());
}

TEST_F(AGameTest, ANullServiceIsRefusedAndAWrongClassIsNotFound) {
    try {
        AGame::RegisterService<IWallet>(Value());
        FAIL();
    } catch (const ArgumentNullError& error) {
        EXPECT_STREQ(error.what(), "[AGame] RegisterService<<b>IWallet</b>> - Service is null");
    }
    // Game is not an IWallet. The registration is accepted all the same, but a lookup then gives
    // null and RequiredService() throws.
    AGame::RegisterService<IWallet>(Value(&Game));
    EXPECT_TRUE(AGame::IsServiceRegistered<IWallet>());
    EXPECT_EQ(AGame::Service<IWallet>(), nullptr);
    EXPECT_THROW(AGame::RequiredService<IWallet>(), NullReferenceError);
}

TEST_F(AGameTest, AnExceptionInAServiceCallbackDoesNotAffectOthers) {
    int calls = 0;
    AGame::WhenService<IWallet>().Then([](Ref<IWallet>) { throw Error("error in callback"); });
    AGame::WhenService<IWallet>().Then([&](Ref<IWallet>) { ++calls; });
    Wallet& wallet = SceneObject::Make("Wallet").Add<Wallet>();
    // The wallet has registered itself already, so this is a second registration of the same
    // object; the waiting callback must still have run just once.
    AGame::RegisterService<IWallet>(Value(&wallet));
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(AGame::IsServiceRegistered<IWallet>());
    EXPECT_TRUE(World.HasLogged("error in callback"));
    World.ConsumeWarnings();
}

TEST_F(AGameTest, AnExceptionInAnUpdateOrActionDoesNotAffectOthers) {
    Wallet& bad = SceneObject::Make("Bad").Add<Wallet>();
    Wallet& good = SceneObject::Make("Good").Add<Wallet>();
    // Good has replaced Bad as IWallet, and a replaced service gets no updates. Registering Bad
    // under its own class as well keeps it among the updated services.
    AGame::RegisterService<Wallet>(Value(&bad));
    bad.ThrowsOnUpdate = true;
    int actions = 0;
    AGame::CallOnMainThread([] { throw Error("action"); });
    AGame::CallOnMainThread([&] { ++actions; });
    World.RunFrame();
    EXPECT_EQ(bad.UpdateCount, 1);
    EXPECT_EQ(good.UpdateCount, 1);
    EXPECT_EQ(actions, 1);
    // One comes from the update and one from the action.
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
}

TEST_F(AGameTest, RunsActionsOfOtherThreadsInTheNextFrame) {
    std::string log;
    std::thread([&] {
        AGame::CallOnMainThread([&] {
            log += "1";
            AGame::CallOnMainThread([&] { log += "2"; });
        });
    }).join();
    // Thanks to join() the action is queued before the frame starts. An action that is queued by a
    // running action waits for the frame after it.
    World.RunFrame();
    EXPECT_EQ(log, "1");
    World.RunFrame();
    EXPECT_EQ(log, "12");
}

TEST_F(AGameTest, CallsEveryActiveHandlerAtTheEndOfTheFrame) {
    std::string log;
    const auto handlerA = std::make_shared<EndOfFrameLogger>(log, 'a'), handlerB = std::make_shared<EndOfFrameLogger>(log, 'b');
    // The types int and float serve here only as two different keys for the handlers.
    AGame::RegisterService<int>(Value(handlerA));
    AGame::RegisterService<float>(Value(handlerB));
    const Callback<void()> callback([&] {
        log += "1";
        // A callback added while the callbacks run is still called in the same frame.
        AGame::AddEOFCallback([&] { log += "!"; });
        EXPECT_FALSE(AGame::RemoveEOFCallback([] {}));
    });
    AGame::AddEOFCallback([] { throw Error("end"); });
    AGame::AddEOFCallback(callback);
    // Adding an equal callback again has no effect, so "1" appears once per frame in the log.
    AGame::AddEOFCallback(callback);
    World.RunFrame();
    EXPECT_EQ(log, "ab1!") << "a handler that disables itself during its call must not make others be skipped";
    World.RunFrame();
    EXPECT_EQ(log, "ab1!");
    handlerA->SetEndOfFrameCallbackEnabled(true);
    AGame::AddEOFCallback(callback);
    World.RunFrame();
    EXPECT_EQ(log, "ab1!a1!");
}

TEST(HookList, AHandlerCanReuseTheAddressOfADestroyedOne) {
    struct Handler {
        int Calls = 0;
    } handler;
    TestWorld world;
    HookList<Handler> list;
    SceneObject& destroyedOwner = SceneObject::Make("Dead");
    list.Add(&handler, Value(&destroyedOwner));
    DestroyNow(&destroyedOwner);
    // The address is still in the list with an owner that is gone. That old entry must neither
    // block the new one nor cause a second call, and a single Remove() must leave the list empty.
    list.Add(&handler, Value(&SceneObject::Make("New")));
    EXPECT_TRUE(list.Contains(&handler));
    list.CallEach([](Handler& called) { ++called.Calls; });
    EXPECT_EQ(handler.Calls, 1);
    list.Remove(&handler);
    EXPECT_TRUE(list.IsEmpty());
}

TEST_F(AGameTest, ALoadableManagerIsRegisteredWhenItsLoadingRoutineHasEnded) {
    LoadableManager& manager = SceneObject::Make("Loaded").Add<LoadableManager>();
    bool isRegistered = false;
    AGame::WhenService<LoadableManager>().Then([&](Ref<LoadableManager>) { isRegistered = true; });
    manager.StartRoutine(manager.Run());
    EXPECT_EQ(manager.GetTransform().Parent(), &Game.GetTransform());
    EXPECT_FALSE(isRegistered);
    EXPECT_EQ(manager.GetLoadingProgress(), 0);
    World.RunFrame();
    EXPECT_TRUE(isRegistered);
    EXPECT_EQ(manager.GetLoadingProgress(), 1);
}

TEST_F(AGameTest, ReturnsNoServiceAfterItWasDestroyed) {
    SceneObject::Make("Wallet").Add<Wallet>();
    SceneObject::Make("Second").Add<DefaultGame>();
    World.RunFrame();
    EXPECT_EQ(AGame::Instance(), &Game) << "a second root object is removed and changes nothing";
    EXPECT_TRUE(AGame::HasInstance());
    DestroyNow(&Game.GetSceneObject());
    EXPECT_FALSE(AGame::HasInstance());
    // With no game left, a null service is ignored instead of causing an ArgumentNullError. Game
    // refers to a destroyed object from here on and must not be used.
    EXPECT_NO_THROW(AGame::RegisterService<IWallet>(Value()));
    EXPECT_EQ(AGame::Service<IWallet>(), nullptr);
    EXPECT_TRUE(AGame::WhenService<IWallet>().IsPending());
}

}  // namespace
