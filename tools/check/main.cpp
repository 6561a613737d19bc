// Reads all files in content/ and prints their errors.
#include <cstdio>
#include <exception>

#include "engine/content/Content.h"
#include "tests/support/TestWorld.h"

int main() {
    if (!std::freopen("/dev/null", "w", stderr)) return 1;  // the log would repeat each error
    try {
        TestWorld world(TestWorld::Content::Shipped);
        const std::vector<std::string> errors = Engine::Content::Check();
        for (const std::string& text : errors) std::printf("%s\n", text.c_str());
        if (errors.empty())
            std::printf("content/ has no errors.\n");
        else
            std::printf("%zu error%s in content/.\n", errors.size(), errors.size() == 1 ? "" : "s");
        constexpr std::size_t linesOnScreen = 20;
        if (errors.size() > linesOnScreen) std::printf("The first may have caused the others: %s\n", errors.front().c_str());
        return errors.empty() ? 0 : 1;
    } catch (const std::exception& error) {  // for example because two saved members have the same key
        std::printf("The game cannot start: %s\n", error.what());
        return 1;
    }
}
