#include <gtest/gtest.h>

#include <functional>

#include "engine/content/Content.h"
#include "engine/scene/Transform.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/hero/HeroFlipCurves.h"
#include "game/playback/waypoints/LevelSegmentBuilder.h"
#include "game/playback/waypoints/LevelSegmentEvaluator.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "tests/game/playback/Path.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Level;

namespace {

// Lists the phases with their durations in seconds and distances in units, such as "hold 1.50s 0.00u steady 2.00s 10.00u ".
std::string DescribePhases(const LevelSegmentPhaseDurations& phases) {
    std::string description;
    const auto addPhase = [&](const char* name, const LevelSegmentPhase& phase) {
        if (phase.Duration <= 0) return;
        char text[64];
        std::snprintf(text, sizeof text, "%s %.2fs %.2fu ", name, phase.Duration, phase.Distance);
        description += text;
    };
    addPhase("hold", phases.HoldPhase);
    addPhase("faster", phases.AccelerationPhase);
    addPhase("steady", phases.LinearPhase);
    addPhase("slower", phases.DecelerationPhase);
    return description;
}

// Builds the segment from the second to the third waypoint.
LevelSegment BuildMiddleSegment(const Path& path) {
    constexpr float Speed = 5, Acceleration = 5;
    LevelSegmentBuilder builder;
    builder.Initialize(Speed, Acceleration);
    return builder.Build(&path[1], &path[2], 0);
}

}  // namespace

TEST(SegmentTest, HoldsTurnsAndJumpsDetermineThePhases) {
    using PathChange = std::function<void(const Path&)>;
    const PathChange noChange = [](const Path&) {};
    const struct {
        const char* Description;
        std::initializer_list<Vec2> Positions;
        PathChange ChangePath;
        std::string ExpectedPhases;
    } cases[] = {
        {"running through", {{-10, 0}, {0, 0}, {10, 0}, {20, 0}}, noChange, "steady 2.00s 10.00u "},
        {"after a stand",
         {{-10, 0}, {0, 0}, {10, 0}, {20, 0}},
         [](const Path& path) { AddPreset(path[1], 1.5f); },
         "hold 1.50s 0.00u faster 1.00s 2.50u steady 1.50s 7.50u "},
        {"before a stand",
         {{-10, 0}, {0, 0}, {10, 0}, {20, 0}},
         [](const Path& path) { AddPreset(path[2], 1); },
         "steady 1.50s 7.50u slower 1.00s 2.50u "},
        {"an animation without a stand",
         {{-10, 0}, {0, 0}, {10, 0}, {20, 0}},
         [](const Path& path) { AddPreset(path[1]); },
         "steady 2.00s 10.00u "},
        {"a hold below 0", {{-10, 0}, {0, 0}, {10, 0}, {20, 0}}, [](const Path& path) { AddPreset(path[1], -1); }, "steady 2.00s 10.00u "},
        {"too short for full speed between two turns",
         {{10, 0}, {0, 0}, {3, 0}, {0, 0}},
         noChange,
         "faster 0.77s 1.50u slower 0.77s 1.50u "},
        {"to the path's end", {{-10, 0}, {0, 0}, {10, 0}}, noChange, "steady 2.00s 10.00u "},
        {"slower",
         {{-10, 0}, {0, 0}, {10, 0}, {20, 0}},
         [](const Path& path) { SetField(path[2], "_speedMult", 0.5f); },
         "steady 4.00s 10.00u "},
        {"a high jump",
         {{-2, 0}, {0, 0}, {2, 0}, {4, 0}},
         [](const Path& path) { SetField(path[2], "_jumpHeight", 2.5f); },
         "steady 1.00s 2.00u "},
        {"a long jump",
         {{-2, 0}, {0, 0}, {10, 0}, {20, 0}},
         [](const Path& path) { SetField(path[2], "_jumpHeight", 2.5f); },
         "steady 2.00s 10.00u "},
        {"a jump on the spot",
         {{-2, 0}, {0, 0}, {0, 0}, {4, 0}},
         [](const Path& path) { SetField(path[2], "_jumpHeight", 2.5f); },
         "steady 1.00s 0.00u "},
        {"onto a step above",
         {{-2, 0}, {0, 0}, {0, 1}, {4, 1}},
         [](const Path& path) { SetField(path[2], "_jumpHeight", 2.5f); },
         "steady 1.00s 1.00u "},
        {"a fall of 10",
         {{-2, 10}, {0, 10}, {0, 0}, {4, 0}},
         [](const Path& path) { SetField(AddPreset(path[1]), "_isVerticalMovement", true); },
         "steady 2.00s 10.00u "},
    };
    for (const auto& testCase : cases) {
        TestWorld world;
        const Path path(testCase.Positions);
        testCase.ChangePath(path);
        EXPECT_EQ(DescribePhases(BuildMiddleSegment(path).PhaseDurations), testCase.ExpectedPhases) << testCase.Description;
    }
}

