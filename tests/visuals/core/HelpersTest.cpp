#include <gtest/gtest.h>

#include <array>

#include "engine/core/Math.h"
#include "engine/ui/Canvas.h"
#include "tests/support/TestWorld.h"
#include "visuals/core/MathHelper.h"
#include "visuals/core/ObjectExtensions.h"

using namespace Engine;
using Brindle::Framework::Core::Extensions::ObjectExtensions;
using Brindle::Framework::Core::Helpers::MathHelper;

namespace {

void ExpectNear(Vec2 found, Vec2 expected) { EXPECT_LT(glm::distance(found, expected), 1e-4f) << found.x << ", " << found.y; }

TEST(MathHelper, AWholeMultipleIsTheEndAndNotTheStart) {
    for (const auto& [n, m, expected] : {std::array{2.f, 1.f, 1.f}, {0.5f, 1.f, 0.5f}, {0.f, 1.f, 0.f}, {3.f, 0.f, 0.f}, {7.5f, 2.f, 1.5f}})
        EXPECT_NEAR(MathHelper::Modulo(n, m), expected, 1e-5f) << n << " of " << m;
}

TEST(MathHelper, WalksRoundShapes) {
    ExpectNear(MathHelper::GetRectPositionUniform(4, 2, 0.125f), {2, 0});
    ExpectNear(MathHelper::GetRectPositionUniform(4, 2, 0.625f), {2, -2});
    ExpectNear(MathHelper::GetRectPosition(4, 2, 0.5f), {4, -2});
    ExpectNear(MathHelper::GetRectPosition(0, 2, 0.25f), {0.0001f, -1});
    ExpectNear(MathHelper::GetRectPosition(4, 2, 1), {0, 0});
    ExpectNear(MathHelper::GetCirclePosition(3, 2, 0), {0, 2});

    const std::array path = {Vec2(0, 0), Vec2(0, 0), Vec2(2, 0), Vec2(2, 2)};
    ExpectNear(MathHelper::GetLinePosition(path, 0, false), {0, 0});
    ExpectNear(MathHelper::GetLinePosition(path, 0.25f, false), {1, 0});
    ExpectNear(MathHelper::GetLinePosition(path, 1.5f, false), {2, 4});
    ExpectNear(MathHelper::GetLinePosition(path, 1.5f, true), {2, 0});
    ExpectNear(MathHelper::GetLinePosition({}, 0.5f, false), {0, 0});
}

TEST(ObjectExtensions, FindTheOwnComponentFirstAndLookIntoSleepingOnesOnRequest) {
    TestWorld world;
    SceneObject& top = SceneObject::Make("Top", {}, true);
    SceneObject& child = SceneObject::Make("Child", &top.GetTransform(), true);
    SceneObject& asleep = SceneObject::Make("Asleep", &child.GetTransform(), true);
    CanvasGroup &first = top.Add<CanvasGroup>(), &second = child.Add<CanvasGroup>(), &third = asleep.Add<CanvasGroup>();
    asleep.SetActive(false);
    using Found = std::vector<CanvasGroup*>;
    EXPECT_EQ(ObjectExtensions::GetComponentsWithChildren<CanvasGroup>(child, false), (Found{&second}));
    EXPECT_EQ(ObjectExtensions::GetComponentsWithChildren<CanvasGroup>(asleep, false), (Found{&third}));
    EXPECT_EQ(ObjectExtensions::GetComponentsInHierarchy<CanvasGroup>(asleep, true), (Found{&first, &second, &third}));
    EXPECT_EQ(ObjectExtensions::GetComponentsInHierarchy<CanvasGroup>(asleep, false), (Found{&first, &second}));
}

}  // namespace
