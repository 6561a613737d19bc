// Lets a scripted player play the game in a hidden window and saves pictures in build/pictures/. With arguments, the program shows the
// given section, world, weapon or window instead (Trial.h). The game saves in build/, so your own progress does not change.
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
#include "tools/play/Player.h"
#include "tools/play/Trial.h"

using namespace Engine;

namespace {
using Clock = std::chrono::steady_clock;
double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }
}  // namespace

static void RemoveOldPictures(const std::filesystem::path& folder) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = entry.path().filename().string();
        if (name.starts_with("Play") || name.starts_with("Trial")) std::filesystem::remove(entry.path(), error);
    }
}

static HostSetup Setup() {
    return {.ProductName = std::string(BuildSettings::ProductName),
            .CompanyName = std::string(BuildSettings::CompanyName),
            .Identifier = std::string(BuildSettings::Identifier),
            .Version = std::string(BuildSettings::Version),
            .Display = HostDisplay::Hidden,
            .Width = 720,
            .Height = 1280};
}

// Runs the game until `isDone` returns true, the game quits or the time limit is reached. The game runs as fast as the machine allows,
// except while the player needs real time. `isDone` receives the real seconds since the start.
template <class PlayerType, class IsDone> static void Play(Host& host, PlayerType& player, double timeLimit, IsDone isDone) {
    constexpr double FrameSeconds = 1 / 60.0;
    const Clock::time_point start = Clock::now();
    double lastFrameTime = 0;
    while (!host.HasQuit() && lastFrameTime < timeLimit && !isDone(lastFrameTime)) {
        const double now = SecondsSince(start);
        const double elapsed = now - lastFrameTime;
        lastFrameTime = now;
        host.Step(player.NeedsRealTime() ? elapsed : FrameSeconds);
        player.AfterFrame(Time::UnscaledNow());
    }
}

int main(int count, char** arguments) {
    const Clock::time_point start = Clock::now();
    const std::filesystem::path build = ProgramFolder().parent_path(), pictures = build / "pictures";
    const bool isTrial = count > 1;
    const std::filesystem::path saves = build / (isTrial ? "trial" : "play");
    setenv("XDG_DATA_HOME", saves.c_str(), 1);
    std::filesystem::remove_all(saves);  // so that each run begins as a new player
    RemoveOldPictures(pictures);
    Kelmar::RegisterGame();
    int errorCount = 0;
    try {
        const Trial::Options options = Trial::ParseArguments(count, arguments);
        Host host(Setup(), [](double realSeconds) { Loop::Step(realSeconds); });
        Log::AddListener([&](const LogEntry& entry) {
            if (entry.Type == LogType::Error || entry.Type == LogType::Exception) ++errorCount;
        });
        if (isTrial) {
            Trial trial(options, pictures);
            Loop::Start("Scenes/Start");
            const double timeLimit = 60 + 10 * options.Seconds;  // in real time, which includes loading
            Play(host, trial, timeLimit, [&](double) { return trial.IsDone(Time::UnscaledNow()); });
            trial.SaveStrip();
        } else {
            constexpr double TimeLimit = 240, ShortestRun = 10;
            Content::AddFolder("test_content");  // contains the screen "Small", which the player also opens
            Loop::Start("Scenes/Start");
            Player player(host, pictures);
            Play(host, player, TimeLimit, [&](double realSeconds) {
                const bool hasFailed = player.HasNoScreen() || player.IsStuck(Time::UnscaledNow());
                return hasFailed || (realSeconds >= ShortestRun && player.IsDone());
            });
            errorCount += player.PrintAndCountErrors();
        }
        Application::Quit();
        while (!host.HasQuit()) host.Step(1 / 60.0);
    } catch (const std::exception& error) {
        std::printf("The game ended early: %s\n", error.what());
        return 1;
    }
    std::printf("Finished after %.1f s with %d errors. The pictures are in build/pictures/.\n", SecondsSince(start), errorCount);
    return errorCount == 0 ? 0 : 1;
}
