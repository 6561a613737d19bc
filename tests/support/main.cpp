#include <gtest/gtest.h>

#include "engine/core/ProcessState.h"
#include "tests/support/AnyMachine.h"

int main(int count, char** arguments) {
    const AnyMachine machine;
    testing::InitGoogleTest(&count, arguments);
    const int result = RUN_ALL_TESTS();
    Engine::ResetProcessState();  // nothing may be left for the leak detector
    return result;
}
