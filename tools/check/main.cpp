// Reads all files in content/ and prints their errors.
#include <cstdio>
#include <exception>

#include "engine/content/Content.h"
#include "tests/support/TestWorld.h"

static void PrintErrors(const std::vector<std::string>& errors) {
    for (const std::string& error : errors) std::printf("%s\n", error.c_str());
    if (errors.empty())
        std::printf("content/ has no errors.\n");
    else
        std::printf("%zu error%s in content/.\n", errors.size(), errors.size() == 1 ? "" : "s");

    constexpr std::size_t LinesOnScreen = 20;  // a longer list scrolls its first error out of view
    if (errors.size() > LinesOnScreen) std::printf("The first error may have caused the others: %s\n", errors.front().c_str());
}

int main() {
    if (!std::freopen("/dev/null", "w", stderr)) return 1;  // hides the log, which would print each error a second time
    try {
        const TestWorld world(TestWorld::Content::Shipped);  // registers the types that content files use
        const std::vector<std::string> errors = Engine::Content::CheckAllFiles();
        PrintErrors(errors);
        return errors.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::printf("The game cannot start: %s\n", error.what());
        return 1;
    }
}
