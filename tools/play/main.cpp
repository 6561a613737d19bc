// Plays the game automatically and without a window. Keeps its own saves in build/ and writes pictures to build/pictures/.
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

// Removes the pictures of earlier runs, so that nobody mistakes them for new ones.
static void RemovePictures(const std::filesystem::path& folder) {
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
            .Height = 1280};  // the size of the pictures
}

// Runs the game until `isDone` or until `limit` seconds have elapsed: as fast as the machine allows, or in real time while the player asks
// for it.
template <class PlayerType, class IsDone> static void Play(Host& host, PlayerType& player, double limit, IsDone isDone) {
    const Clock::time_point start = Clock::now();
    double last = 0;
    while (!host.HasQuit() && last < limit && !isDone(last)) {
        const double now = SecondsSince(start), elapsed = now - std::exchange(last, now);
        host.Step(player.KeepsRealTime() ? elapsed : 1 / 60.0);
        player.AfterFrame(Time::UnscaledNow());
    }
}

int main(int count, char** arguments) {
    const Clock::time_point start = Clock::now();
    const std::filesystem::path build = ProgramFolder().parent_path(), pictures = build / "pictures";
    const bool isTrial = count > 1;
    const std::filesystem::path saves = build / (isTrial ? "trial" : "play");
    setenv("XDG_DATA_HOME", saves.c_str(), 1);
    std::filesystem::remove_all(saves);  // each run begins as a new player, so that all runs are alike
    RemovePictures(pictures);
    Kelmar::RegisterGame();
    int errors = 0;
    try {
        const Trial::Options options = Trial::ParseArguments(count, arguments);
        Host host(Setup(), [](double realSeconds) { Loop::Step(realSeconds); });
        Log::AddListener([&](const LogEntry& entry) { errors += entry.Type == LogType::Error || entry.Type == LogType::Exception; });
        if (isTrial) {
            Trial trial(options, pictures);
            Loop::Start("Scenes/Start");
            Play(host, trial, 60 + 10 * options.Seconds, [&](double) { return trial.IsDone(Time::UnscaledNow()); });
            trial.Finish();
        } else {
            Content::AddFolder("test_content");  // contains another screen to change to
            Loop::Start("Scenes/Start");
            Player player(host, pictures);
            Play(host, player, 240, [&](double seconds) {
                return player.HasNoScreen() || player.IsStuck(Time::UnscaledNow()) || (seconds >= 10 && player.IsDone());
            });
            errors += player.Finish();
        }
        Application::Quit();
        while (!host.HasQuit()) host.Step(1 / 60.0);
    } catch (const std::exception& error) {
        std::printf("The play ended early: %s\n", error.what());
        return 1;
    }
    std::printf("Played for %.1f s with %d errors; the pictures lie in %s.\n", SecondsSince(start), errors, "build/pictures/");
    return errors == 0 ? 0 : 1;
}
