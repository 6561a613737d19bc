#include "engine/core/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <limits>

namespace Engine {
namespace {

// A seed must produce the same numbers in all versions of the game.
TEST(Random, ASeedAlwaysProducesTheSameNumbers) {
    RandomGenerator random;
    random.Seed(1);
    for (const int generated32Bits : {0x650941BA, 0x54D30301, 0x25D2F321}) EXPECT_EQ(random.Range(0, 1 << 30), generated32Bits >> 2);
    random.Seed(1);
    EXPECT_EQ(random.Range(0, 100), 39);
    EXPECT_EQ(random.Range(-5, 5), -2);
    EXPECT_EQ(random.Range(0.0f, 1.0f), 0.147750095f);

    RandomGenerator unseeded, seededWithZero;
    seededWithZero.Seed(0);
    EXPECT_EQ(unseeded.Range(0, 1 << 30), seededWithZero.Range(0, 1 << 30));
}

TEST(Random, NumbersAreWithinTheirRangeAndEvenlyDistributed) {
    RandomGenerator random;
    random.Seed(42);
    std::array<int, 3> counts{};
    float lowest = 1, highest = 0;
    for (int i = 0; i < 300000; ++i) {
        ++counts.at(random.Range(0, 3));
        const float value = random.Range(0.0f, 1.0f);
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
        const double next = random.Next();
        ASSERT_TRUE(next >= 0 && next < 1);
    }
    for (const int count : counts) EXPECT_NEAR(count, 100000, 1000);
    EXPECT_LT(lowest, 1e-4f);
    EXPECT_GT(highest, 0.9999f);
    EXPECT_LE(highest, 1);

    EXPECT_EQ(random.Range(7, 7), 7);
    EXPECT_EQ(random.Range(7, 2), 7);
    EXPECT_LT(random.Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()), std::numeric_limits<int>::max());
    for (int i = 0; i < 1000; ++i) {
        const Vec3 point = RandomPointInSphere(random);
        ASSERT_LE(point.x * point.x + point.y * point.y + point.z * point.z, 1);
    }
}

}  // namespace
}  // namespace Engine
