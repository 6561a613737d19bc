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

int main(int count, char** arguments) {
    const IsolatedEnvironment environment;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // writes whole lines, because several processes print at the same time
    const std::filesystem::path scripts = ProgramFolder() / "test_content" / "Strips";
    const std::filesystem::path pictures = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = SortedFileStems(scripts);
    for (const std::string& name : names)
        if (!exists(scripts / (name + ".txt"))) {
            std::printf("There is no script %s.txt.\n", name.c_str());
            return 1;
        }
    Kelmar::RegisterGame();

    // Each process takes the next script from the shared index until all scripts are done.
    const auto recordRemaining = [&](std::atomic<std::size_t>& nextIndex) {
        bool hasSucceeded = true;
        for (std::size_t i = nextIndex++; i < names.size(); i = nextIndex++)
            if (!Record(scripts / (names[i] + ".txt"), pictures / ("Strip" + names[i] + ".png"))) hasSucceeded = false;
        return hasSucceeded;
    };
    return RunInParallelProcesses(names.size(), recordRemaining) ? 0 : 1;
}
