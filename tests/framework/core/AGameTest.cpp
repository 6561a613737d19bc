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
        ++DisplayUpdates;
        if (Fails) throw Error("update");
    }
    void OnApplicationPause(bool isPaused) override { Pauses += isPaused ? 'p' : 'r'; }
    bool Fails = false;
    int DisplayUpdates = 0;
    std::string Pauses;
};

class Loaded : public ALoadableServiceManager<Loaded> {
public:
    static void Describe(TypeBuilder<Loaded>& type) { type.Base<ALoadableServiceManager<Loaded>>(); }
    Routine Run() { co_await LoadingRoutine(); }

protected:
    Routine ServiceLoadingRoutine() override { co_await NextFrame(); }
};

class Ending : public AEndOfFrameHandler, public virtual AnyObject {
public:
    explicit Ending(std::string& log, char name) : Log(log), Name(name) {}
    void OnEndOfFrame() override {
        Log += Name;
        SetEndOfFrameCallbackEnabled(false);
    }
    std::string& Log;
    char Name;
};

struct AGameTest : testing::Test {
    TestWorld World;
    DefaultGame& Game = SceneObject::Make("Game").Add<DefaultGame>();
};

TEST_F(AGameTest, FindsServicesByTypeAndKeepsPromises) {
    std::string log;
    AGame::WhenService<IWallet>().Then([&](Ref<IWallet> wallet) {
        log += "first" + std::to_string(wallet->Gold()) + (AGame::Service<IWallet>() == wallet.Get() ? "found " : "missing ");
    });
    AGame::AddOnServiceCallback<IWallet>([&](Ref<IWallet>) { log += "second "; });
    const Callback<void(Ref<IWallet>)> removed([&](Ref<IWallet>) { log += "never"; });
    AGame::AddOnServiceCallback<IWallet>(removed);
    AGame::RemoveOnServiceCallback<IWallet>(removed);
    EXPECT_EQ(AGame::Service<IWallet>(), nullptr);

    Wallet& wallet = SceneObject::Make("Wallet").Add<Wallet>();
    EXPECT_EQ(log, "first5found second ");
    EXPECT_FALSE(AGame::WhenService<IWallet>().IsPending());

    Wallet& newer = SceneObject::Make("Newer").Add<Wallet>();
    EXPECT_EQ(AGame::Service<IWallet>(), &newer);
    World.RunFrame();
    EXPECT_EQ(wallet.DisplayUpdates, 0) << "the replaced one has lost its hooks";
    EXPECT_EQ(newer.DisplayUpdates, 1);
    EXPECT_FALSE(AGame::UnregisterService<IWallet>(Value(&wallet)));
    DestroyNow(&wallet);
    EXPECT_TRUE(AGame::IsServiceRegisteredWith<IWallet>(Value(&newer)));
    DestroyNow(&newer);
    EXPECT_FALSE(AGame::IsServiceRegistered<IWallet>());
    EXPECT_TRUE(AGame::WhenService<IWallet>().IsPending());
}

TEST_F(AGameTest, RefusesNothingAndWrongClasses) {
    try {
        AGame::RegisterService<IWallet>(Value());
        FAIL();
    } catch (const ArgumentNullError& error) {
        EXPECT_STREQ(error.what(), "[AGame] RegisterService<<b>IWallet</b>> - Service is null");
    }
    AGame::RegisterService<IWallet>(Value(&Game));
    EXPECT_TRUE(AGame::IsServiceRegistered<IWallet>());
    EXPECT_EQ(AGame::Service<IWallet>(), nullptr);
    EXPECT_THROW(AGame::RequiredService<IWallet>(), NullReferenceError);
}

TEST_F(AGameTest, OneFailingWaiterHarmsNoOther) {
    int calls = 0;
    AGame::WhenService<IWallet>().Then([](Ref<IWallet>) { throw Error("waiter"); });
    AGame::WhenService<IWallet>().Then([&](Ref<IWallet>) { ++calls; });
    Wallet& wallet = SceneObject::Make("Wallet").Add<Wallet>();
    AGame::RegisterService<IWallet>(Value(&wallet));
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(AGame::IsServiceRegistered<IWallet>());
    EXPECT_TRUE(World.HasLogged("waiter"));
    World.ConsumeWarnings();
}

