// Saves two pictures of each outfit in build/icons/. The pictures are icons for the notifications of the phone.
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>

#include "engine/content/Content.h"
#include "engine/platform/Files.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/scene/Loop.h"
#include "game/RegisterGame.h"
#include "tests/support/HiddenHost.h"
#include "tests/support/IsolatedEnvironment.h"

using namespace Engine;

static std::ptrdiff_t CountFiles(const std::filesystem::path& folder) {
    std::error_code error;
    return std::distance(std::filesystem::directory_iterator(folder, error), {});
}

int main() try {
    const IsolatedEnvironment environment;
    const std::filesystem::path data = ProgramFolder().parent_path() / "icons";
    std::filesystem::remove_all(data);
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    Kelmar::RegisterGame();
    HiddenHost host(512, 512);
    Content::AddFolder("test_content");
    Loop::Start("Scenes/NotifIcons");
    const std::filesystem::path icons = DataFolder() / "NotifIcons";
    // The scene saves one icon per frame, so it has finished after the first frame that adds no file.
    std::ptrdiff_t count = 0, previousCount;
    do {
        previousCount = count;
        Loop::Step(1 / 60.0);
        count = CountFiles(icons);
    } while (count > previousCount);
    std::printf("%td icons are in %s\n", count, icons.lexically_relative(ProgramFolder().parent_path().parent_path()).c_str());
    return count > 0 ? 0 : 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
