#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "tests/support/TestWorld.h"
#include "visuals/render/Noise.h"

using namespace Engine;
using namespace Orvik::NoiseGen;

TEST(NoiseTest, IsSmoothBoundedAndSeeded) {
    // The noise combines the bytes of its seed by exclusive or. The two bytes of 257 are both 1 and cancel each other out, so the noise is
    // the same as with the default seed, 0.
    const Noise noise, sameNoise(257), otherNoise(256);
    EXPECT_EQ(noise.Evaluate(Vec3(0)), 0);
    float lowest = 0, highest = 0, previousValue = noise.Evaluate({0.3f, 0.7f, -20});
    int differenceCount = 0;
    for (int i = 0; i < 4000; ++i) {
        const Vec3 point{0.3f, 0.7f, -20 + 0.01f * static_cast<float>(i)};
        const float value = noise.Evaluate(point);
        EXPECT_LT(std::abs(value - previousValue), 0.1f) << "a jump at " << point.z;
        EXPECT_EQ(value, sameNoise.Evaluate(point));
        if (value != otherNoise.Evaluate(point)) ++differenceCount;
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
        previousValue = value;
    }
    EXPECT_GT(differenceCount, 3000);
    EXPECT_LT(lowest, -0.4f);
    EXPECT_GT(highest, 0.4f);
    EXPECT_LE(std::max(-lowest, highest), 1.001f);
}

TEST(NoiseTest, FiltersSumTheirLayers) {
    const TestWorld world;
    auto& simpleSettings = Content::Make<SimpleNoiseSettings>();
    auto& rigidSettings = Content::Make<RigidNoiseSettings>();
    const auto simpleFilter = NoiseFilterFactory::CreateNoiseFilter(&simpleSettings);
    const auto rigidFilter = NoiseFilterFactory::CreateNoiseFilter(&rigidSettings);
    EXPECT_FLOAT_EQ(simpleFilter->MaxPossibleValue(), 1);
    simpleSettings.NumLayers = rigidSettings.NumLayers = 3;
    EXPECT_FLOAT_EQ(simpleFilter->MaxPossibleValue(), 1.75f) << "filters follow changes of their settings";
    EXPECT_FLOAT_EQ(rigidFilter->MaxPossibleValue(), 1.56f);
    for (const INoiseFilter* filter : {simpleFilter.get(), rigidFilter.get()})
        for (int i = 0; i < 100; ++i) {
            const float value = filter->Evaluate(Vec3(static_cast<float>(i) * 0.37f));
            EXPECT_GE(value, 0);
            EXPECT_LE(value, filter->MaxPossibleValue());
        }
    simpleSettings.NumLayers = -1;
    simpleSettings.MinValue = -2;
    simpleSettings.Strength = 3;
    EXPECT_FLOAT_EQ(simpleFilter->Evaluate(Vec3(1)), 6);
    EXPECT_FALSE(NoiseFilterFactory::CreateNoiseFilter({}));
    EXPECT_FALSE(NoiseFilterFactory::CreateNoiseFilter(&Content::Make<ABaseNoiseSettings>()));
}
