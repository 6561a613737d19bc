#include "engine/render/CameraRig.h"

#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct Set {
    TestWorld World;
    Camera& Lens = SceneObject::Make("Camera").Add<Camera>();
    CameraRig& Rig = Lens.GetSceneObject().Add<CameraRig>();

    VirtualCamera& MakeCamera(Vec3 place, int priority) {
        VirtualCamera& camera = SceneObject::Make("Virtual").Add<VirtualCamera>();
        camera.GetTransform().SetPosition(place);
        camera.SetPriority(priority);
        return camera;
    }
    Vec3 Place() const { return Lens.GetTransform().Position(); }
    Vec2 OnScreen(const Transform& target) const { return Vec2(Lens.WorldToViewport(target.Position())); }
};

TEST(CameraRig, TheHighestPriorityWinsAndTiesGoToTheOneRaisedLast) {
    Set set;
    VirtualCamera& level = set.MakeCamera({0, 0, -20}, 0);
    VirtualCamera& shop = set.MakeCamera({10, 0, -20}, -1);
    set.World.RunFrame();
    EXPECT_EQ(set.Place(), Vec3(0, 0, -20));

    shop.SetPriority(100);
    set.World.RunFor(0.3);  // on its way
    EXPECT_NEAR(set.Place().x, 5, 0.6f);
    set.World.RunFor(0.4);
    EXPECT_NEAR(set.Place().x, 10, 0.001f);

    level.SetPriority(100);
    set.World.RunFor(1);
    EXPECT_NEAR(set.Place().x, 0, 0.001f);
    shop.SetPriority(100);  // the same again
    set.World.RunFor(1);
    EXPECT_NEAR(set.Place().x, 10, 0.001f);
    shop.GetSceneObject().SetActive(false);
    set.World.RunFor(1);
    EXPECT_NEAR(set.Place().x, 0, 0.001f);
}

TEST(CameraRig, CutsToANewLevelAndLeavesTheLensAlone) {
    Set set;
    const float field = set.Lens.FieldOfView();
    set.MakeCamera({0, 0, -20}, 0);
    set.World.RunFrame();
    set.MakeCamera({500, 0, -20}, 1);
    set.World.RunFrame();
    EXPECT_EQ(set.Place(), Vec3(500, 0, -20));
    EXPECT_EQ(set.Lens.FieldOfView(), field);
}

struct Framing : Set {
    Transform& Hero = SceneObject::Make("Hero").GetTransform();
    Transform& Enemy = SceneObject::Make("Enemy").GetTransform();
    TargetGroup& Group = SceneObject::Make("Group").Add<TargetGroup>();

    Framing() {
        Lens.SetAspect(9 / 16.f);
        Lens.SetFieldOfView(40);
        SceneObject& view = SceneObject::Make("View");
        view.SetActive(false);
        VirtualCamera& camera = view.Add<VirtualCamera>();
        camera.SetGroup(&Group);
        view.SetActive(true);
        Group.Add(&Hero, 1, 1);
        Enemy.SetPosition({7, 3, 0});
    }
};

TEST(TargetGroup, KeepsHeroAndEnemyInViewWithoutAJump) {
    Framing set;
    set.World.RunFor(1);
    {
        const Vec3 before = set.Place();
        set.Group.Add(&set.Enemy, 1, 1, 0.3f);
        set.World.RunFrame();
        EXPECT_LT(glm::distance(before, set.Place()), 0.2f);
    }
    set.World.RunFor(2);
    for (const Transform* member : {&set.Hero, &set.Enemy}) {
        const Vec2 at = set.OnScreen(*member);
        EXPECT_GT(at.x, 0.05f);
        EXPECT_LT(at.x, 0.95f);
        EXPECT_GT(at.y, 0.05f);
        EXPECT_LT(at.y, 0.95f);
    }
    // However far the others are, the hero stays inside.
    set.Enemy.SetPosition({40, 0, 0});
    set.World.RunFor(3);
    EXPECT_GT(set.OnScreen(set.Hero).x, 0.1f);
}

TEST(TargetGroup, AHeroHighAboveHisEnemyStaysBelowTheDisplaysOnAWideScreenToo) {
    Framing set;
    set.Hero.SetPosition({0, 9, 0});
    set.Enemy.SetPosition({});
    set.Group.Add(&set.Enemy, 1, 1);
    for (const float aspect : {9 / 16.f, 3 / 4.f}) {
        set.Lens.SetAspect(aspect);
        set.World.RunFor(3);
        EXPECT_LT(set.OnScreen(set.Hero).y, 0.67f) << aspect;
    }
}

TEST(TargetGroup, TheCameraDoesNotTrailBehindTheRunningHero) {
    Framing set;
    set.World.RunFor(1);
    for (int i = 0; i < 60; ++i) {
        set.Hero.SetPosition(set.Hero.Position() + Vec3(0.15f, 0, 0));
        set.World.RunFrame();
    }
    EXPECT_NEAR(set.Place().x, set.Hero.Position().x, 0.01f);
}

TEST(TargetGroup, AMemberThatIsLeavingTurnsBackAndADestroyedOneCountsNoMore) {
    Framing set;
    set.Group.Add(&set.Enemy, 1, 1);
    set.World.RunFor(2);
    const Vec3 both = set.Place();
    set.Group.Remove(&set.Enemy, 0.3f);
    set.Group.Add(&set.Enemy, 1, 1, 0.3f);  // in one call, as at a new segment
    set.World.RunFor(0.5);
    EXPECT_NEAR(glm::distance(both, set.Place()), 0, 0.01f);

    Destroy(&set.Enemy.GetSceneObject());
    set.World.RunFor(3);
    EXPECT_NEAR(set.Place().x, 0, 0.01f);
    set.Group.RemoveDestroyed();
    set.Group.Remove(&set.Rig.GetTransform(), 1);  // unknown: harmless
    set.World.RunFor(0.1);
    EXPECT_NEAR(set.Place().x, 0, 0.01f);
}

TEST(CameraNoise, ShakesInRealTimeAndRests) {
    Set set;
    VirtualCamera& camera = set.MakeCamera({0, 0, -20}, 0);
    CameraNoise& noise = camera.GetSceneObject().Add<CameraNoise>();
    set.World.RunFor(0.2);
    EXPECT_EQ(set.Place(), Vec3(0, 0, -20));
    Time::SetScale(0);
    noise.SetAmplitudeGain(2);
    float furthest = 0;
    for (int i = 0; i < 30; ++i) {
        set.World.RunFrame(0.04);  // one swing a frame
        furthest = std::max(furthest, glm::distance(set.Place(), Vec3(0, 0, -20)));
    }
    EXPECT_GT(furthest, 0.08f);
    EXPECT_LT(furthest, 0.35f);
    noise.SetAmplitudeGain(0);
    set.World.RunFrame();
    EXPECT_EQ(set.Place(), Vec3(0, 0, -20));
}

}  // namespace
