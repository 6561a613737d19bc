/*
 * Checks how a RectTransform gets its rectangle from the size of its parent together with anchors,
 * pivot, anchored position and size delta. The tests build a root of 400 x 200 units, put parts
 * under it, change some of these values and compare the result with fixed numbers. The pivot of
 * the root lies in its center, so the root reaches from (-200, -100) to (200, 100) in its own
 * space, and the expected values count from there.
 */
#include "engine/scene/RectTransform.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

namespace Engine {
namespace {

// The argument true makes Make() create the object with a RectTransform; the static_cast relies on
// this and would be undefined behavior with a plain Transform.
RectTransform& MakeRect(std::string name, Transform* parent = nullptr) {
    return static_cast<RectTransform&>(SceneObject::Make(std::move(name), parent, true).GetTransform());
}

RectTransform& MakeRoot(Vec2 size) {
    RectTransform& root = MakeRect("Root");
    root.SetSizeDelta(size);
    return root;
}

// Returns the rectangle in the local space of its parent, whose origin is the parent's pivot.
Rect RectInParent(const RectTransform& rectangle) {
    const Rect local = rectangle.LocalRect();
    return {local.x + rectangle.LocalPosition().x, local.y + rectangle.LocalPosition().y, local.width, local.height};
}

TEST(RectTransform, FollowsTheSizeOfItsParent) {
    struct Case {
        const char* Name;
        Vec2 AnchorMin, AnchorMax, Pivot, Position, SizeDelta;
        Rect Expected, AfterResize;
    };
    // In the third case the anchors span x from 100 to 200 in a parent 400 wide. The size delta of
    // -10 leaves a width of 90, the pivot lies at 150 + 5 = 155, and the left edge at 155 - 45 =
    // 110. In a parent 800 wide the anchors span 200 to 400, which gives a width of 190 and a left
    // edge at 305 - 95 = 210.
    const Case cases[] = {
        {"default values", {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {100, 100}, {-50, -50, 100, 100}, {-50, -50, 100, 100}},
        {"stretched", {0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {0, 0}, {-200, -100, 400, 200}, {-400, -150, 800, 300}},
        {"right quarter of the parent, with a margin",
         {0.75f, 0},
         {1, 1},
         {0.5f, 0.5f},
         {5, 0},
         {-10, -4},
         {110, -98, 90, 196},
         {210, -148, 190, 296}},
        {"at the lower edge", {0.5f, 0}, {0.5f, 0}, {0.5f, 0}, {0, 20}, {60, 30}, {-30, -80, 60, 30}, {-30, -130, 60, 30}},
        {"at the upper left corner", {0, 1}, {0, 1}, {0, 1}, {10, -10}, {60, 30}, {-190, 60, 60, 30}, {-390, 110, 60, 30}},
    };
    TestWorld world;
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        RectTransform& root = MakeRoot({400, 200});
        RectTransform& rectangle = MakeRect("Part", &root);
        rectangle.SetAnchorMin(testCase.AnchorMin);
        rectangle.SetAnchorMax(testCase.AnchorMax);
        rectangle.SetPivot(testCase.Pivot);
        rectangle.SetAnchoredPosition(testCase.Position);
        rectangle.SetSizeDelta(testCase.SizeDelta);
        EXPECT_EQ(RectInParent(rectangle), testCase.Expected);
        root.SetSizeDelta({800, 300});
        EXPECT_EQ(RectInParent(rectangle), testCase.AfterResize);
        EXPECT_EQ(rectangle.AnchoredPosition(), testCase.Position);
    }
}

TEST(RectTransform, SettingOneOffsetDoesNotChangeTheOther) {
    TestWorld world;
    RectTransform& root = MakeRoot({400, 200});
    RectTransform& rectangle = MakeRect("Part", &root);
    rectangle.SetAnchorMin({0, 0});
    rectangle.SetAnchorMax({1, 1});
    rectangle.SetPivot({0.25f, 1});
    rectangle.SetOffsetMin({10, 20});
    rectangle.SetOffsetMax({-30, -40});
    EXPECT_EQ(rectangle.OffsetMin(), Vec2(10, 20));
    EXPECT_EQ(rectangle.OffsetMax(), Vec2(-30, -40));
    // The corners are (-200 + 10, -100 + 20) and (200 - 30, 100 - 40), whatever the pivot is, so
    // the size is 360 x 140.
    EXPECT_EQ(RectInParent(rectangle), (Rect{-190, -80, 360, 140}));
}

TEST(RectTransform, SettingThePositionChangesOnlyTheAnchoredPosition) {
    TestWorld world;
    RectTransform& root = MakeRoot({400, 200});
    RectTransform& rectangle = MakeRect("Part", &root);
    rectangle.SetAnchorMin({0, 0});
    rectangle.SetAnchorMax({0, 0});
    rectangle.SetLocalPosition({30, 40, 7});
    // Both anchors lie in the lower left corner at (-200, -100), so the anchored position is (30 +
    // 200, 40 + 100).
    EXPECT_EQ(rectangle.AnchoredPosition3D(), Vec3(230, 140, 7));
    rectangle.SetPosition({-200, -100, 0});
    EXPECT_EQ(rectangle.AnchoredPosition(), Vec2(0, 0));
    EXPECT_EQ(rectangle.SizeDelta(), Vec2(100, 100));
}

TEST(RectTransform, ANewParentKeepsThePoseOrTheAnchoredPosition) {
    TestWorld world;
    RectTransform& root = MakeRoot({400, 200});
    RectTransform& target = MakeRect("Target", &root);
    target.SetSizeDelta({200, 50});
    target.SetAnchoredPosition({100, 0});
    for (const bool keepsPose : {true, false}) {
        RectTransform& rectangle = MakeRect("Part", &root);
        rectangle.SetAnchorMin({0, 0});
        rectangle.SetAnchorMax({1, 0});
        rectangle.SetSizeDelta({-20, 30});
        rectangle.SetAnchoredPosition({0, 10});
        rectangle.SetParent(&target, keepsPose);
        EXPECT_EQ(rectangle.Size(), Vec2(180, 30));
        EXPECT_EQ(rectangle.SizeDelta(), Vec2(-20, 30));
        // The pivot of the part starts at (0, -100 + 10) in the world, and the anchors refer to
        // the point (100, -25) of the target. If the pose is kept, the part stays at (0, -90),
        // which is (-100, -65) from that point. Otherwise the anchored position (0, 10) is kept
        // and leads to (100, -15).
        EXPECT_EQ(rectangle.Position(), keepsPose ? Vec3(0, -90, 0) : Vec3(100, -15, 0));
        EXPECT_EQ(rectangle.AnchoredPosition(), keepsPose ? Vec2(-100, -65) : Vec2(0, 10));
    }
}

TEST(RectTransform, CopiesAdaptToTheSizeOfTheirNewParent) {
    TestWorld world;
    RectTransform& root = MakeRoot({400, 200});
    RectTransform& row = MakeRect("Row", &root);
    row.SetAnchorMin({0, 0.5f});
    row.SetAnchorMax({1, 0.5f});
    row.SetSizeDelta({0, 40});
    RectTransform& inner = MakeRect("Inner", &row);
    inner.SetAnchorMin({0, 0});
    inner.SetAnchorMax({1, 1});
    inner.SetSizeDelta({-10, -10});
    RectTransform& wide = MakeRoot({1000, 100});
    auto& copy = static_cast<RectTransform&>(Instantiate(Ref(&row.GetSceneObject()), &wide)->GetTransform());
    // The row stretches only in width: 1000 + 0 by 40. The inner part follows the copied row, 10
    // less in both directions.
    EXPECT_EQ(copy.Size(), Vec2(1000, 40));
    EXPECT_EQ(RectTransform::From(&copy.Child(0))->Size(), Vec2(990, 30));
}

}  // namespace
}  // namespace Engine
