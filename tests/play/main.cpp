// Plays the game hidden: taps by itself, keeps its saves beside the program and leaves pictures in build/pictures/.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <utility>

#include "BuildSettings.h"
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/scene/Loop.h"
#include "game/RegisterGame.h"
#include "tests/play/Player.h"

using namespace Engine;

namespace {
using Clock = std::chrono::steady_clock;
double Since(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }
}  // namespace

int main() {
    const Clock::time_point start = Clock::now();
    const std::filesystem::path build = ProgramFolder().parent_path();
    setenv("XDG_DATA_HOME", (build / "play").c_str(), 1);
    Kelmar::RegisterGame();
    int faults = 0;
    try {
        Host host({.ProductName = std::string(BuildSettings::ProductName),
                   .CompanyName = std::string(BuildSettings::CompanyName),
                   .Identifier = std::string(BuildSettings::Identifier),
                   .Version = std::string(BuildSettings::Version),
                   .Display = HostDisplay::Hidden,
                   .Width = 720,
                   .Height = 1280},  // as the pictures
                  [](double realSeconds) { Loop::Step(realSeconds); });
        Log::AddListener([&](const LogEntry& entry) { faults += entry.Type == LogType::Error || entry.Type == LogType::Exception; });
        Content::AddFolder("test_content");  // another screen to change to
        Loop::Start("Scenes/Start");
        Player player(host, build / "pictures");
        double last = Since(start);
        while (!host.HasQuit() && (last < 10 || (!player.IsDone() && last < 60))) {
            const double now = Since(start), passed = now - std::exchange(last, now);
            host.Step(player.IsLoading() ? passed : 1 / 60.0);  // what is loaded needs its time; then as fast as the machine can
            player.AfterFrame(Time::UnscaledNow());
        }
        faults += player.Finish();
        Application::Quit();
        while (!host.HasQuit()) host.Step(1 / 60.0);
    } catch (const std::exception& error) {
        std::printf("The play ended early: %s\n", error.what());
        return 1;
    }
    std::printf("Played for %.1f s with %d faults.\n", Since(start), faults);
    return faults == 0 ? 0 : 1;
}
