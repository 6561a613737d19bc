// Reads everything in content/ and says what is wrong, and where.
#include <cstdio>
#include <exception>

#include "engine/content/Content.h"
#include "tests/support/TestWorld.h"

int main() {
    if (!std::freopen("/dev/null", "w", stderr)) return 1;  // the log says the same once more
    try {
        TestWorld world(TestWorld::Content::Shipped);
        const std::vector<std::string> faults = Engine::Content::Check();
        for (const std::string& fault : faults) std::printf("%s\n", fault.c_str());
        if (faults.empty())
            std::printf("content/ has no faults.\n");
        else
            std::printf("%zu fault%s in content/.\n", faults.size(), faults.size() == 1 ? "" : "s");
        constexpr std::size_t screen = 20;
        if (faults.size() > screen) std::printf("The first may have caused the others: %s\n", faults.front().c_str());
        return faults.empty() ? 0 : 1;
    } catch (const std::exception& error) {  // two saved members with one key, say
        std::printf("The game cannot start: %s\n", error.what());
        return 1;
    }
}
