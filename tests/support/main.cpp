#include <gtest/gtest.h>

#include "engine/core/ProcessState.h"

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    const int result = RUN_ALL_TESTS();
    Engine::ResetProcessState();  // nothing may be left for the leak detector
    return result;
}
