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

std::string Text(const LevelSegmentPhaseDurations& phases) {  // seconds and units of each phase that there is
    std::string text;
    const auto add = [&](const char* name, const LevelSegmentPhase& phase) {
        char part[64];
        std::snprintf(part, sizeof part, "%s %.2fs %.2fu ", name, phase.Duration, phase.Distance);
        if (phase.Duration > 0) text += part;
    };
    add("hold", phases.HoldPhase);
    add("faster", phases.AccelerationPhase);
    add("steady", phases.LinearPhase);
    add("slower", phases.DecelerationPhase);
    return text;
}

// The way from the second to the third waypoint, at 5 units a second, reached in one second.
LevelSegment MiddleOf(const Path& path) {
    LevelSegmentBuilder builder;
    builder.Initialize(5, 5);
    return builder.Build(&path[1], &path[2], 0);
}

}  // namespace

TEST(SegmentTest, HoldsTurnsAndJumpsSetThePace) {
    using Change = std::function<void(const Path&)>;
    const Change nothing = [](const Path&) {};
    const struct {
        const char* Case;
        std::initializer_list<Vec2> Places;
        Change Author;
        std::string Phases;
    } cases[] = {
        {"running through", {{-10, 0}, {0, 0}, {10, 0}, {20, 0}}, nothing, "steady 2.00s 10.00u "},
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
         nothing,
         "faster 0.77s 1.50u slower 0.77s 1.50u "},
        {"to the path's end", {{-10, 0}, {0, 0}, {10, 0}}, nothing, "steady 2.00s 10.00u "},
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
    for (const auto& each : cases) {
        TestWorld world;
        const Path path(each.Places);
        each.Author(path);
        EXPECT_EQ(Text(MiddleOf(path).PhaseDurations), each.Phases) << each.Case;
    }
}

struct EvaluationTest : testing::Test {
    EvaluatedFrame At(LevelSegment& segment, float time) const { return LevelSegmentEvaluator::EvaluateByLocalTime(segment, time, Hero); }
    TestWorld World;
    Kelmar::Characters::Hero::HeroCharacterController& Hero = AddHero();
};

TEST_F(EvaluationTest, HeStandsSpeedsUpAndRuns) {
    const Path path{{-10, 0}, {0, 0}, {10, 0}, {20, 0}};
    AddPreset(path[1], 1.5f);
    LevelSegment segment = MiddleOf(path);
    const float fullSpeed = 5 / Hero.MoveSpeed();
    const struct {
        float Time, X, Speed;
    } cases[] = {{0.5f, 0, 0}, {1.5f, 0, 0}, {2, 0.625f, fullSpeed / 2}, {2.5f, 2.5f, 1}, {3, 5, 1}, {3.999f, 9.995f, 1}, {4.5f, 10, 0}};
    for (const auto& each : cases) {
        const EvaluatedFrame frame = At(segment, each.Time);
        EXPECT_NEAR(frame.WorldPosition.x, each.X, 1e-3) << each.Time;
        EXPECT_NEAR(frame.Speed, each.Speed, 1e-3) << each.Time;
        EXPECT_EQ(frame.DirectionSign, 1);
    }
}

// A jump of one second with two somersaults and a stretch that he flies backwards.
TEST(SegmentTest, SpeedingUpIsSteady) {
    const LevelSegmentPhase phase{4, 2};  // units, seconds
    EXPECT_FLOAT_EQ(LevelSegmentEvaluator::EvaluateAccelerationPhase(phase, 1, 8), 0.125f);
    EXPECT_FLOAT_EQ(LevelSegmentEvaluator::EvaluateAccelerationPhaseSpeed(phase, 2), 4);
    EXPECT_EQ(LevelSegmentEvaluator::GetWaypointName(nullptr), "None");
}

