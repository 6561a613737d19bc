#include "engine/platform/Host.h"

#include <gtest/gtest.h>

#include <csignal>

#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "tests/support/TestWorld.h"

namespace Engine {
namespace {

// Writes down what the game would hear, one word for each call.
class HostTest : public testing::Test, public RefTarget {
protected:
    HostTest() : Game({.Display = HostDisplay::None}, {this, [this](double seconds) { Frame(seconds); }}) {
        Application::SignalPaused().AddListener({this, [this](bool paused) { Heard += paused ? "pause " : "back "; }});
        Application::SignalQuitting().AddListener({this, [this] { Heard += "quit "; }});
    }

    void Frame(double seconds) {
        Heard += "frame ";
        Seconds = seconds;
        if (InFrame) InFrame();
    }
    std::string Take() { return std::exchange(Heard, {}); }

    TestWorld World;
    std::string Heard;
    double Seconds = 0;
    Callback<void()> InFrame;
    Host Game;
};

TEST_F(HostTest, SleepsInTheBackgroundAndComesBackWithoutTheAbsence) {
    Game.Step(0.25);
    EXPECT_EQ(Take(), "frame ");
    EXPECT_EQ(Seconds, 0.25);

    Game.SetMinimized(true);
    Game.Step(0.25);
    Game.Step(0.25);  // asleep
    EXPECT_EQ(Take(), "pause frame ");

    Application::SetTargetFrameRate(50);
    Game.SetMinimized(false);
    Game.Step(3600);
    EXPECT_EQ(Take(), "back frame ");
    EXPECT_EQ(Seconds, 0.02);

    Application::SetRunsInBackground(true);
    Game.SetMinimized(true);
    Game.Step(0.25);
    Game.Step(0.25);
    EXPECT_EQ(Take(), "pause frame frame ");
}

TEST_F(HostTest, QuittingGivesTheGameOneMoreFrameAsOnAPhone) {
    InFrame = [] { Application::Quit(); };
    Game.Step(0.1);
    EXPECT_EQ(Take(), "frame ");
    EXPECT_FALSE(Game.HasQuit());
    Game.Step(0.1);
    EXPECT_EQ(Take(), "pause frame quit ");
    EXPECT_TRUE(Game.HasQuit());
    Game.Step(0.1);
    EXPECT_EQ(Take(), "");
}

TEST_F(HostTest, QuittingWhileAsleepPausesOnlyOnce) {
    Game.SetMinimized(true);
    Game.Step(0.1);
    Application::Quit();
    Game.Run();
    EXPECT_EQ(Take(), "pause frame frame quit ");
}

TEST_F(HostTest, ClosingTheTerminalQuits) {
    InFrame = [] { std::raise(SIGHUP); };
    const auto before = std::signal(SIGHUP, SIG_DFL);  // it may be ignored: nohup scripts/test
    Game.Run();
    std::signal(SIGHUP, before);
    EXPECT_EQ(Take(), "frame pause frame quit ");
}

TEST_F(HostTest, OutlivesTheTerminalWhenStartedSo) {
    InFrame = [frames = 0]() mutable { ++frames == 1 ? void(std::raise(SIGHUP)) : Application::Quit(); };
    const auto before = std::signal(SIGHUP, SIG_IGN);
    Game.Run();
    std::signal(SIGHUP, before);
    EXPECT_EQ(Take(), "frame frame pause frame quit ");
}

TEST_F(HostTest, ShortFramesFollowAtOnceWhenHurried) {
    Application::SetTargetFrameRate(1);
    double passed = 0;
    InFrame = [this, &passed, frames = 0]() mutable {
        if (frames++ > 0) passed += Seconds;
        frames < 20 ? Application::SkipWaitForNextFrame() : Application::Quit();
    };
    Game.Run();
    EXPECT_LT(passed, 10) << "and not 19 seconds";
}

TEST_F(HostTest, AListenerThatFailsHoldsNobodyUp) {
    Application::SignalQuitting().AddListener([] { throw Error("full disk"); });
    InFrame = [] { throw Error("no luck"); };
    Application::Quit();
    Game.Step(0.1);
    EXPECT_EQ(Take(), "pause frame quit ");
    EXPECT_TRUE(Game.HasQuit());
}

TEST(Host, OneLineSaysThatThereIsNoNetwork) {
    for (const bool isReachable : {true, false}) {
        TestWorld world;
        SetNetworkReachable(isReachable);
        Host host({.Display = HostDisplay::None}, {});
        host.Step(0.1);
        EXPECT_EQ(world.HasLogged("There is no network"), !isReachable);
        EXPECT_TRUE(world.ConsumeWarnings().empty());
    }
}

TEST_F(HostTest, TheBackKeyCountsForOneFrame) {
    std::string seen;
    InFrame = [&seen] {
        seen += Application::IsBackKeyPressed()    ? Application::IsBackKeyReleased() ? "both " : "down "
                : Application::IsBackKeyReleased() ? "up "
                                                   : "- ";
    };
    Game.SetBackKeyDown(true);
    Game.Step(0.1);
    Game.SetBackKeyDown(true);  // repeats while it is held
    Game.Step(0.1);
    Game.SetBackKeyDown(false);
    Game.Step(0.1);
    Game.SetBackKeyDown(true);
    Game.SetBackKeyDown(false);
    Game.Step(0.1);
    Game.Step(0.1);
    EXPECT_EQ(seen, "down - up both - ");
}

}  // namespace
}  // namespace Engine
