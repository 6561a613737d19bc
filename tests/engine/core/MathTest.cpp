#include "engine/core/Math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/core/Random.h"

namespace Engine {
namespace {

using namespace Math;

constexpr float NotANumber = std::numeric_limits<float>::quiet_NaN();

void ExpectNear(Vec3 actual, Vec3 expected, float tolerance = 1e-4f) {
    EXPECT_LT(glm::length(actual - expected), tolerance) << actual.x << ", " << actual.y << ", " << actual.z;
}

Quat RandomRotation(RandomGenerator& random) {
    return FromEuler({random.Range(-180.0f, 180.0f), random.Range(-180.0f, 180.0f), random.Range(-180.0f, 180.0f)});
}

TEST(Math, ScalarFunctionsHandleEdgeCases) {
    struct {
        const char* Name;
        double Actual, Expected;
    } const rows[] = {
        {"clamp with a minimum above the maximum", Clamp(3, 5, 2), 5},
        {"lerp with a ratio above 1", Lerp(0.1f, 0.7f, 3), 0.7f},
        {"lerp with a ratio below 0", Lerp(2, 4, -1), 2},
        {"lerp unclamped", LerpUnclamped(2, 4, 1.5f), 5},
        {"inverse lerp of an empty range", InverseLerp(2, 2, 7), 0},
        {"inverse lerp of a descending range", InverseLerp(4, 2, 3.5f), 0.25},
        {"smooth step", SmoothStep(10, 20, 0.25f), 11.5625},
        {"sign of zero", Sign(0), 1},
        {"sign below zero", Sign(-0.1f), -1},
        {"repeat below zero", Repeat(-1, 4), 3},
        {"repeat just below zero never returns the length", Repeat(-1e-9f, 4), 0},
        {"move towards a target within reach", MoveTowards(1, 1.5f, 2), 1.5},
        {"move towards a smaller target", MoveTowards(5, -5, 2), 3},
    };
    for (const auto& row : rows) EXPECT_FLOAT_EQ(static_cast<float>(row.Actual), static_cast<float>(row.Expected)) << row.Name;
    EXPECT_TRUE(std::isnan(Clamp01(NotANumber)));
    EXPECT_EQ(RoundToInt(2.5), 2);
    EXPECT_EQ(RoundToInt(-3.5), -4);
    EXPECT_EQ(RoundToInt(1e12), std::numeric_limits<int>::max());
    EXPECT_EQ(RoundToInt(NotANumber), 0);
    EXPECT_TRUE(AreNearlyEqual(1000, 1000.0005f));
    EXPECT_TRUE(AreNearlyEqual(0, 1e-6f));
    EXPECT_FALSE(AreNearlyEqual(0, 0.00001f));
    EXPECT_FALSE(AreNearlyEqual(std::numeric_limits<float>::infinity(), 1));
}

TEST(Math, VectorFunctionsNeverReturnNotANumber) {
    EXPECT_EQ(Normalize(Vec3(0, 1e-6f, 0)), Vec3(0));
    ExpectNear(Normalize(Vec3(0, 0, -3)), {0, 0, -1});
    EXPECT_EQ(MoveTowards(Vec2(1, 1), Vec2(1, 1), 0), Vec2(1, 1));
    ExpectNear(MoveTowards(Vec3(0), Vec3(3, 4, 0), 1), {0.6f, 0.8f, 0});
}

TEST(Math, SmoothDampDoesNotDependOnTheFrameRate) {
    const auto follow = [](int frames) {
        float x = 0, velocity = 0;
        for (int i = 0; i < frames; ++i) x = SmoothDamp(x, 10, velocity, 0.3f, 0.5f / frames);
        return x;
    };
    EXPECT_NEAR(follow(15), follow(120), 1e-3f);
    EXPECT_GT(follow(15), 8);
    EXPECT_LT(follow(15), 10);

    float velocity = 1000;
    EXPECT_EQ(SmoothDamp(9.9f, 10, velocity, 0.3f, 0.1f), 10) << "never moves beyond the target";
    EXPECT_EQ(velocity, 0);
    velocity = 5;
    EXPECT_EQ(SmoothDamp(1, 10, velocity, 0.3f, 0), 1);
    EXPECT_EQ(velocity, 5);
}

TEST(Math, EulerAnglesRotateAboutZThenXThenY) {
    ExpectNear(FromEuler({0, 90, 0}) * Vec3(0, 0, 1), {1, 0, 0});
    ExpectNear(FromEuler({-90, 0, 0}) * Vec3(0, 0, 1), {0, 1, 0});
    ExpectNear(FromEuler({0, 90, 90}) * Vec3(1, 0, 0), {0, 1, 0});
    ExpectNear(ToEuler(FromEuler({10, 350, 200})), {10, 350, 200}, 1e-2f);

    RandomGenerator random;
    random.Seed(7);
    for (int i = 0; i < 1000; ++i) {
        const Quat rotation =
            i % 10 ? RandomRotation(random) : FromEuler({i % 20 ? 90 : -90, random.Range(0.0f, 360.0f), random.Range(0.0f, 360.0f)});
        const Vec3 angles = ToEuler(rotation);
        for (int axis = 0; axis < 3; ++axis) ASSERT_TRUE(angles[axis] >= 0 && angles[axis] < 360);
        ASSERT_GT(std::abs(glm::dot(rotation, FromEuler(angles))), 0.99999f) << i;
    }
}

TEST(Math, LookRotationWorksInEveryDirection) {
    EXPECT_EQ(LookRotation(Vec3(0)), Quat(1, 0, 0, 0));
    // For a direction in the xy plane, the local x axis must be parallel to the world's z axis, even if the direction is straight up or
    // down.
    for (const Vec3& vertical : {Vec3(0, 1, 0), Vec3(0, -1, 0)}) {
        const Quat rotation = LookRotation(vertical);
        ExpectNear(rotation * Vec3(0, 0, 1), vertical);
        EXPECT_NEAR(std::abs((rotation * Vec3(1, 0, 0)).z), 1, 1e-4f);
    }
    ExpectNear(LookRotation({1, 0, 0}, {1, 0, 0}) * Vec3(0, 0, 1), {1, 0, 0});

    RandomGenerator random;
    random.Seed(3);
    for (int i = 0; i < 1000; ++i) {
        const float height = i % 2 ? 0 : 300;  // every second direction is almost vertical
        const Vec3 forward = RandomPointInSphere(random) + Vec3(0, height, 0);
        const Quat rotation = LookRotation(forward);
        ASSERT_NEAR(glm::length(rotation), 1, 1e-5f);
        ExpectNear(rotation * Vec3(0, 0, 1), glm::normalize(forward), 1e-3f);
        ASSERT_GE((rotation * Vec3(0, 1, 0)).y, -1e-3f);
    }
}

TEST(Math, RotationBetweenTwoDirectionsIsTheShortest) {
    RandomGenerator random;
    random.Seed(5);
    for (int i = 0; i < 1000; ++i) {
        const Vec3 from = glm::normalize(RandomPointInSphere(random));
        const bool isAlmostOpposite = i % 5 == 0;
        const Vec3 to =
            isAlmostOpposite ? -glm::normalize(from + RandomPointInSphere(random) * 1e-4f) : glm::normalize(RandomPointInSphere(random));
        ExpectNear(RotationBetween(from, to) * from, to, 1e-3f);
    }
    ExpectNear(RotationBetween({1, 0, 0}, {-1, 0, 0}) * Vec3(0, 1, 0), {0, 1, 0});  // rotates by 180 degrees about the y axis
    ExpectNear(RotationBetween({0, 0, 1}, {0, 0, -1}) * Vec3(0, 1, 0), {0, 1, 0});
}

TEST(Math, InterpolatingBetweenRightAndLeftPassesForward) {
    const Quat right = FromEuler({0, 90, 0});
    for (const float yaw : {-90.0f, 270.0f}) {
        const Quat left = FromEuler({0, yaw, 0});
        for (const Quat& middle : {Slerp(right, left, 0.5f), Nlerp(right, left, 0.5f), Slerp(left, right, 0.5f)})
            ExpectNear(middle * Vec3(0, 0, 1), {0, 0, 1}, 1e-3f);
    }
}

TEST(Math, InterpolatesRotationsTheShorterWay) {
    const Quat a = FromEuler({0, 10, 0}), b = FromEuler({0, 50, 0});
    EXPECT_NEAR(Angle(a, -b), 40, 1e-2f);
    EXPECT_EQ(Angle(a, -a), 0);
    EXPECT_NEAR(ToEuler(Slerp(a, -b, 0.25f)).y, 20, 1e-2f);
    EXPECT_NEAR(ToEuler(RotateTowards(a, b, 15)).y, 25, 1e-2f);
    EXPECT_EQ(RotateTowards(a, b, 41), b);
}

TEST(Math, PackedColoursAreClampedAndRounded) {
    const Rgba8 packed = Color(0.5f, 2, -1, NotANumber);
    EXPECT_EQ(packed.r, 128);
    EXPECT_EQ(packed.g, 255);
    EXPECT_EQ(packed.b, 0);
    EXPECT_EQ(packed.a, 0);
    EXPECT_EQ(Rgba8(Color(packed)), packed);
}

}  // namespace
}  // namespace Engine
