#include <gtest/gtest.h>

#include "engine/motion/AnimationCurve.h"
#include "engine/motion/Ease.h"

using namespace Engine;

TEST(EaseTest, EasesReturnTheExpectedValues) {
    const struct {
        Ease Kind;
        float AtQuarter, AtThreeQuarters;
    } cases[] = {
        {Ease::Linear, 0.25f, 0.75f},
        {Ease::InQuad, 0.0625f, 0.5625f},
        {Ease::OutQuad, 0.4375f, 0.9375f},
        {Ease::InOutQuad, 0.125f, 0.875f},
        {Ease::InCubic, 0.015625f, 0.421875f},
        {Ease::OutCubic, 0.578125f, 0.984375f},
        {Ease::InOutCubic, 0.0625f, 0.9375f},
        {Ease::InQuint, 0.000977f, 0.237305f},
        {Ease::OutQuint, 0.762695f, 0.999023f},
        {Ease::InOutQuint, 0.015625f, 0.984375f},
        {Ease::InBack, -0.064137f, 0.18259f},
        {Ease::OutBack, 0.81741f, 1.064137f},
        {Ease::InOutBack, -0.043849f, 1.043849f},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(NameOf(testCase.Kind));
        EXPECT_NEAR(Evaluate(testCase.Kind, 0.25f), testCase.AtQuarter, 1e-5f);
        EXPECT_NEAR(Evaluate(testCase.Kind, 0.75f), testCase.AtThreeQuarters, 1e-5f);
        EXPECT_EQ(Evaluate(testCase.Kind, 0), 0);
        EXPECT_EQ(Evaluate(testCase.Kind, 1), 1);
    }
    EXPECT_FLOAT_EQ(Evaluate(Ease::InQuad, 1.5f), 2.25f) << "the time is not clamped to 0..1";
}

TEST(AnimationCurveTest, InterpolatesBetweenKeysAndIsConstantOutside) {
    EXPECT_EQ(AnimationCurve().Evaluate(0.5f), 0);
    EXPECT_FLOAT_EQ(AnimationCurve::Straight().Evaluate(0.3f), 0.3f);
    EXPECT_FLOAT_EQ(AnimationCurve::Smooth().Evaluate(0.25f), 0.15625f);

    const AnimationCurve curve({{1, 2}, {2, 4}, {2, 0}, {4, 1, 0, 0}});  // rises, jumps at 2, then flattens out
    EXPECT_EQ(curve.Evaluate(0), 2);
    EXPECT_FLOAT_EQ(curve.Evaluate(1.5f), 3);
    EXPECT_EQ(curve.Evaluate(2), 0);
    EXPECT_FLOAT_EQ(curve.Evaluate(3), 0.625f);
    EXPECT_EQ(curve.Evaluate(9), 1);
}

TEST(ColorGradientTest, InterpolatesBetweenKeysAndIsWhiteWithoutKeys) {
    EXPECT_EQ(ColorGradient().Evaluate(0.5f), Color(1, 1, 1, 1));
    const ColorGradient gradient({{0, {1, 0, 0, 1}}, {1, {0, 0, 1, 0}}});
    EXPECT_EQ(gradient.Evaluate(-1), Color(1, 0, 0, 1));
    EXPECT_EQ(gradient.Evaluate(0.25f), Color(0.75f, 0, 0.25f, 0.75f));
    EXPECT_EQ(gradient.Evaluate(2), Color(0, 0, 1, 0));
}
