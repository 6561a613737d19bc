// Damages one content file at a time and plays the game for a short while with it: damage [NUMBER OF RUNS] [FIRST SEED]. Reports each
// damage that causes a crash or a hang, and each that stops the game from starting although the log does not name the file. The same seed
// always causes the same damage.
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
#include "engine/core/TryOrLog.h"
#include "engine/platform/Files.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/scene/Loop.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "tests/support/Consent.h"
#include "tests/support/IsolatedEnvironment.h"
#include "tests/support/TestWorld.h"
#include "tools/damage/Damage.h"

using namespace Engine;
namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

namespace {

enum Outcome { Played, NoStart };

// Runs in a separate process. Its program file lies next to the damaged content, where the game looks for it.
Outcome PlayALittle() {
    const IsolatedEnvironment machine;
    TestWorld world(TestWorld::Content::Shipped);
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    using Kelmar::KelmarGame;
    const auto isSettled = [] {
        auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->ActiveSceneController();
    };
    const Clock::time_point deadline = Clock::now() + std::chrono::seconds(8);
    while (!isSettled() && Clock::now() < deadline) world.RunUntil([&] { return isSettled() || Clock::now() > deadline; }, 0.001);
    if (!isSettled()) return NoStart;
    world.RunFor(1);
    for (const char* screen : {"Outfits", "Weapons", "Colors", "Level"}) {
        TryOrLog([&] { KelmarGame::ScreenMgr()->ChangeScreen(screen); });
        world.RunUntil(isSettled);
        world.RunFor(0.3);
    }
    if (auto* windows = KelmarGame::WindowMgr())
        for (const auto& definition : Content::LoadAll<Orvik::View::Window::WindowDefinition>()) {
            TryOrLog([&] {
                const auto window = windows->OpenWindowOnRoot(definition);
                world.RunFor(0.3);
                if (window) windows->CloseWindowImmediately(window);
            });
        }
    world.RunFor(1);
    return Played;
}

// Creates links instead of copies, because only one file at a time will differ.
void LinkContent(const fs::path& from, const fs::path& to) {
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        const fs::path link = to / entry.path().lexically_relative(from);
        if (entry.is_directory())
            fs::create_directories(link);
        else
            fs::create_symlink(entry.path(), link);
    }
}

// Returns the status from waitpid().
int Run(const fs::path& program, const fs::path& log) {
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

std::string DescribeOutcome(int status, const std::string& log, const std::string& file) {
    if (WIFSIGNALED(status)) return WTERMSIG(status) == SIGALRM ? "HANG" : "CRASH";
    if (WEXITSTATUS(status) == Played) return "played";
    if (WEXITSTATUS(status) != NoStart) return "ENDED EARLY";
    return log.find(file) == log.npos ? "NO START, NO ERROR" : "no start, error logged";
}

}  // namespace

int main(int count, char** arguments) {
    if (count > 1 && std::string_view(arguments[1]) == "--play") return PlayALittle();
    const int runs = count > 1 ? std::atoi(arguments[1]) : 100, firstSeed = count > 2 ? std::atoi(arguments[2]) : 1;
    const fs::path content = fs::canonical(ProgramFolder() / "content");
    const fs::path folder = ProgramFolder() / ("damaged" + std::to_string(getpid()));
    fs::create_directories(folder / "content");
    fs::create_hard_link(ProgramFolder() / "damage", folder / "damage");
    LinkContent(content, folder / "content");
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(content))
        if (entry.path().extension() == ".json") files.push_back(entry.path().lexically_relative(content));
    std::sort(files.begin(), files.end());

    std::map<std::string, int> outcomes;
    for (int seed = firstSeed; seed < firstSeed + runs; ++seed) {
        std::mt19937 random(static_cast<unsigned>(seed));
        const fs::path& file = files[random() % files.size()];
        const fs::path damagedFile = folder / "content" / file;
        const std::string name = fs::path(file).replace_extension().generic_string();
        const Damage damage = MakeDamage(Files::ReadText((content / file).string()).value(), name, random);
        fs::remove(damagedFile);
        Files::WriteText(damagedFile.string(), damage.Text);
        const int status = Run(folder / "damage", folder / "log");
        const std::string log = Files::ReadText((folder / "log").string()).value_or("");
        const std::string outcome = DescribeOutcome(status, log, file.generic_string());
        ++outcomes[outcome];
        if (outcome != "played") {
            std::printf("%d: %s: %s: %s\n", seed, file.c_str(), damage.Description.c_str(), outcome.c_str());
            std::fflush(stdout);
        }
        fs::remove(damagedFile);
        fs::create_symlink(content / file, damagedFile);
    }
    fs::remove_all(folder);
    int failures = 0;
    for (const auto& [outcome, times] : outcomes) {
        std::printf("%4d %s\n", times, outcome.c_str());
        if (outcome != "played" && outcome != "no start, error logged") failures += times;
    }
    return failures == 0 ? 0 : 1;
}
