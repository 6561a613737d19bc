// Damages the game's content, one file at a time, and plays a little with each: damage [HOW MANY] [FIRST SEED]. It tells every damage that
// ends in a crash or a hang, and every start that waits without a word about the file. A seed always makes the same damage.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "engine/content/Content.h"
#include "engine/core/Guarded.h"
#include "engine/platform/Files.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/scene/Loop.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "tests/support/AnyMachine.h"
#include "tests/support/Consent.h"
#include "tests/support/TestWorld.h"
#include "tools/damage/Damage.h"

using namespace Engine;
namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

namespace {

enum Outcome { Played, NoStart };

// In a process of its own, whose program file stands beside the damaged content.
Outcome PlayALittle() {
    const AnyMachine machine;
    TestWorld world(TestWorld::Content::Shipped);
    AgreeToEverything();
    Loop::Start("Scenes/Start");
    using Kelmar::KelmarGame;
    const auto isSettled = [] {
        auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->ActiveSceneController();
    };
    const Clock::time_point latest = Clock::now() + std::chrono::seconds(8);
    while (!isSettled() && Clock::now() < latest) world.StepUntil([&] { return isSettled() || Clock::now() > latest; }, 0.001);
    if (!isSettled()) return NoStart;
    world.Step(1);
    for (const char* screen : {"Outfits", "Weapons", "Colors", "Level"}) {
        Guarded([&] { KelmarGame::ScreenMgr()->ChangeScreen(screen); });
        world.StepUntil(isSettled);
        world.Step(0.3);
    }
    if (auto* windows = KelmarGame::WindowMgr())
        for (const auto& definition : Content::LoadAll<Orvik::View::Window::WindowDefinition>()) {
            Guarded([&] {
                const auto window = windows->OpenWindowOnRoot(definition);
                world.Step(0.3);
                if (window) windows->CloseWindowImmediately(window);
            });
        }
    world.Step(1);
    return Played;
}

void PlaceContent(const fs::path& from, const fs::path& to) {  // links: only one file differs
    for (const auto& each : fs::recursive_directory_iterator(from)) {
        const fs::path place = to / each.path().lexically_relative(from);
        if (each.is_directory())
            fs::create_directories(place);
        else
            fs::create_symlink(each.path(), place);
    }
}

int Run(const fs::path& program, const fs::path& log) {  // as wait tells it
    const pid_t child = fork();
    if (child == 0) {
        if (!std::freopen(log.c_str(), "w", stderr) || !std::freopen("/dev/null", "w", stdout)) _exit(9);
        alarm(90);
        execl(program.c_str(), program.c_str(), "--play", nullptr);
        _exit(9);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return status;
}

std::string Judge(int status, const std::string& log, const std::string& file) {
    if (WIFSIGNALED(status)) return WTERMSIG(status) == SIGALRM ? "HANG" : "CRASH";
    if (WEXITSTATUS(status) == Played) return "played";
    if (WEXITSTATUS(status) != NoStart) return "ENDED EARLY";
    return log.find(file) == log.npos ? "WAITS WITHOUT A WORD" : "no start, but told";
}

}  // namespace

int main(int count, char** arguments) {
    if (count > 1 && std::string_view(arguments[1]) == "--play") return PlayALittle();
    const int runs = count > 1 ? std::atoi(arguments[1]) : 100, first = count > 2 ? std::atoi(arguments[2]) : 1;
    const fs::path content = fs::canonical(ProgramFolder() / "content");
    const fs::path folder = ProgramFolder() / ("damaged" + std::to_string(getpid()));
    fs::create_directories(folder / "content");
    fs::create_hard_link(ProgramFolder() / "damage", folder / "damage");
    PlaceContent(content, folder / "content");
    std::vector<fs::path> files;
    for (const auto& each : fs::recursive_directory_iterator(content))
        if (each.path().extension() == ".json") files.push_back(each.path().lexically_relative(content));
    std::sort(files.begin(), files.end());

    std::map<std::string, int> outcomes;
    for (int seed = first; seed < first + runs; ++seed) {
        std::mt19937 random(static_cast<unsigned>(seed));
        const fs::path& file = files[random() % files.size()];
        const fs::path place = folder / "content" / file;
        const std::string name = fs::path(file).replace_extension().generic_string();
        const Damage damage = MakeDamage(Files::ReadText((content / file).string()).value(), name, random);
        fs::remove(place);
        Files::WriteText(place.string(), damage.Text);
        const int status = Run(folder / "damage", folder / "log");
        const std::string log = Files::ReadText((folder / "log").string()).value_or("");
        const std::string outcome = Judge(status, log, file.generic_string());
        ++outcomes[outcome];
        if (outcome != "played") {
            std::printf("%d: %s: %s: %s\n", seed, file.c_str(), damage.What.c_str(), outcome.c_str());
            std::fflush(stdout);
        }
        fs::remove(place);
        fs::create_symlink(content / file, place);
    }
    fs::remove_all(folder);
    int faults = 0;
    for (const auto& [outcome, times] : outcomes) {
        std::printf("%4d %s\n", times, outcome.c_str());
        if (outcome != "played" && outcome != "no start, but told") faults += times;
    }
    return faults == 0 ? 0 : 1;
}
