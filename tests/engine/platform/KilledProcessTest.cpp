#include "tests/support/KilledProcess.h"

#include <gtest/gtest.h>
#include <unistd.h>

TEST(KillBeforeSystemCall, ReturnsFalseAfterTheLastSystemCall) {
    const auto prepare = [] { return [] { getppid(); }; };
    EXPECT_TRUE(KillBeforeSystemCall(0, prepare));
    constexpr int moreCallsThanTheFunctionMakes = 1000;
    EXPECT_FALSE(KillBeforeSystemCall(moreCallsThanTheFunctionMakes, prepare));
}
