// Plays the game hidden: taps by itself, keeps saves of its own in build/ and leaves pictures in build/pictures/.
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
double Since(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }
}  // namespace

// The pictures of earlier plays would be taken for new ones.
static void RemovePictures(const std::filesystem::path& folder) {
    std::error_code error;
    for (const auto& each : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = each.path().filename().string();
        if (name.starts_with("Play") || name.starts_with("Trial")) std::filesystem::remove(each.path(), error);
    }
}

static HostSetup Setup() {
    return {.ProductName = std::string(BuildSettings::ProductName),
            .CompanyName = std::string(BuildSettings::CompanyName),
            .Identifier = std::string(BuildSettings::Identifier),
            .Version = std::string(BuildSettings::Version),
            .Display = HostDisplay::Hidden,
            .Width = 720,
            .Height = 1280};  // as the pictures
}

// What is loaded needs its time, and what takes long to draw gets few frames; else the game runs as fast as the machine can. Limit: in
// seconds.
template <class Someone, class IsDone> static void Play(Host& host, Someone& someone, double limit, IsDone isDone) {
    const Clock::time_point start = Clock::now();
    double last = 0;
    while (!host.HasQuit() && last < limit && !isDone(last)) {
        const double now = Since(start), passed = now - std::exchange(last, now);
        host.Step(someone.KeepsRealTime() ? passed : 1 / 60.0);
        someone.AfterFrame(Time::UnscaledNow());
    }
}

int main(int count, char** words) {
    const Clock::time_point start = Clock::now();
    const std::filesystem::path build = ProgramFolder().parent_path(), pictures = build / "pictures";
    const bool isTrial = count > 1;
    const std::filesystem::path saves = build / (isTrial ? "trial" : "play");
    setenv("XDG_DATA_HOME", saves.c_str(), 1);
    std::filesystem::remove_all(saves);  // each play is a new player's, so that it goes as the one before
    RemovePictures(pictures);
    Kelmar::RegisterGame();
    int faults = 0;
    try {
        const Trial::Wishes wishes = Trial::Read(count, words);
        Host host(Setup(), [](double realSeconds) { Loop::Step(realSeconds); });
        Log::AddListener([&](const LogEntry& entry) { faults += entry.Type == LogType::Error || entry.Type == LogType::Exception; });
        if (isTrial) {
            Trial trial(wishes, pictures);
            Loop::Start("Scenes/Start");
            Play(host, trial, 60 + 10 * wishes.Seconds, [&](double) { return trial.IsDone(Time::UnscaledNow()); });
            trial.Finish();
        } else {
            Content::AddFolder("test_content");  // another screen to change to
            Loop::Start("Scenes/Start");
            Player player(host, pictures);
            Play(host, player, 240, [&](double seconds) {
                return player.HasNoScreen() || player.IsStuck(Time::UnscaledNow()) || (seconds >= 10 && player.IsDone());
            });
            faults += player.Finish();
        }
        Application::Quit();
        while (!host.HasQuit()) host.Step(1 / 60.0);
    } catch (const std::exception& error) {
        std::printf("The play ended early: %s\n", error.what());
        return 1;
    }
    std::printf("Played for %.1f s with %d faults; the pictures lie in %s.\n", Since(start), faults, "build/pictures/");
    return faults == 0 ? 0 : 1;
}