struct EvaluationTest : testing::Test {
    EvaluatedFrame Evaluate(LevelSegment& segment, float time) const {
        return LevelSegmentEvaluator::EvaluateByLocalTime(segment, time, Hero);
    }
    TestWorld World;
    Kelmar::Characters::Hero::HeroCharacterController& Hero = AddHero();
};

TEST_F(EvaluationTest, TheHeroHoldsAcceleratesAndRuns) {
    const Path path{{-10, 0}, {0, 0}, {10, 0}, {20, 0}};
    AddPreset(path[1], 1.5f);
    LevelSegment segment = BuildMiddleSegment(path);
    const float fullSpeed = 5 / Hero.MoveSpeed();
    const struct {
        float Time, X, Speed;
    } cases[] = {{0.5f, 0, 0}, {1.5f, 0, 0}, {2, 0.625f, fullSpeed / 2}, {2.5f, 2.5f, 1}, {3, 5, 1}, {3.999f, 9.995f, 1}, {4.5f, 10, 0}};
    for (const auto& testCase : cases) {
        const EvaluatedFrame frame = Evaluate(segment, testCase.Time);
        EXPECT_NEAR(frame.WorldPosition.x, testCase.X, 1e-3) << testCase.Time;
        EXPECT_NEAR(frame.Speed, testCase.Speed, 1e-3) << testCase.Time;
        EXPECT_EQ(frame.DirectionSign, 1);
    }
}

TEST(SegmentTest, TheAccelerationIsConstant) {
    const LevelSegmentPhase phase{4, 2};  // units, seconds
    EXPECT_FLOAT_EQ(LevelSegmentEvaluator::EvaluateAccelerationPhase(phase, 1, 8), 0.125f);
    EXPECT_FLOAT_EQ(LevelSegmentEvaluator::EvaluateAccelerationPhaseSpeed(phase, 2), 4);
    EXPECT_EQ(LevelSegmentEvaluator::GetWaypointName(nullptr), "None");
}

