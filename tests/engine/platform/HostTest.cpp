#include "engine/platform/Host.h"

#include <gtest/gtest.h>

#include <csignal>

#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "tests/support/TestWorld.h"

namespace Engine {
namespace {

// Logs the calls that a game receives from its host, with one word for each call.
class HostTest : public testing::Test, public RefTarget {
protected:
    HostTest() : Game({.Display = HostDisplay::None}, {this, [this](double seconds) { Frame(seconds); }}) {
        Application::SignalPaused().AddListener({this, [this](bool paused) { Log += paused ? "pause " : "resume "; }});
        Application::SignalQuitting().AddListener({this, [this] { Log += "quit "; }});
    }

    void Frame(double seconds) {
        Log += "frame ";
        FrameSeconds = seconds;
        if (OnFrame) OnFrame();
    }
    std::string ConsumeLog() { return std::exchange(Log, {}); }

    TestWorld World;
    std::string Log;
    double FrameSeconds = 0;
    Callback<void()> OnFrame;
    Host Game;
};

TEST_F(HostTest, SleepsInTheBackgroundAndSkipsThisTimeWhenItReturns) {
    Game.Step(0.25);
    EXPECT_EQ(ConsumeLog(), "frame ");
    EXPECT_EQ(FrameSeconds, 0.25);

    Game.SetMinimized(true);
    Game.Step(0.25);
    Game.Step(0.25);  // runs no frame, because the game sleeps now
    EXPECT_EQ(ConsumeLog(), "pause frame ");

    Application::SetTargetFrameRate(50);
    Game.SetMinimized(false);
    Game.Step(3600);
    EXPECT_EQ(ConsumeLog(), "resume frame ");
    EXPECT_EQ(FrameSeconds, 0.02);

    Application::SetRunsInBackground(true);
    Game.SetMinimized(true);
    Game.Step(0.25);
    Game.Step(0.25);
    EXPECT_EQ(ConsumeLog(), "pause frame frame ");
}

TEST_F(HostTest, QuittingRunsOneMorePausedFrame) {
    OnFrame = [] { Application::Quit(); };
    Game.Step(0.1);
    EXPECT_EQ(ConsumeLog(), "frame ");
    EXPECT_FALSE(Game.HasQuit());
    Game.Step(0.1);
    EXPECT_EQ(ConsumeLog(), "pause frame quit ");
    EXPECT_TRUE(Game.HasQuit());
    Game.Step(0.1);
    EXPECT_EQ(ConsumeLog(), "");
}

TEST_F(HostTest, QuittingWhileAsleepPausesOnlyOnce) {
    Game.SetMinimized(true);
    Game.Step(0.1);
    Application::Quit();
    Game.Run();
    EXPECT_EQ(ConsumeLog(), "pause frame frame quit ");
}

TEST_F(HostTest, ClosingTheTerminalQuits) {
    OnFrame = [] { std::raise(SIGHUP); };
    const auto previousHandler = std::signal(SIGHUP, SIG_DFL);  // nohup makes a program ignore this signal, so the default is restored
    Game.Run();
    std::signal(SIGHUP, previousHandler);
    EXPECT_EQ(ConsumeLog(), "frame pause frame quit ");
}

TEST_F(HostTest, KeepsRunningWithoutItsTerminalIfStartedWithNohup) {
    OnFrame = [frameCount = 0]() mutable {
        ++frameCount;
        if (frameCount == 1)
            std::raise(SIGHUP);
        else
            Application::Quit();
    };
    const auto previousHandler = std::signal(SIGHUP, SIG_IGN);  // as nohup does
    Game.Run();
    std::signal(SIGHUP, previousHandler);
    EXPECT_EQ(ConsumeLog(), "frame frame pause frame quit ");
}

TEST_F(HostTest, SkipWaitForNextFrameStartsTheNextFrameImmediately) {
    Application::SetTargetFrameRate(1);
    double elapsedSeconds = 0;
    OnFrame = [this, &elapsedSeconds, frameCount = 0]() mutable {
        if (frameCount > 0) elapsedSeconds += FrameSeconds;
        ++frameCount;
        if (frameCount < 20)
            Application::SkipWaitForNextFrame();
        else
            Application::Quit();
    };
    Game.Run();
    EXPECT_LT(elapsedSeconds, 10) << "with waiting, it would take 19 seconds";
}

TEST_F(HostTest, AnExceptionInAListenerDoesNotPreventQuitting) {
    Application::SignalQuitting().AddListener([] { throw Error("full disk"); });
    OnFrame = [] { throw Error("no luck"); };
    Application::Quit();
    Game.Step(0.1);
    EXPECT_EQ(ConsumeLog(), "pause frame quit ");
    EXPECT_TRUE(Game.HasQuit());
}

TEST(Host, LogsThatThereIsNoNetwork) {
    for (const bool isReachable : {true, false}) {
        TestWorld world;
        SetNetworkReachable(isReachable);
        Host host({.Display = HostDisplay::None}, {});
        host.Step(0.1);
        EXPECT_EQ(world.HasLogged("There is no network"), !isReachable);
        EXPECT_TRUE(world.ConsumeWarnings().empty());
    }
}

TEST_F(HostTest, TheBackKeyIsReportedForOneFrame) {
    std::string frames;  // one word for each frame
    OnFrame = [&frames] {
        const bool isPressed = Application::IsBackKeyPressed(), isReleased = Application::IsBackKeyReleased();
        if (isPressed && isReleased)
            frames += "both ";
        else if (isPressed)
            frames += "down ";
        else if (isReleased)
            frames += "up ";
        else
            frames += "- ";
    };
    Game.SetBackKeyDown(true);
    Game.Step(0.1);
    Game.SetBackKeyDown(true);  // the system repeats the event while the key is held
    Game.Step(0.1);
    Game.SetBackKeyDown(false);
    Game.Step(0.1);
    Game.SetBackKeyDown(true);
    Game.SetBackKeyDown(false);
    Game.Step(0.1);
    Game.Step(0.1);
    EXPECT_EQ(frames, "down - up both - ");
}

}  // namespace
}  // namespace Engine
