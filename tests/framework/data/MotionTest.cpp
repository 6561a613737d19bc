#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Type.h"
#include "engine/motion/Tweens.h"
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Canvas.h"
#include "framework/data/ScreenSpace.h"
#include "framework/data/TweenExtensions.h"
#include "framework/data/WaitForFrames.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Utils;

namespace {

TEST(TweenExtensions, PunchesCanBeCombinedWithOtherMovements) {
    TestWorld world;
    Transform& coin = SceneObject::Make("Coin").GetTransform();
    TweenExtensions::TweenBlendablePunchPosition(coin, {1, 0, 0}, 0.4f, 6, 1);
    TweenExtensions::TweenBlendablePunchPosition(coin, {0, 2, 0}, 0.3f, 4, 1);
    world.RunFor(0.1);
    EXPECT_NE(coin.Position(), Vec3(0));
    coin.SetPosition(coin.Position() + Vec3(0, 0, 5));
    world.RunFor(1);
    EXPECT_LT(glm::length(coin.Position() - Vec3(0, 0, 5)), 1e-5f);
}

TEST(TweenExtensions, FlightsFollowAMovingTarget) {
    TestWorld world;
    Transform& coin = SceneObject::Make("Coin").GetTransform();
    SceneObject& purse = SceneObject::Make("Purse");
    purse.GetTransform().SetPosition({10, 0, 0});
    TweenExtensions::TweenMoveParabola(coin, purse.GetTransform(), Vec3(0), {0, 0, 1}, 3, 1, false).SetEase(Ease::Linear);
    world.RunFor(0.5);
    EXPECT_NEAR(std::abs(coin.Position().y), 3, 0.2);
    purse.GetTransform().SetPosition({8, 1, 0});
    world.RunFor(1);
    EXPECT_EQ(coin.Position(), Vec3(8, 1, 0));

    const Tween flight = TweenExtensions::TweenMove(coin, purse.GetTransform(), 1);
    world.RunFor(0.1);
    DestroyNow(&purse);
    world.RunFor(0.1);
    EXPECT_FALSE(flight.Exists());
}

TEST(CanvasGroupExtensions, HidingStopsAFade) {
    TestWorld world;
    CanvasGroup& group = SceneObject::Make("Group", {}, true).Add<CanvasGroup>();
    group.SetAlpha(0);
    CanvasGroupExtensions::SetVisible(group, true, 1, Ease::Linear);
    world.RunFor(0.5);
    EXPECT_GT(group.Alpha(), 0);
    CanvasGroupExtensions::SetVisible(group, false);
    world.RunFor(1);
    EXPECT_EQ(group.Alpha(), 0);
    EXPECT_FALSE(group.IsInteractable());
}

TEST(ParticleSystemExtensions, EmitTheRequestedNumberOfParticles) {
    TestWorld world;
    ParticleSystem& particles = SceneObject::Make("Sparks").Add<ParticleSystem>();
    EXPECT_EQ(ParticleSystemExtensions::GetDuration(particles), 1);
    particles.StartRoutine(ParticleSystemExtensions::EmitParticlesOverTime(&particles, 10, 0.3f));
    EXPECT_EQ(particles.Particles().size(), 1u);
    world.RunFor(0.5);
    EXPECT_EQ(particles.Particles().size(), 10u);
}

TEST(CameraCutout, ShowsAPartOfTheImageAndCanBeReset) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Camera");
    Camera& camera = object.Add<Camera>();
    camera.SetOrthographic(true);
    camera.SetOrthographicSize(10);
    camera.SetAspect(0.5f);
    CameraCutout& cutout = object.Add<CameraCutout>();
    cutout.Apply();
    EXPECT_EQ(object.GetTransform().Position(), Vec3(0));
    cutout.ViewportCutoutRect = {0, 0, 0.6f, 1};
    cutout.CameraCutoutRect = {0.4f, 0, 0.6f, 1};
    cutout.Apply();
    EXPECT_NEAR(object.GetTransform().Position().x, 2, 1e-5);
    EXPECT_NEAR(camera.Aspect(), 0.3f, 1e-5);
    std::swap(cutout.ViewportCutoutRect, cutout.CameraCutoutRect);
    cutout.Apply();
    EXPECT_NEAR(object.GetTransform().Position().x, -2, 1e-5);
    cutout.CameraCutoutRect = {0, 0, 0, 1};
    cutout.Apply();
    EXPECT_NEAR(camera.Aspect(), 0.3f, 1e-5) << "an empty cutout must change nothing";
    cutout.RestoreSettingsSnapshot();
    EXPECT_EQ(camera.OrthographicSize(), 10);
    EXPECT_EQ(object.GetTransform().Position(), Vec3(0));
    EXPECT_NEAR(camera.Aspect(), 0.5f, 1e-5);

    camera.SetAspect(0);  // the aspect ratio follows from the viewport
    cutout.TakeSettingsSnapshot();
    cutout.CameraCutoutRect = {0, 0, 0.5f, 1};
    cutout.Apply();
    cutout.RestoreSettingsSnapshot();
    const float fullAspect = camera.Aspect();
    camera.SetViewport({0, 0, 0.5f, 1});
    EXPECT_NEAR(camera.Aspect(), fullAspect / 2, 1e-5) << "after the reset, the aspect ratio must follow from the viewport again";
}

TEST(WaitForFrames, WaitsForTheGivenNumberOfChecks) {
    WaitForFrames wait(2);
    EXPECT_TRUE(wait.KeepWaiting());
    EXPECT_TRUE(wait.KeepWaiting());
    EXPECT_FALSE(wait.KeepWaiting());
    EXPECT_THROW(WaitForFrames(0), ArgumentRangeError);
}

}  // namespace
