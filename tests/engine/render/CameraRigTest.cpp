#include "engine/render/CameraRig.h"

#include <gtest/gtest.h>

#include "engine/core/Math.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct RigWorld {
    TestWorld World;
    Camera& RealCamera = SceneObject::Make("Camera").Add<Camera>();
    CameraRig& Rig = RealCamera.GetSceneObject().Add<CameraRig>();

    VirtualCamera& MakeVirtualCamera(Vec3 position, int priority) {
        VirtualCamera& camera = SceneObject::Make("Virtual").Add<VirtualCamera>();
        camera.GetTransform().SetPosition(position);
        camera.SetPriority(priority);
        return camera;
    }
    Vec3 CameraPosition() const { return RealCamera.GetTransform().Position(); }
    // Where the object appears in the camera's view: (0, 0) is the bottom left corner, (1, 1) the top right corner.
    Vec2 ViewportPositionOf(const Transform& target) const { return Vec2(RealCamera.WorldToViewport(target.Position())); }
};

TEST(CameraRig, FollowsTheHighestPriorityAndAmongEqualsTheLatest) {
    RigWorld test;
    VirtualCamera& level = test.MakeVirtualCamera({0, 0, -20}, 0);
    VirtualCamera& shop = test.MakeVirtualCamera({10, 0, -20}, -1);
    test.World.RunFrame();
    EXPECT_EQ(test.CameraPosition(), Vec3(0, 0, -20));

    shop.SetPriority(100);
    test.World.RunFor(0.3);  // half of the time that the blend to the other camera takes
    EXPECT_NEAR(test.CameraPosition().x, 5, 0.6f);
    test.World.RunFor(0.4);
    EXPECT_NEAR(test.CameraPosition().x, 10, 0.001f);

    level.SetPriority(100);
    test.World.RunFor(1);
    EXPECT_NEAR(test.CameraPosition().x, 0, 0.001f);
    shop.SetPriority(100);  // the priority does not change, but this camera is now the latest
    test.World.RunFor(1);
    EXPECT_NEAR(test.CameraPosition().x, 10, 0.001f);
    shop.GetSceneObject().SetActive(false);
    test.World.RunFor(1);
    EXPECT_NEAR(test.CameraPosition().x, 0, 0.001f);
}

TEST(CameraRig, DoesNotBlendOverLargeDistancesOrChangeTheFieldOfView) {
    RigWorld test;
    const float fieldOfView = test.RealCamera.FieldOfView();
    test.MakeVirtualCamera({0, 0, -20}, 0);
    test.World.RunFrame();
    test.MakeVirtualCamera({500, 0, -20}, 1);
    test.World.RunFrame();
    EXPECT_EQ(test.CameraPosition(), Vec3(500, 0, -20));
    EXPECT_EQ(test.RealCamera.FieldOfView(), fieldOfView);
}

struct GroupWorld : RigWorld {
    Transform& Hero = SceneObject::Make("Hero").GetTransform();
    Transform& Enemy = SceneObject::Make("Enemy").GetTransform();
    TargetGroup& Group = SceneObject::Make("Group").Add<TargetGroup>();
    VirtualCamera* View;

    GroupWorld() {
        RealCamera.SetAspect(9 / 16.f);
        RealCamera.SetFieldOfView(40);
        SceneObject& view = SceneObject::Make("View");
        view.SetActive(false);
        View = &view.Add<VirtualCamera>();
        View->SetGroup(&Group);
        view.SetActive(true);
        Group.Add(&Hero, 1, 1);
        Enemy.SetPosition({7, 3, 0});
    }
};

TEST(TargetGroup, KeepsHeroAndEnemyInViewAndMovesSmoothly) {
    GroupWorld test;
    test.World.RunFor(1);
    {
        const Vec3 before = test.CameraPosition();
        test.Group.Add(&test.Enemy, 1, 1, 0.3f);
        test.World.RunFrame();
        EXPECT_LT(glm::distance(before, test.CameraPosition()), 0.2f);
    }
    test.World.RunFor(2);
    for (const Transform* member : {&test.Hero, &test.Enemy}) {
        const Vec2 position = test.ViewportPositionOf(*member);
        EXPECT_GT(position.x, 0.05f);
        EXPECT_LT(position.x, 0.95f);
        EXPECT_GT(position.y, 0.05f);
        EXPECT_LT(position.y, 0.95f);
    }
    // The first member stays in view even if another member is too far away to fit.
    test.Enemy.SetPosition({40, 0, 0});
    test.World.RunFor(3);
    EXPECT_GT(test.ViewportPositionOf(test.Hero).x, 0.08f);
}

TEST(TargetGroup, AHeroHighAboveHisEnemyIsNotHiddenByTheHud) {
    GroupWorld test;
    test.Hero.SetPosition({0, 9, 0});
    test.Enemy.SetPosition({});
    test.Group.Add(&test.Enemy, 1, 1);
    for (const float aspect : {9 / 16.f, 3 / 4.f}) {
        test.RealCamera.SetAspect(aspect);
        test.World.RunFor(3);
        EXPECT_LT(test.ViewportPositionOf(test.Hero).y, 0.75f) << aspect;
    }
}

