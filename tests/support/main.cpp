#include <gtest/gtest.h>

#include "engine/core/Resettable.h"
#include "tests/support/IsolatedEnvironment.h"

int main(int argumentCount, char** arguments) {
    const IsolatedEnvironment environment;
    testing::InitGoogleTest(&argumentCount, arguments);
    const int exitCode = RUN_ALL_TESTS();
    Engine::ResetStaticState();  // so that the leak detector finds no remains of the game's static state
    return exitCode;
}
