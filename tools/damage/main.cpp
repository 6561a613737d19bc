// Damages a random content file and plays the game with it for a short while, again and again: damage [NUMBER OF RUNS] [FIRST SEED].
// Reports each damage with which the game cannot be played to the end. If the game does not start, its log must name the damaged file.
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
using Kelmar::KelmarGame;
namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

namespace {

enum ExitCode { Played = 0, NotStarted = 1, ProcessFailed = 9 };

bool IsScreenOpen() {
    auto* screens = KelmarGame::ScreenMgr();
    return screens && !screens->IsChanging() && screens->ActiveSceneController();
}

void OpenAllScreens(TestWorld& world) {
    for (const char* screen : {"Outfits", "Weapons", "Colors", "Level"}) {
        TryOrLog([&] { KelmarGame::ScreenMgr()->ChangeScreen(screen); });
        world.RunUntil(IsScreenOpen);
        world.RunFor(0.3);
    }
}

void OpenAllWindows(TestWorld& world) {
    auto* windows = KelmarGame::WindowMgr();
    if (!windows) return;
    for (const auto& definition : Content::LoadAll<Orvik::View::Window::WindowDefinition>()) {
        TryOrLog([&] {
            const auto window = windows->OpenWindowOnRoot(definition);
            world.RunFor(0.3);
            if (window) windows->CloseWindowImmediately(window);
        });
    }
}

// Runs the game in real time until its first screen is open, because files are loaded on other threads. Returns false after eight seconds.
bool WaitForFirstScreen(TestWorld& world) {
    constexpr double FrameSeconds = 0.001;
    const Clock::time_point deadline = Clock::now() + std::chrono::seconds(8);
    world.RunUntil([&] { return IsScreenOpen() || Clock::now() > deadline; }, FrameSeconds);
    return IsScreenOpen();
}

// Opens all screens and windows. The game looks for content beside its program file, so this function runs in a separate process whose
// program file is beside the damaged content.
ExitCode PlayBriefly() {
    const IsolatedEnvironment environment;
    TestWorld world(TestWorld::Content::Shipped);
    GrantAllConsents();
    Loop::Start("Scenes/Start");

    if (!WaitForFirstScreen(world)) return NotStarted;
    world.RunFor(1);

    OpenAllScreens(world);
    OpenAllWindows(world);
    world.RunFor(1);
    return Played;
}

// Fills the folder `to` with links to all content files. Copies are not needed, because each run replaces only one link by a damaged file.
void LinkContent(const fs::path& from, const fs::path& to) {
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        const fs::path link = to / entry.path().lexically_relative(from);
        if (entry.is_directory())
            fs::create_directories(link);
        else
            fs::create_symlink(entry.path(), link);
    }
}

std::vector<fs::path> FindContentFiles(const fs::path& content) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(content))
        if (entry.path().extension() == ".json") files.push_back(entry.path().lexically_relative(content));
    std::sort(files.begin(), files.end());
    return files;
}

// Replaces the current process by the given copy of this program, which then calls PlayBriefly(). Its log is written to the file `logPath`.
[[noreturn]] void ExecuteProgram(const fs::path& program, const fs::path& logPath) {
    constexpr unsigned TimeLimit = 90;  // seconds until SIGALRM ends the process
    if (!std::freopen(logPath.c_str(), "w", stderr) || !std::freopen("/dev/null", "w", stdout)) _exit(ProcessFailed);
    alarm(TimeLimit);
    execl(program.c_str(), program.c_str(), "--play", nullptr);
    _exit(ProcessFailed);  // only reached if the program could not be started
}

// Plays in a new process and returns the exit status of the process, as waitpid() does.
int PlayInNewProcess(const fs::path& program, const fs::path& logPath) {
    const pid_t child = fork();
    if (child == 0) ExecuteProgram(program, logPath);
    int status = 0;
    waitpid(child, &status, 0);
    return status;
}

// Describes the result of a run. Descriptions in capital letters are faults of the game.
std::string DescribeOutcome(int status, const std::string& log, const std::string& damagedFile) {
    if (WIFSIGNALED(status)) return WTERMSIG(status) == SIGALRM ? "HANG" : "CRASH";
    if (WEXITSTATUS(status) == Played) return "played";
    if (WEXITSTATUS(status) != NotStarted) return "ENDED EARLY";
    const bool isFileInLog = log.find(damagedFile) != log.npos;
    return isFileInLog ? "no start, error logged" : "NO START, NO ERROR";
}

// Prints how many runs had each outcome, and returns the number of runs that revealed a fault.
int PrintOutcomesAndCountFaults(const std::map<std::string, int>& runsByOutcome) {
    int faultCount = 0;
    for (const auto& [outcome, runs] : runsByOutcome) {
        std::printf("%4d %s\n", runs, outcome.c_str());
        const bool isFault = outcome != "played" && outcome != "no start, error logged";
        if (isFault) faultCount += runs;
    }
    return faultCount;
}

}  // namespace

int main(int count, char** arguments) {
    if (count > 1 && std::string_view(arguments[1]) == "--play") return PlayBriefly();
    const int runCount = count > 1 ? std::atoi(arguments[1]) : 100;
    const int firstSeed = count > 2 ? std::atoi(arguments[2]) : 1;
    const fs::path content = fs::canonical(ProgramFolder() / "content");
    const fs::path folder = ProgramFolder() / ("damaged" + std::to_string(getpid()));
    fs::create_directories(folder / "content");
    fs::create_hard_link(ProgramFolder() / "damage", folder / "damage");
    LinkContent(content, folder / "content");
    const std::vector<fs::path> files = FindContentFiles(content);

    std::map<std::string, int> runsByOutcome;
    for (int seed = firstSeed; seed < firstSeed + runCount; ++seed) {
        std::mt19937 random(static_cast<unsigned>(seed));
        const fs::path& file = files[random() % files.size()];
        const fs::path damagedFile = folder / "content" / file;
        const std::string name = fs::path(file).replace_extension().generic_string();
        const Damage damage = MakeDamage(Files::ReadText((content / file).string()).value(), name, random);

        fs::remove(damagedFile);  // the link to the undamaged file
        Files::WriteText(damagedFile.string(), damage.Text);
        const int status = PlayInNewProcess(folder / "damage", folder / "log");
        const std::string log = Files::ReadText((folder / "log").string()).value_or("");
        const std::string outcome = DescribeOutcome(status, log, file.generic_string());
        ++runsByOutcome[outcome];
        if (outcome != "played") {
            std::printf("%d: %s: %s: %s\n", seed, file.c_str(), damage.Description.c_str(), outcome.c_str());
            std::fflush(stdout);
        }

        fs::remove(damagedFile);
        fs::create_symlink(content / file, damagedFile);
    }
    fs::remove_all(folder);
    return PrintOutcomesAndCountFaults(runsByOutcome) == 0 ? 0 : 1;
}
