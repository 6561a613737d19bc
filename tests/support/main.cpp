#include <gtest/gtest.h>

#include "engine/core/ProcessState.h"
#include "tests/support/IsolatedEnvironment.h"

int main(int count, char** arguments) {
    const IsolatedEnvironment machine;
    testing::InitGoogleTest(&count, arguments);
    const int result = RUN_ALL_TESTS();
    Engine::ResetProcessState();  // nothing may be left for the leak detector
    return result;
}
