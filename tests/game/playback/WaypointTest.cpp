#include <gtest/gtest.h>

#include "engine/platform/Application.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"
#include "game/playback/waypoints/WaypointLinks.h"
#include "tests/game/playback/Path.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Level;

TEST(WaypointTest, TheDirectionLastsWhereThePathGoesStraightUp) {
    TestWorld world;
    const Path path{{0, 0}, {4, 0}, {4, 5}, {4, 9}, {1, 9}};
    const int directions[] = {0, 1, 1, 1, -1};
    for (std::size_t i = 0; i < 5; ++i) EXPECT_EQ(path[i].GetDirection(), directions[i]) << i;
    const Path circle{{0, 0}, {0, 3}};
    circle[0].SetPreviousWaypoint(&circle[1]);
    EXPECT_EQ(circle[1].GetDirection(), 0);
}

TEST(WaypointTest, PresetsSayWhereHeCanStop) {
    TestWorld world;
    const struct {
        bool Before, After, IsStableBefore, HasStablePoint, IsKept;
    } cases[] = {{true, true, true, true, false},
                 {true, false, true, true, false},
                 {false, true, false, true, true},
                 {false, false, false, false, false}};
    for (const auto& each : cases) {
        const Path path{{0, 0}};
        EXPECT_TRUE(path[0].IsStableBefore() && path[0].HasStablePoint());
        WaypointAnimatorPreset& preset = AddPreset(path[0]);
        SetField(preset, "_isStableBefore", each.Before);
        SetField(preset, "_isStableAfter", each.After);
        EXPECT_EQ(path[0].IsStableBefore(), each.IsStableBefore);
        EXPECT_EQ(path[0].HasStablePoint(), each.HasStablePoint);
        path[0].RemoveUnstableAnimatorPresets();
        EXPECT_EQ(!path[0].HeroAnimationsToPlay().empty(), each.IsKept);
        SetField(path[0], "_IsUnstable", true);
        EXPECT_FALSE(path[0].IsStableBefore() || path[0].HasStablePoint());
    }
}

TEST(WaypointTest, LinksKeepBothEndsInStep) {
    TestWorld world;
    Application::SetPlaying(false);
    const Path path{{0, 0}, {1, 0}, {2, 0}}, other{{0, 1}, {1, 1}};
    path[0].SetNextWaypoint(&other[1]);
    EXPECT_EQ(path[1].PreviousWaypoint(), nullptr);
    EXPECT_EQ(other[1].PreviousWaypoint(), &path[0]);
    EXPECT_EQ(other[0].NextWaypoint(), nullptr) << "its partner has gone";
    EXPECT_FALSE(path[0].HasAnyConflictingLink());

    Application::SetPlaying(true);
    path[2].SetNextWaypoint(&other[1]);
    EXPECT_EQ(other[1].PreviousWaypoint(), &path[0]) << "in play it keeps the way back that it has";
    EXPECT_TRUE(path[2].HasAnyConflictingLink());
    path[2].AutoLink();
    EXPECT_EQ(path[2].NextWaypoint(), nullptr);
}

TEST(WaypointTest, AChangeHasANameWhileItIsMade) {
    TestWorld world;
    const Path path{{0, 0}};
    EXPECT_EQ(path[0].UndoMessage(), "Waypoint Operation");
    Kelmar::Utils::OverridableString label("Waypoint Operation");
    {
        const Kelmar::Utils::OverridableString::ScopedOverride link(label, "Change Link To Next Waypoint", 0),
            all(label, "Auto-Link Waypoint", 1000);
        EXPECT_EQ(label.Value(), "Auto-Link Waypoint");
    }
    EXPECT_EQ(label.Value(), "Waypoint Operation");
}

TEST(WaypointTest, AutoLinkGoesOnWithThePathThatWasWorkedOn) {
    TestWorld world;
    Application::SetPlaying(false);
    const Path path{{0, 0}, {1, 0}, {2, 0}}, fresh{{3, 0}};
    path[0].OnSelectedInInspector();
    fresh[0].OnSelectedInInspector();
    fresh[0].AutoLink();
    EXPECT_EQ(fresh[0].PreviousWaypoint(), &path[2]);
    EXPECT_EQ(path[2].NextWaypoint(), &fresh[0]);
}

TEST(WaypointTest, OtherTimesOfAnAimKeepItsAngles) {
    TestWorld world;
    const Path path{{0, 0}};
    SetAim(path[0], 40, 0);
    AimingSequence& aiming = path[0].AimingSequence();
    aiming.SetAimTemporalBounds({0.25f, 0.5f});
    EXPECT_FLOAT_EQ(aiming.StartAngle(), 30);
    EXPECT_FLOAT_EQ(aiming.EndAngle(), 20);
}