TEST_F(EvaluationTest, HeFliesInAnArcAndTurns) {
    const Path path{{-4, 0}, {0, 0}, {4, 1}, {8, 1}};
    SetField(path[2], "_jumpHeight", 2.0f);
    SetField(path[2], "_numFrontFlips", 2);
    LevelSegment segment = MiddleOf(path);
    const float half = segment.Duration / 2;
    EXPECT_NEAR(At(segment, half).WorldPosition.x, 2, 1e-3);
    EXPECT_NEAR(At(segment, half).WorldPosition.y, 2.5f, 1e-3);
    const auto pitch = [&](float part) { return At(segment, part * segment.Duration).PitchRollRotation * Vec3(0, 1, 0); };
    EXPECT_NEAR(pitch(0.5f).y, 1, 1e-3) << "one turn is done";
    EXPECT_NEAR(pitch(0.326f).y, -1, 2e-2) << "smoothly: a quarter of both comes after a third of the time";
    EXPECT_NEAR(pitch(0.999f).y, 1, 1e-3);

    auto& curve = Content::Make<Kelmar::Characters::Hero::HeroFlipAnimCurve>();
    SetField(curve, "_AnimationCurve", AnimationCurve::Straight());
    SetField(path[2], "_FlipCurveOverride", Ref<Kelmar::Characters::Hero::AHeroFlipCurve>(&curve));
    EXPECT_NEAR(pitch(0.25f).y, -1, 1e-3) << "evenly";

    SetField(path[2], "_numFrontFlips", 0);
    path[2].RotationFlipControlPoints() = {0.9f, 0.2f};
    segment = MiddleOf(path);
    const auto facing = [&](float part) { return (At(segment, part * segment.Duration).PitchRollRotation * Vec3(0, 0, 1)).z; };
    EXPECT_NEAR(facing(0.1f), 1, 1e-3);
    EXPECT_NEAR(facing(0.55f), -1, 1e-3);
    EXPECT_NEAR(facing(0.95f), 1, 1e-3);
}

// Two seconds with a fade of 0.25 at each end.
TEST_F(EvaluationTest, TheAimSweepsAndFades) {
    const Path path{{-10, 0}, {0, 0}, {10, 0}, {20, 0}, {30, 0}};
    SetAim(path[2], 40, -20);
    SetField(path[2].AimingSequence(), "linkedEnemies", std::vector<Ref<Kelmar::BaseNonPlayerCharacterController>>{});
    LevelSegment segment = MiddleOf(path);
    segment.AllEnemiesKilledAtLocalTime = 5;  // nobody is dealt with meanwhile
    const auto angle = [&](float time) {
        const Vec3 aim = At(segment, time).AimRotation * Vec3(0, 0, 1);
        return glm::degrees(std::atan2(aim.y, aim.z));
    };
    EXPECT_NEAR(angle(0.25f), 40, 1e-2);
    EXPECT_NEAR(angle(1), 10, 1e-2);
    EXPECT_NEAR(angle(1.75f), -20, 1e-2);

    const auto intensities = [&] {
        std::string text;
        for (const float time : {0.f, 0.125f, 0.25f, 1.f, 1.2f, 1.75f, 1.875f, 2.f}) {
            char part[16];
            std::snprintf(part, sizeof part, "%.2f ", At(segment, time).AimIntensity);
            text += part;
        }
        return text;
    };
    segment.AllEnemiesKilledAtLocalTime = 1.75f;
    EXPECT_EQ(intensities(), "0.00 0.50 1.00 1.00 1.00 1.00 0.50 0.00 ");
    segment.AllEnemiesKilledAtLocalTime = 1.075f;
    EXPECT_EQ(intensities(), "0.00 0.50 1.00 1.00 0.50 0.00 0.00 0.00 ") << "nobody is left";
    SetAim(path[1], 0, 0);
    SetAim(path[3], 0, 0);
    EXPECT_EQ(intensities(), "1.00 1.00 1.00 1.00 1.00 1.00 1.00 1.00 ") << "between two other sweeps";

    SetField(path[2], "_speedMult", 8.0f);  // a quarter of a second: shorter than its fades
    path[1].SetIsAimingSequenceEnabled(false);
    path[3].SetIsAimingSequenceEnabled(false);
    segment = MiddleOf(path);
    for (const float time : {0.f, 0.1f, 0.2f}) EXPECT_TRUE(std::isfinite(At(segment, time).AimRotation.x));
}
