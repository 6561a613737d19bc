// Plays the scripts below tests/content/Strips hidden and leaves a strip of pictures of each in build/pictures/. With names as
// arguments, only those: record Boss Wheel. Recorder.h lists the words of a script.
#include <cstdio>
#include <string>
#include <vector>

#include "engine/platform/ProgramFolder.h"
#include "game/RegisterGame.h"
#include "tests/support/AnyMachine.h"
#include "tests/support/Processes.h"
#include "tools/record/Recorder.h"

using Engine::ProgramFolder;

static bool Record(const std::filesystem::path& script, const std::filesystem::path& picture) {
    const TemporaryDataFolder noSaves;
    Recorder recorder(script);
    const std::string fault = recorder.Run();
    recorder.Pictures().Write(picture);
    std::printf("%-12s %s\n", script.stem().c_str(), fault.empty() ? "done" : fault.c_str());
    return fault.empty();
}

int main(int count, char** arguments) {
    const AnyMachine machine;
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // whole lines from every process
    const std::filesystem::path scripts = ProgramFolder() / "test_content" / "Strips", into = ProgramFolder().parent_path() / "pictures";
    std::vector<std::string> names(arguments + 1, arguments + count);
    if (names.empty()) names = NamesIn(scripts);
    for (const std::string& name : names)
        if (!exists(scripts / (name + ".txt"))) return std::printf("There is no script %s.txt.\n", name.c_str()), 1;
    Kelmar::RegisterGame();
    const bool isFine = ShareAmongProcesses(names.size(), [&](std::atomic<std::size_t>& next) {
        bool isFine = true;
        for (std::size_t i; (i = next++) < names.size();)
            isFine &= Record(scripts / (names[i] + ".txt"), into / ("Strip" + names[i] + ".png"));
        return isFine;
    });
    return isFine ? 0 : 1;
}
