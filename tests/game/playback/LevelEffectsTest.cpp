#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/view/screen/ScreenManager.h"
#include "game/playback/camera/MinCameraFOV.h"
#include "game/playback/camera/VirtualCameraShake.h"
#include "game/playback/effects/HitFlash.h"
#include "game/playback/effects/LevelFx.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;

namespace {

struct LevelEffectsTest : testing::Test {
    LevelEffectsTest() {
        SceneObject::Make("Game").Add<KelmarGame>();
        auto& screens = SceneObject::Make("Screens").Add<Orvik::View::Screen::ScreenManager>();
        KelmarGame::RegisterService<Orvik::View::Screen::ScreenManager>(Value(&screens));
    }
    // Returns where a bubble shows its word.
    static Vec3 WordPosition(std::string_view bubbleName) {
        const SceneObject& bubble = *Scenes::FindObject(bubbleName);
        return bubble.GetTransform().PointToWorld(bubble.Get<ParticleSystem>()->Particles().front().Position);
    }
    TestWorld World{TestWorld::Content::Shipped};
};

}  // namespace

TEST_F(LevelEffectsTest, EffectsPlayOnceAndReturnToTheirPools) {
    LevelFx& effects = *LevelFx::Instance();
    SceneObject& hero = SceneObject::Make("Hero");
    effects.SpawnExplosionFx({5, 0, 0});
    effects.SpawnClickBubble({1, 2, 0}, &hero.GetTransform());
    effects.SpawnFloatingText({0, 3, 0}, "+5");
    EXPECT_EQ(hero.GetTransform().ChildCount(), 1);
    hero.GetTransform().SetPosition({1, 0, 0});
    const SceneObject& explosion = *Scenes::FindObject("Explosion(Clone)");
    const Transform& text = Scenes::FindObject("FloatingText(Clone)")->GetTransform().Child(0);
    EXPECT_EQ(explosion.GetTransform().Position(), Vec3(5, 0, 0));
    EXPECT_EQ(hero.GetTransform().Child(0).Position(), Vec3(2, 2, 0));
    World.RunFor(1.3);
    EXPECT_FALSE(explosion.IsActive());
    EXPECT_EQ(hero.GetTransform().ChildCount(), 0);
    EXPECT_GT(text.LocalPosition().y, 0.5f);
    World.RunFor(2);
    EXPECT_FALSE(Scenes::FindObject("FloatingText(Clone)"));

    for (int i = 0; i < 4; ++i) effects.SpawnHitBubble({});
    EXPECT_TRUE(Scenes::FindObject("HitBubble(Clone)"));
    KelmarGame::ScreenMgr()->OnScreenWillChangeSignal().Dispatch();
    EXPECT_FALSE(Scenes::FindObject("HitBubble(Clone)"));
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(LevelEffectsTest, AReusedTextIsVisibleForItsWholeDuration) {
    LevelFx::Instance()->SpawnFloatingText({0, 3, 0}, "+5");
    World.RunFor(2);
    KelmarGame::ScreenMgr()->OnScreenWillChangeSignal().Dispatch();
    EXPECT_FALSE(Scenes::FindObject("FloatingText(Clone)"));
    LevelFx::Instance()->SpawnFloatingText({0, 3, 0}, "+6");
    World.RunFor(2);
    EXPECT_TRUE(Scenes::FindObject("FloatingText(Clone)"));
}

TEST_F(LevelEffectsTest, WithoutAHeroMoneyDisappearsWhereItIs) {
    LevelFx::Instance()->SpawnBonusRewardParticle(
        {3, 0, 0}, *Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Coins"));
    const SceneObject& money = *Scenes::FindObject("BonusReward(Clone)");
    World.RunFor(0.3);
    EXPECT_TRUE(money.IsActive());
    EXPECT_EQ(money.GetTransform().Position(), Vec3(3, 0, 0));
    World.RunFor(0.3);
    EXPECT_FALSE(money.IsActive());
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(LevelEffectsTest, ANewBubbleHidesTheBubblesThatItWouldCover) {
    LevelFx& effects = *LevelFx::Instance();
    effects.SpawnHitBubble({});
    const ParticleSystem& hitBubble = *Scenes::FindObject("HitBubble(Clone)")->Get<ParticleSystem>();
    effects.SpawnHeadShotBubble({3, 0, 0});
    EXPECT_FALSE(hitBubble.Particles().empty());
    effects.SpawnHeadShotBubble({1, 1, 0});
    EXPECT_TRUE(hitBubble.Particles().empty());
}

TEST_F(LevelEffectsTest, ARepeatedWordStaysVisibleWhereItIs) {
    LevelFx& effects = *LevelFx::Instance();
    effects.SpawnHeadShotBubble({});
    SceneObject& first = *Scenes::FindObject("HeadshotBubble(Clone)");
    const Vec3 position = WordPosition("HeadshotBubble(Clone)");
    World.RunFor(0.5);
    effects.SpawnHeadShotBubble({1, 0, 0});
    EXPECT_TRUE(first.Get<ParticleSystem>()->Particles().empty());
    first.SetActive(false);
    EXPECT_EQ(WordPosition("HeadshotBubble(Clone)"), position);
    EXPECT_GT(Scenes::FindObject("HeadshotBubble(Clone)")->Get<ParticleSystem>()->Particles().front().Age, 0.3f);
}

TEST_F(LevelEffectsTest, BubblesFollowTheCameraToStayVisible) {
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    SetField(camera, "_IsMain", true);
    LevelFx::Instance()->SpawnHeadShotBubble(camera.ViewportToWorld({0.5f, 0.5f, 20}));
    camera.GetTransform().SetPosition({30, 0, 0});
    World.RunFor(0.1);
    constexpr Vec3 HalfWidth{1.75f, 0, 0};
    EXPECT_NEAR(camera.WorldToViewport(WordPosition("HeadshotBubble(Clone)") - HalfWidth).x, 0, 1e-3f);
}

TEST_F(LevelEffectsTest, BubblesStayInsideTheVisiblePartOfTheScreen) {
    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    SetField(camera, "_IsMain", true);
    constexpr Vec3 HalfSize{1.45f, 0.8f, 0};
    for (const auto& [x, y] : {std::pair(-0.1f, 0.4f), {0.5f, 0.4f}, {1.2f, 0.05f}, {0.5f, 0.95f}}) {
        LevelFx::Instance()->SpawnKillBubble(camera.ViewportToWorld({x, y, 20}));
        const Vec3 position = WordPosition("KillBubble(Clone)");
        const Vec3 lowerLeft = camera.WorldToViewport(position - HalfSize), upperRight = camera.WorldToViewport(position + HalfSize);
        EXPECT_TRUE(lowerLeft.x > -1e-3f && upperRight.x < 1.001f) << x;
        EXPECT_TRUE(lowerLeft.y > 0.109f && upperRight.y < 0.866f) << y;
        KelmarGame::ScreenMgr()->OnScreenWillChangeSignal().Dispatch();
    }
}

TEST_F(LevelEffectsTest, ASecondFlashRestartsTheFlashButNotTheBurnEffect) {
    SceneObject& body = SceneObject::Make("Body");
    HitFlash flash;
    SetField(flash, "renderers", std::vector<Ref<MeshRenderer>>{&body.Add<MeshRenderer>()});
    flash.Flash(true);
    World.RunFor(0.03);
    EXPECT_EQ(flash.GetFlash(), 1);
    flash.Flash(true);
    World.RunFor(0.03);
    EXPECT_EQ(flash.GetFlash(), 1) << "the second flash has restarted the duration";
    World.RunFor(0.05);
    EXPECT_EQ(flash.GetFlash(), 0);
    EXPECT_LT(flash.GetBurn(), 1);
    World.RunFor(0.7);
    EXPECT_FLOAT_EQ(flash.GetBurn(), 0.25f);
    flash.Flash(true);
    EXPECT_FLOAT_EQ(body.Get<MeshRenderer>()->PropertyOverrides().Values().Find(Shader::Property("_Burn"))->Value.x, 0.25f);
}

TEST_F(LevelEffectsTest, ABeatenCharacterTurnsDarkerUnlessHeIsBurnt) {
    SceneObject& body = SceneObject::Make("Body");
    HitFlash flash;
    SetField(flash, "renderers", std::vector<Ref<MeshRenderer>>{&body.Add<MeshRenderer>()});
    flash.Recede();
    World.RunFor(2.5);
    EXPECT_FLOAT_EQ(flash.GetBurn(), 0.4f);
    flash.Flash(true);
    flash.Recede();
    World.RunFor(2.5);
    EXPECT_FLOAT_EQ(flash.GetBurn(), 0.25f);
}

TEST_F(LevelEffectsTest, AllCamerasShakeAndKeepTheirMinimumFieldOfView) {
    SceneObject& view = SceneObject::Make("View");
    view.Add<VirtualCamera>();
    auto& shake = view.Add<VirtualCameraShake>();
    VirtualCameraShake::ShakeAll();
    EXPECT_EQ(shake.frequencyGain(), -1);
    auto& noise = view.Add<CameraNoise>();
    VirtualCameraShake::ShakeAll();
    EXPECT_EQ(noise.AmplitudeGain(), 2);
    World.RunFor(0.2);
    EXPECT_EQ(noise.AmplitudeGain(), 0);

    auto& camera = SceneObject::Make("Camera").Add<Camera>();
    camera.SetAspect(0.5f);
    camera.GetSceneObject().Add<MinCameraFOV>().SetMinHorizontalFOV(60);
    EXPECT_NEAR(camera.FieldOfView(), 98.2132f, 1e-4f);
}
