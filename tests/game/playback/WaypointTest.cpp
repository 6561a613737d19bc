#include <gtest/gtest.h>

#include "engine/platform/Application.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/waypoints/WaypointLinks.h"
#include "tests/game/playback/Path.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Level;

TEST(WaypointTest, AVerticalSegmentKeepsThePreviousDirection) {
    TestWorld world;
    const Path path{{0, 0}, {4, 0}, {4, 5}, {4, 9}, {1, 9}};
    const int expectedDirections[] = {0, 1, 1, 1, -1};
    for (std::size_t i = 0; i < 5; ++i) EXPECT_EQ(path[i].GetDirection(), expectedDirections[i]) << i;
    const Path circle{{0, 0}, {0, 3}};
    circle[0].SetPreviousWaypoint(&circle[1]);
    EXPECT_EQ(circle[1].GetDirection(), 0);
}

TEST(WaypointTest, AnimatorPresetsDecideWhereTheHeroCanStand) {
    TestWorld world;
    const struct {
        bool IsPresetStableBefore, IsPresetStableAfter;
        bool IsStableBefore, HasStablePoint, IsPresetKept;  // expected
    } cases[] = {{true, true, true, true, false},
                 {true, false, true, true, false},
                 {false, true, false, true, true},
                 {false, false, false, false, false}};
    for (const auto& testCase : cases) {
        const Path path{{0, 0}};
        EXPECT_TRUE(path[0].IsStableBefore() && path[0].HasStablePoint());
        WaypointAnimatorPreset& preset = AddPreset(path[0]);
        SetField(preset, "_isStableBefore", testCase.IsPresetStableBefore);
        SetField(preset, "_isStableAfter", testCase.IsPresetStableAfter);
        EXPECT_EQ(path[0].IsStableBefore(), testCase.IsStableBefore);
        EXPECT_EQ(path[0].HasStablePoint(), testCase.HasStablePoint);
        path[0].RemoveUnstableAnimatorPresets();
        EXPECT_EQ(!path[0].HeroAnimationsToPlay().empty(), testCase.IsPresetKept);
        SetField(path[0], "_IsUnstable", true);
        EXPECT_FALSE(path[0].IsStableBefore() || path[0].HasStablePoint());
    }
}

TEST(WaypointTest, ALinkUpdatesBothWaypoints) {
    TestWorld world;
    Application::SetPlaying(false);
    const Path path{{0, 0}, {1, 0}, {2, 0}}, otherPath{{0, 1}, {1, 1}};
    path[0].SetNextWaypoint(&otherPath[1]);
    EXPECT_EQ(path[1].PreviousWaypoint(), nullptr);
    EXPECT_EQ(otherPath[1].PreviousWaypoint(), &path[0]);
    EXPECT_EQ(otherPath[0].NextWaypoint(), nullptr) << "the old link is removed from both waypoints";
    EXPECT_FALSE(path[0].HasAnyConflictingLink());

    Application::SetPlaying(true);
    path[2].SetNextWaypoint(&otherPath[1]);
    EXPECT_EQ(otherPath[1].PreviousWaypoint(), &path[0]) << "in play, the other waypoint keeps its link";
    EXPECT_TRUE(path[2].HasAnyConflictingLink());
    path[2].AutoLink();
    EXPECT_EQ(path[2].NextWaypoint(), nullptr);
}

TEST(WaypointTest, TheOutermostOperationNamesTheUndoStep) {
    TestWorld world;
    const Path path{{0, 0}};
    EXPECT_EQ(path[0].UndoMessage(), "Waypoint Operation");
    Kelmar::Utils::OverridableString label("Waypoint Operation");
    {
        const Kelmar::Utils::OverridableString::ScopedOverride linkMessage(label, "Change Link To Next Waypoint", 0);
        const Kelmar::Utils::OverridableString::ScopedOverride autoLinkMessage(label, "Auto-Link Waypoint", 1000);
        EXPECT_EQ(label.Value(), "Auto-Link Waypoint");
    }
    EXPECT_EQ(label.Value(), "Waypoint Operation");
}

TEST(WaypointTest, AutoLinkExtendsThePathThatWasSelectedLast) {
    TestWorld world;
    Application::SetPlaying(false);
    const Path path{{0, 0}, {1, 0}, {2, 0}}, newPath{{3, 0}};
    path[0].OnSelectedInInspector();
    newPath[0].OnSelectedInInspector();
    newPath[0].AutoLink();
    EXPECT_EQ(newPath[0].PreviousWaypoint(), &path[2]);
    EXPECT_EQ(path[2].NextWaypoint(), &newPath[0]);
}

TEST(WaypointTest, ChangingTheTimesOfAnAimKeepsTheAngleAtEachMoment) {
    TestWorld world;
    const Path path{{0, 0}};
    SetAim(path[0], 40, 0);
    AimingSequence& aiming = path[0].AimingSequence();
    aiming.SetAimTemporalBounds({0.25f, 0.5f});
    EXPECT_FLOAT_EQ(aiming.StartAngle(), 30);
    EXPECT_FLOAT_EQ(aiming.EndAngle(), 20);
}