TEST_F(EvaluationTest, TheHeroJumpsInAnArcWithFlips) {
    const Path path{{-4, 0}, {0, 0}, {4, 1}, {8, 1}};
    SetField(path[2], "_jumpHeight", 2.0f);
    SetField(path[2], "_numFrontFlips", 2);
    LevelSegment segment = BuildMiddleSegment(path);
    const float halfDuration = segment.Duration / 2;
    EXPECT_NEAR(Evaluate(segment, halfDuration).WorldPosition.x, 2, 1e-3);
    EXPECT_NEAR(Evaluate(segment, halfDuration).WorldPosition.y, 2.5f, 1e-3);
    const auto upDirection = [&](float progress) {
        return Evaluate(segment, progress * segment.Duration).PitchRollRotation * Vec3(0, 1, 0);
    };
    EXPECT_NEAR(upDirection(0.5f).y, 1, 1e-3) << "one of the two flips is complete";
    EXPECT_NEAR(upDirection(0.326f).y, -1, 2e-2)
        << "the default curve is smooth, so the first quarter of the rotation takes a third of the time";
    EXPECT_NEAR(upDirection(0.999f).y, 1, 1e-3);

    auto& curve = Content::Make<Kelmar::Characters::Hero::HeroFlipAnimCurve>();
    SetField(curve, "_AnimationCurve", AnimationCurve::Straight());
    SetField(path[2], "_FlipCurveOverride", Ref<Kelmar::Characters::Hero::AHeroFlipCurve>(&curve));
    EXPECT_NEAR(upDirection(0.25f).y, -1, 1e-3) << "with a linear curve, the first quarter of the rotation takes a quarter of the time";

    SetField(path[2], "_numFrontFlips", 0);
    path[2].RotationFlipControlPoints() = {0.9f, 0.2f};
    segment = BuildMiddleSegment(path);
    const auto forwardZ = [&](float progress) {
        return (Evaluate(segment, progress * segment.Duration).PitchRollRotation * Vec3(0, 0, 1)).z;
    };
    EXPECT_NEAR(forwardZ(0.1f), 1, 1e-3);
    EXPECT_NEAR(forwardZ(0.55f), -1, 1e-3);
    EXPECT_NEAR(forwardZ(0.95f), 1, 1e-3);
}

// The segment takes two seconds. The aim fades in during the first 0.25 seconds and fades out during the last 0.25 seconds.
TEST_F(EvaluationTest, TheAimSweepsAndFades) {
    const Path path{{-10, 0}, {0, 0}, {10, 0}, {20, 0}, {30, 0}};
    SetAim(path[2], 40, -20);
    SetField(path[2].AimingSequence(), "linkedEnemies", std::vector<Ref<Kelmar::BaseNonPlayerCharacterController>>{});
    LevelSegment segment = BuildMiddleSegment(path);
    segment.AllEnemiesKilledAtLocalTime = 5;  // the enemies survive this segment
    const auto aimAngle = [&](float time) {
        const Vec3 aim = Evaluate(segment, time).AimRotation * Vec3(0, 0, 1);
        return glm::degrees(std::atan2(aim.y, aim.z));
    };
    EXPECT_NEAR(aimAngle(0.25f), 40, 1e-2);
    EXPECT_NEAR(aimAngle(1), 10, 1e-2);
    EXPECT_NEAR(aimAngle(1.75f), -20, 1e-2);

    const auto describeIntensities = [&] {
        std::string description;
        for (const float time : {0.f, 0.125f, 0.25f, 1.f, 1.2f, 1.75f, 1.875f, 2.f}) {
            char text[16];
            std::snprintf(text, sizeof text, "%.2f ", Evaluate(segment, time).AimIntensity);
            description += text;
        }
        return description;
    };
    segment.AllEnemiesKilledAtLocalTime = 1.75f;
    EXPECT_EQ(describeIntensities(), "0.00 0.50 1.00 1.00 1.00 1.00 0.50 0.00 ");
    segment.AllEnemiesKilledAtLocalTime = 1.075f;
    EXPECT_EQ(describeIntensities(), "0.00 0.50 1.00 1.00 0.50 0.00 0.00 0.00 ") << "the aim fades out when all enemies are dead";
    SetAim(path[1], 0, 0);
    SetAim(path[3], 0, 0);
    EXPECT_EQ(describeIntensities(), "1.00 1.00 1.00 1.00 1.00 1.00 1.00 1.00 ")
        << "the aim does not fade between segments that both have an aim";

    SetField(path[2], "_speedMult", 8.0f);  // the segment takes a quarter of a second, which is shorter than both fades together
    path[1].SetIsAimingSequenceEnabled(false);
    path[3].SetIsAimingSequenceEnabled(false);
    segment = BuildMiddleSegment(path);
    for (const float time : {0.f, 0.1f, 0.2f}) EXPECT_TRUE(std::isfinite(Evaluate(segment, time).AimRotation.x));
}