TEST(TargetGroup, TurningTowardsAFarEnemyShowsBothLarger) {
    GroupWorld test;
    test.Hero.SetPosition({300, 0, 0});
    test.Enemy.SetPosition({309, 0, 0});
    test.Group.Add(&test.Enemy, 1, 1);
    test.View->GetTransform().SetRotation(Math::FromEuler({2.5f, 0, 0}));
    test.World.RunFor(2);
    const auto sizeOf = [&](const Transform& member) {
        return test.RealCamera.WorldToViewport(member.Position() + Vec3(0, 1, 0)).y - test.ViewportPositionOf(member).y;
    };
    const float heroSize = sizeOf(test.Hero), enemySize = sizeOf(test.Enemy), heroHeight = test.ViewportPositionOf(test.Hero).y;

    SetField(*test.View, "_MaxTurn", 28.f);
    for (int i = 0; i < 120; ++i) {
        test.World.RunFrame();
        EXPECT_NEAR(test.ViewportPositionOf(test.Hero).y, heroHeight, 0.03f);
    }
    EXPECT_GT(sizeOf(test.Hero), 1.15f * heroSize);
    EXPECT_GT(sizeOf(test.Enemy), enemySize);
    EXPECT_GT(test.ViewportPositionOf(test.Hero).x, 0.05f);
    EXPECT_LT(test.ViewportPositionOf(test.Enemy).x, 0.95f);
}

TEST(TargetGroup, AWideViewTurnsLessSoThatItsBorderDoesNotShowTheEndOfTheBackground) {
    GroupWorld test;
    test.Enemy.SetPosition({9, 0, 0});
    test.Group.Add(&test.Enemy, 1, 1);
    test.RealCamera.SetFieldOfView(39);
    SetField(*test.View, "_MaxTurn", 50.f);
    const auto angleAt = [&](float viewportX) {
        const Vec3 direction = test.RealCamera.ViewportToWorld({viewportX, 0.5f, 10}) - test.CameraPosition();
        return glm::degrees(std::atan2(direction.x, direction.z));
    };
    const struct { float Aspect, Turn; } cases[] = {{9 / 20.f, 50}, {9 / 16.f, 50}, {3 / 4.f, 50}, {16 / 9.f, 28}, {2.2f, 23}};
    for (const auto& testCase : cases) {
        test.RealCamera.SetAspect(testCase.Aspect);
        test.World.RunFor(3);
        EXPECT_NEAR(angleAt(0.5f), testCase.Turn, 0.5f) << testCase.Aspect;
        EXPECT_LT(angleAt(1), 65.5f) << testCase.Aspect;
    }
}

TEST(TargetGroup, TheCameraDoesNotLagBehindTheRunningHero) {
    GroupWorld test;
    test.World.RunFor(1);
    for (int i = 0; i < 60; ++i) {
        test.Hero.SetPosition(test.Hero.Position() + Vec3(0.15f, 0, 0));
        test.World.RunFrame();
    }
    EXPECT_NEAR(test.CameraPosition().x, test.Hero.Position().x, 0.01f);
}

TEST(TargetGroup, MembersCanReturnWhileLeavingAndAreIgnoredWhenDestroyed) {
    GroupWorld test;
    test.Group.Add(&test.Enemy, 1, 1);
    test.World.RunFor(2);
    const Vec3 positionWithBoth = test.CameraPosition();
    test.Group.Remove(&test.Enemy, 0.3f);
    test.Group.Add(&test.Enemy, 1, 1, 0.3f);  // in the same frame
    test.World.RunFor(0.5);
    EXPECT_NEAR(glm::distance(positionWithBoth, test.CameraPosition()), 0, 0.01f);

    Destroy(&test.Enemy.GetSceneObject());
    test.World.RunFor(3);
    EXPECT_NEAR(test.CameraPosition().x, 0, 0.01f);
    test.Group.RemoveDestroyed();
    test.Group.Remove(&test.Rig.GetTransform(), 1);  // has no effect, because the object is not a member
    test.World.RunFor(0.1);
    EXPECT_NEAR(test.CameraPosition().x, 0, 0.01f);
}

TEST(TargetGroup, AMemberFromContentFadesToItsNewWeight) {
    GroupWorld test;
    SetField(test.Group, "_Members", std::vector<TargetMember>{{.Target = &test.Hero}, {.Target = &test.Enemy, .Weight = 0}});
    test.Group.Add(&test.Enemy, 1, 1, /*fadeSeconds=*/1);  // before the first frame, CurrentWeight is not set
    test.World.RunFrame();
    EXPECT_NEAR(test.CameraPosition().x, 0, 0.2f);
}

TEST(CameraNoise, ShakesInRealTimeAndReturnsToItsPosition) {
    RigWorld test;
    VirtualCamera& camera = test.MakeVirtualCamera({0, 0, -20}, 0);
    CameraNoise& noise = camera.GetSceneObject().Add<CameraNoise>();
    test.World.RunFor(0.2);
    EXPECT_EQ(test.CameraPosition(), Vec3(0, 0, -20));
    Time::SetScale(0);
    noise.SetAmplitudeGain(2);
    float largestDistance = 0;
    for (int i = 0; i < 30; ++i) {
        test.World.RunFrame(0.04);  // the camera shakes 25 times per second, so each frame sees another offset
        largestDistance = std::max(largestDistance, glm::distance(test.CameraPosition(), Vec3(0, 0, -20)));
    }
    EXPECT_GT(largestDistance, 0.08f);
    EXPECT_LT(largestDistance, 0.35f);
    noise.SetAmplitudeGain(0);
    test.World.RunFrame();
    EXPECT_EQ(test.CameraPosition(), Vec3(0, 0, -20));
}

}  // namespace
