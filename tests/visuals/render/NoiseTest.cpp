#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "tests/support/TestWorld.h"
#include "visuals/render/Noise.h"

using namespace Engine;
using namespace Orvik::NoiseGen;

TEST(NoiseTest, IsSmoothBoundedAndSeeded) {
    const Noise plain, twin(257), other(256);
    EXPECT_EQ(plain.Evaluate(Vec3(0)), 0);
    float lowest = 0, highest = 0, last = plain.Evaluate({0.3f, 0.7f, -20});
    int different = 0;
    for (int i = 0; i < 4000; ++i) {
        const Vec3 point{0.3f, 0.7f, -20 + 0.01f * static_cast<float>(i)};
        const float value = plain.Evaluate(point);
        EXPECT_LT(std::abs(value - last), 0.1f) << "a jump at " << point.z;
        EXPECT_EQ(value, twin.Evaluate(point));
        different += value != other.Evaluate(point);
        lowest = std::min(lowest, value);
        highest = std::max(highest, last = value);
    }
    EXPECT_GT(different, 3000);
    EXPECT_LT(lowest, -0.4f);
    EXPECT_GT(highest, 0.4f);
    EXPECT_LE(std::max(-lowest, highest), 1.001f);
}

TEST(NoiseTest, FiltersAddUpTheirLayers) {
    const TestWorld world;
    auto& simple = Content::Make<SimpleNoiseSettings>();
    auto& rigid = Content::Make<RigidNoiseSettings>();
    const auto soft = NoiseFilterFactory::CreateNoiseFilter(&simple), ridged = NoiseFilterFactory::CreateNoiseFilter(&rigid);
    EXPECT_FLOAT_EQ(soft->MaxPossibleValue(), 1);
    simple.NumLayers = rigid.NumLayers = 3;
    EXPECT_FLOAT_EQ(soft->MaxPossibleValue(), 1.75f) << "settings count at once";
    EXPECT_FLOAT_EQ(ridged->MaxPossibleValue(), 1.56f);
    for (const INoiseFilter* filter : {soft.get(), ridged.get()})
        for (int i = 0; i < 100; ++i) {
            const float value = filter->Evaluate(Vec3(static_cast<float>(i) * 0.37f));
            EXPECT_GE(value, 0);
            EXPECT_LE(value, filter->MaxPossibleValue());
        }
    simple.NumLayers = -1;
    simple.MinValue = -2;
    simple.Strength = 3;
    EXPECT_FLOAT_EQ(soft->Evaluate(Vec3(1)), 6);
    EXPECT_FALSE(NoiseFilterFactory::CreateNoiseFilter({}));
    EXPECT_FALSE(NoiseFilterFactory::CreateNoiseFilter(&Content::Make<ABaseNoiseSettings>()));
}
