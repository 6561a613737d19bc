// Plays the scripts in tests/content/Strips and saves a strip of pictures for each of them in build/pictures/. "record Boss Wheel" plays
// only the scripts Boss.txt and Wheel.txt. Recorder.h lists the commands of a script.
#include <cstdio>
#include <string>
#include <vector>

#include "engine/platform/ProgramFolder.h"
#include "game/RegisterGame.h"
#include "tests/support/IsolatedEnvironment.h"
#include "tests/support/Processes.h"
#include "tools/record/Recorder.h"

using Engine::ProgramFolder;

// Plays a script and saves its pictures. Returns false if a command failed or the game logged an error.
static bool Record(const std::filesystem::path& script, const std::filesystem::path& picture) {
    const TemporaryDataFolder emptySaveFolder;  // so that each script begins as a new player
    Recorder recorder(script);
    const std::string error = recorder.Run();
    recorder.Pictures().Write(picture);
    std::printf("%-12s %s\n", script.stem().c_str(), error.empty() ? "done" : error.c_str());
    return error.empty();
}

// Returns false and prints a message if one of the scripts does not exist.
static bool DoAllExist(const std::vector<std::filesystem::path>& scripts) {
    for (const std::filesystem::path& script : scripts)
        if (!exists(script)) {
            std::printf("There is no script %s.\n", script.filename().c_str());
            return false;
        }
    return true;
}

int main(int count, char** arguments) {
    const IsolatedEnvironment environment;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // writes whole lines, because several processes print at the same time
    const std::filesystem::path scriptFolder = ProgramFolder() / "test_content" / "Strips";
    const std::filesystem::path pictureFolder = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = SortedFileStems(scriptFolder);
    std::vector<std::filesystem::path> scripts;
    for (const std::string& name : names) scripts.push_back(scriptFolder / (name + ".txt"));
    if (!DoAllExist(scripts)) return 1;
    Kelmar::RegisterGame();

    const auto recordScripts = [&](const TakeNextIndex& takeNextIndex) {
        bool hasSucceeded = true;
        while (const std::optional<std::size_t> index = takeNextIndex()) {
            const std::filesystem::path picture = pictureFolder / ("Strip" + names[*index] + ".png");
            if (!Record(scripts[*index], picture)) hasSucceeded = false;
        }
        return hasSucceeded;
    };
    const bool hasSucceeded = RunInParallelProcesses(scripts.size(), recordScripts);
    return hasSucceeded ? 0 : 1;
}
