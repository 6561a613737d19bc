// Runs the scripts in tests/content/Strips in a hidden game and saves a strip of pictures for each of them in build/pictures/. Names as
// arguments select scripts: record Boss Wheel. Recorder.h lists the commands of a script.
#include <cstdio>
#include <string>
#include <vector>

#include "engine/platform/ProgramFolder.h"
#include "game/RegisterGame.h"
#include "tests/support/IsolatedEnvironment.h"
#include "tests/support/Processes.h"
#include "tools/record/Recorder.h"

using Engine::ProgramFolder;

static bool Record(const std::filesystem::path& script, const std::filesystem::path& picture) {
    const TemporaryDataFolder noSaves;
    Recorder recorder(script);
    const std::string error = recorder.Run();
    recorder.Pictures().Write(picture);
    std::printf("%-12s %s\n", script.stem().c_str(), error.empty() ? "done" : error.c_str());
    return error.empty();
}

int main(int count, char** arguments) {
    const IsolatedEnvironment machine;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // keeps the output of the processes from mixing within a line
    const std::filesystem::path scripts = ProgramFolder() / "test_content" / "Strips",
                                pictures = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = SortedFileStems(scripts);
    for (const std::string& name : names)
        if (!exists(scripts / (name + ".txt"))) {
            std::printf("There is no script %s.txt.\n", name.c_str());
            return 1;
        }
    Kelmar::RegisterGame();
    const bool hasSucceeded = RunInParallelProcesses(names.size(), [&](std::atomic<std::size_t>& next) {
        bool hasSucceeded = true;
        for (std::size_t i; (i = next++) < names.size();)
            hasSucceeded &= Record(scripts / (names[i] + ".txt"), pictures / ("Strip" + names[i] + ".png"));
        return hasSucceeded;
    });
    return hasSucceeded ? 0 : 1;
}