TEST_F(AGameTest, OneFailingHandlerHarmsNoOther) {
    Wallet& bad = SceneObject::Make("Bad").Add<Wallet>();
    Wallet& good = SceneObject::Make("Good").Add<Wallet>();
    AGame::RegisterService<Wallet>(Value(&bad));
    bad.Fails = true;
    int actions = 0;
    AGame::CallOnMainThread([] { throw Error("action"); });
    AGame::CallOnMainThread([&] { ++actions; });
    World.RunFrame();
    EXPECT_EQ(bad.DisplayUpdates, 1);
    EXPECT_EQ(good.DisplayUpdates, 1);
    EXPECT_EQ(actions, 1);
    EXPECT_EQ(World.ConsumeWarnings().size(), 2u);
}

TEST_F(AGameTest, RunsActionsOfOtherThreadsInTheNextPass) {
    std::string log;
    std::thread([&] {
        AGame::CallOnMainThread([&] {
            log += "1";
            AGame::CallOnMainThread([&] { log += "2"; });
        });
    }).join();
    World.RunFrame();
    EXPECT_EQ(log, "1");
    World.RunFrame();
    EXPECT_EQ(log, "12");
}

TEST_F(AGameTest, CallsEveryActiveHandlerAtTheEndOfTheFrame) {
    std::string log;
    const auto a = std::make_shared<Ending>(log, 'a'), b = std::make_shared<Ending>(log, 'b');
    AGame::RegisterService<int>(Value(a));
    AGame::RegisterService<float>(Value(b));
    const Callback<void()> once([&] {
        log += "1";
        AGame::AddEOFCallback([&] { log += "!"; });
        EXPECT_FALSE(AGame::RemoveEOFCallback([] {}));
    });
    AGame::AddEOFCallback([] { throw Error("end"); });
    AGame::AddEOFCallback(once);
    AGame::AddEOFCallback(once);
    World.RunFrame();
    EXPECT_EQ(log, "ab1!") << "one that leaves in its own call makes nobody be skipped";
    World.RunFrame();
    EXPECT_EQ(log, "ab1!");
    a->SetEndOfFrameCallbackEnabled(true);
    AGame::AddEOFCallback(once);
    World.RunFrame();
    EXPECT_EQ(log, "ab1!a1!");
}

TEST(HookList, ANewHandlerMayLieWhereADeadOneLay) {
    struct Handler {
        int Calls = 0;
    } handler;
    TestWorld world;
    HookList<Handler> list;
    SceneObject& dead = SceneObject::Make("Dead");
    list.Add(&handler, Value(&dead));
    DestroyNow(&dead);
    list.Add(&handler, Value(&SceneObject::Make("New")));
    EXPECT_TRUE(list.Contains(&handler));
    list.CallEach([](Handler& each) { ++each.Calls; });
    EXPECT_EQ(handler.Calls, 1);
    list.Remove(&handler);
    EXPECT_TRUE(list.IsEmpty());
}

TEST_F(AGameTest, ALoadableManagerRegistersWhenItsRoutineHasEnded) {
    Loaded& manager = SceneObject::Make("Loaded").Add<Loaded>();
    bool isThere = false;
    AGame::WhenService<Loaded>().Then([&](Ref<Loaded>) { isThere = true; });
    manager.StartRoutine(manager.Run());
    EXPECT_EQ(manager.GetTransform().Parent(), &Game.GetTransform());
    EXPECT_FALSE(isThere);
    EXPECT_EQ(manager.GetLoadingProgress(), 0);
    World.RunFrame();
    EXPECT_TRUE(isThere);
    EXPECT_EQ(manager.GetLoadingProgress(), 1);
}

TEST_F(AGameTest, AnswersNothingOnceItIsDestroyed) {
    SceneObject::Make("Wallet").Add<Wallet>();
    SceneObject::Make("Second").Add<DefaultGame>();
    World.RunFrame();
    EXPECT_EQ(AGame::Instance(), &Game) << "a second root goes and touches nothing";
    EXPECT_TRUE(AGame::HasInstance());
    DestroyNow(&Game.GetSceneObject());
    EXPECT_FALSE(AGame::HasInstance());
    EXPECT_NO_THROW(AGame::RegisterService<IWallet>(Value()));
    EXPECT_EQ(AGame::Service<IWallet>(), nullptr);
    EXPECT_TRUE(AGame::WhenService<IWallet>().IsPending());
}

}  // namespace
