#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/Animator.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/render/Ribbon.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/effects/SmokeTrail.h"
#include "game/playback/hero/HeroAimIK.h"
#include "game/playback/hero/HeroAnimFx.h"
#include "game/playback/hero/HeroAnimator.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/EvaluatedFrame.h"
#include "game/playback/weapons/WeaponController.h"
#include "tests/game/playback/Path.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Characters::Hero;

namespace {

struct HeroTest : testing::Test {
    HeroTest() {
        SceneObject::Make("Game").Add<KelmarGame>();
        Hero = &AddHero();
        World.RunFrame();
        Frame.YawRotation = Math::FromEuler({0, 90, 0});
        Frame.DirectionSign = 1;
    }
    void RunFrames(float seconds) {  // applies `Frame` to the hero in each frame
        for (; seconds > 0; seconds -= 1 / 60.f) {
            Hero->ApplyFrame(Frame, true);
            World.RunFrame();
        }
    }
    Transform& Body() const { return Hero->HeroAnimator().GetTransform(); }
    Transform& Bone(const char* name) const { return *FindDescendant(Body(), name); }
    SceneObject& Weapon() const {
        constexpr int boneCount = 2;  // FistR and OpenR come before the weapon
        return Bone("HandR").Child(boneCount).GetSceneObject();
    }

    TestWorld World{TestWorld::Content::Shipped};
    HeroCharacterController* Hero;
    Level::EvaluatedFrame Frame;
};

}  // namespace

TEST_F(HeroTest, TheHeroRunsInBothDirectionsAndStandsStill) {
    const struct {
        float Yaw, DirectionSign, Speed;
        bool IsRunning;
    } cases[] = {{90, 1, 1, true}, {-90, -1, 1, true}, {90, 1, 0, false}, {90, 0, 1, false}};
    for (const auto& testCase : cases) {
        Frame.YawRotation = Math::FromEuler({0, testCase.Yaw, 0});
        Frame.DirectionSign = testCase.DirectionSign;
        Frame.Speed = testCase.Speed;
        RunFrames(0.5f);
        const Quat previousRotation = Bone("LegL").LocalRotation();
        RunFrames(0.25f);
        EXPECT_EQ(Math::Angle(previousRotation, Bone("LegL").LocalRotation()) > 30, testCase.IsRunning)
            << testCase.Yaw << " " << testCase.Speed;
        EXPECT_NEAR(Body().Forward().x, testCase.Yaw > 0 ? 1 : -1, 1e-3);
    }
}

TEST_F(HeroTest, TheFeetDoNotSlideOnTheGroundAtAnySpeed) {
    Frame.Speed = 1;
    for (const float relativeSpeed : {1.f, 0.5f}) {
        Frame.RunAnimationSpeed = relativeSpeed;
        RunFrames(0.5f);
        int groundedFrameCount = 0;
        for (int i = 0; i < 60; ++i) {
            const Vec3 before = Bone("FootL").Position();
            Frame.WorldPosition.x += Hero->MoveSpeed() * relativeSpeed / 60;
            RunFrames(1 / 60.f);
            const Vec3 after = Bone("FootL").Position();
            const bool isOnGround = std::max(before.y, after.y) <= 0.13f;
            if (!isOnGround) continue;
            EXPECT_NEAR(after.x, before.x, 0.02f) << relativeSpeed;
            ++groundedFrameCount;
        }
        EXPECT_GT(groundedFrameCount, 3) << relativeSpeed;
    }
}

TEST_F(HeroTest, ASecondLineShowsWhereTheLaserIsTurningTo) {
    auto& fx = *Body().Get<HeroAnimFx>();
    std::vector<LineRenderer*> lines;
    Hero->AimLaser().GetSceneObject().GetAllInTree(lines, true);
    ASSERT_FALSE(lines.empty());
    auto& trail = SceneObject::Make("Trail").Add<LineRenderer>();
    SetField(fx, "aimLaser", Ref<LineRenderer>(lines[0]));
    SetField(fx, "laserTrail", Ref<LineRenderer>(&trail));
    SetField(fx, "laserPivot", Hero->AimLaser().RotationPivot());
    SetField(fx, "yawTransform", Ref<Transform>(Hero->YawRotationTransform()));
    fx.StartRoutine(fx.AimTrail());
    Frame.AimIntensity = 1;
    RunFrames(0.1f);
    Frame.AimRotation = Math::FromEuler({-40, 0, 0});
    RunFrames(0.02f);
    EXPECT_GT(trail.PointCount(), 1);
    const Quat trailRotation = trail.GetTransform().Rotation();
    EXPECT_NEAR(Math::Angle(trailRotation, lines[0]->GetTransform().Rotation()), 40, 0.5f);
    RunFrames(0.1f);
    EXPECT_EQ(trail.GetTransform().Rotation(), trailRotation) << "the trail keeps its rotation while the aim does not turn";
}

TEST_F(HeroTest, BothHandsPointTheWeaponAlongTheAimAndRecoil) {
    Frame.AimRotation = Math::FromEuler({-40, 0, 0});
    Frame.AimIntensity = 0.4f;
    RunFrames(0.3f);
    EXPECT_GT(glm::distance(Bone("HandR").Position(), Bone("HandL").Position()), 0.3f) << "the hands are still on their way";
    Frame.AimIntensity = 1;
    for (const float yaw : {90.f, -90.f}) {
        Frame.YawRotation = Math::FromEuler({0, yaw, 0});
        RunFrames(0.3f);
        const Vec3 aimDirection = Hero->AimLaser().GetWorldAimDirection();
        const Vec3 handPosition = Bone("HandR").Position();
        EXPECT_GT(glm::dot(Bone("HandR").Forward(), aimDirection), 0.999f);
        EXPECT_LT(glm::distance(handPosition, Bone("HandL").Position()), 0.2f);
        Body().Get<HeroAimIK>()->ShootRight();
        RunFrames(0.04f);
        EXPECT_LT(glm::dot(Bone("HandR").Position() - handPosition, aimDirection), -0.03f);
        RunFrames(0.4f);
        EXPECT_LT(glm::distance(Bone("HandR").Position(), handPosition), 0.01f);
    }
}

TEST_F(HeroTest, AnAfterimageStaysWhereTheHeroWas) {
    Frame.AimIntensity = 1;
    RunFrames(0.1f);
    Frame.WorldPosition = {2, 0, 0};
    RunFrames(0.1f);
    const Vec3 bodyPosition = Body().Position();
    Frame.WorldPosition = {2.5f, 0, 0};
    RunFrames(0.1f);
    EXPECT_LT(glm::distance(Scenes::FindObject("Image1")->GetTransform().Position(), bodyPosition), 0.01f);
}

TEST_F(HeroTest, TheHeroLooksAtTheNearestEnemyInHisAim) {
    class StandingEnemy : public EnemyCharacterController {
    public:
        static void Describe(TypeBuilder<StandingEnemy>& type) { type.Base<EnemyCharacterController>(); }
        void OnWake() override {}
        void OnFrame() override {}
    };
    RegisterType<StandingEnemy>();
    const auto addEnemy = [](Vec3 position) -> StandingEnemy& {
        SceneObject& object = SceneObject::Make("Villain");
        object.GetTransform().SetPosition(position);
        object.SetLayer(Layers::Find("Body"));
        object.Add<BoxCollider>();
        return object.Add<StandingEnemy>();
    };
    StandingEnemy &near = addEnemy({3, 2, 0}), &far = addEnemy({8, 1.3f, 0});
    addEnemy({-2, 1.3f, 0});  // behind the hero
    addEnemy({30, 1.3f, 0});  // too far away
    Frame.AimIntensity = 1;
    RunFrames(0.1f);
    HeroLookSensor sensor;
    SetField(sensor, "_LayerMask", LayerMask::All());
    Transform* target = nullptr;
    EXPECT_TRUE(sensor.TryScan(*Hero, target));
    EXPECT_EQ(target, &near.GetTransform());
    near.MarkForDeath();
    EXPECT_TRUE(sensor.TryScan(*Hero, target));
    EXPECT_EQ(target, &far.GetTransform());
}

TEST_F(HeroTest, ADeadHeroFallsAndIsRevivedByAReset) {
    Frame.AimIntensity = 1;
    RunFrames(0.1f);
    Hero->WeaponController->SetAmmoRemaining(1);
    Hero->Die();
    World.RunFor(0.5);
    EXPECT_FALSE(Hero->IsAlive());
    EXPECT_EQ(Hero->AimLaser().CurrentOpacity(), 0);
    EXPECT_LT(Body().Position().y, -0.5f) << "the body falls, because there is no ground";
    Hero->ResetState();
    Frame.AimIntensity = 0;
    RunFrames(0.1f);
    EXPECT_TRUE(Hero->IsAlive());
    EXPECT_EQ(Hero->WeaponController->AmmoRemaining(), Hero->WeaponController->MagazineCapacity());
    EXPECT_LT(glm::distance(Body().Position(), Vec3(0)), 1e-3f);
    EXPECT_GT(Body().Up().y, 0.999f);
}

TEST_F(HeroTest, TheHeroCanAimAfterADeathDuringTheReloadAnimation) {
    Hero->WeaponController->SetAmmoRemaining(1);
    Hero->WeaponController->Reload();
    RunFrames(0.2f);
    Hero->Die();
    World.RunFor(0.5);
    Hero->ResetState();
    Frame.AimIntensity = 1;
    RunFrames(0.2f);
    const auto& animator = *Body().Get<Animator>();
    EXPECT_EQ(animator.LayerWeight(animator.LayerIndex("Aim")), 1);
}

TEST_F(HeroTest, AnimationsOfTheUpperBodyFadeInScaledTimeAndFromTheirCurrentWeight) {
    const auto& animator = *Body().Get<Animator>();
    const auto getWeight = [&] { return animator.LayerWeight(animator.LayerIndex("UpperBody")); };
    constexpr float fadeSeconds = 0.2f;
    Time::SetScale(0.5f);
    Hero->HeroAnimator().SetUpperBodyAnimInProgress(true, fadeSeconds);
    World.RunFor(0.2);
    const float weight = getWeight();
    EXPECT_NEAR(weight, 0.5f, 0.2f) << "in slow motion, half of the fade has passed";
    Hero->HeroAnimator().SetUpperBodyAnimInProgress(false, fadeSeconds);
    World.RunFor(0.05);
    EXPECT_TRUE(0 < getWeight() && getWeight() <= weight) << "the fade-out does not begin at the full weight";
    World.RunFor(0.4);
    EXPECT_EQ(getWeight(), 0);
}

TEST_F(HeroTest, AResetRemovesTheGunSmoke) {
    const auto& smoke = *Instantiate(Content::Load<SceneObject>("Effects/GunSmoke"), &Weapon().GetTransform());
    const auto& trail = *smoke.Get<TrailRenderer>();
    smoke.Get<SmokeTrail>()->Shot();
    RunFrames(0.1f);
    EXPECT_GT(trail.PointCount(), 0);
    Hero->Die();
    Hero->ResetState();
    World.RunFor(0.1);
    EXPECT_EQ(trail.PointCount(), 0);
}

TEST_F(HeroTest, TheHeroFliesInOnThePopUpsTrack) {
    SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
    World.RunFrame();
    Body().Get<HeroAnimFx>()->FlyIn();
    World.RunFrame();
    EXPECT_GT(Body().Position().y, 19);
    EXPECT_TRUE(Orvik::Core::AGame::Service<Orvik::SequenceActions::ISequencer>()->GetTrackSequence("PopUps")->IsPlaying());
    World.RunFor(0.8);
    EXPECT_NEAR(Body().Position().y, 0, 1e-3);
    EXPECT_LT(Body().Forward().z, -0.99f) << "the hero looks at the player";
    EXPECT_TRUE(World.RunUntil([&] { return Body().Forward().x < -0.5f; })) << "he turns to the left, so that he need not turn back";
    EXPECT_TRUE(World.RunUntil([&] { return Body().Forward().z > 0.9f; })) << "he turns until the player sees his back";
    World.RunFor(0.1);
    EXPECT_GT(Body().Forward().x, 0.99f) << "then he turns in the direction of his path";
}

TEST_F(HeroTest, AThrownWeaponReturnsSoonOrWithTheNextMagazine) {
    HeroAnimFx& fx = *Body().Get<HeroAnimFx>();
    fx.Throw(false);
    EXPECT_FALSE(Weapon().IsActive());
    World.RunFor(0.05);
    fx.Throw(false);
    World.RunFor(0.05);
    EXPECT_FALSE(Weapon().IsActive()) << "the second throw restarts the animation";
    World.RunFor(0.05);
    EXPECT_TRUE(Weapon().IsActive());
    fx.Throw(true);
    World.RunFor(0.2);
    EXPECT_FALSE(Weapon().IsActive());
    fx.Reload();
    World.RunFor(0.55);
    EXPECT_TRUE(Weapon().IsActive());
    EXPECT_TRUE(Body().Get<SkinnedRenderer>()->PropertyOverrides().Values().IsEmpty()) << "the light effect of the reload has ended";
}

TEST_F(HeroTest, TheEyesBlinkAndSquint) {
    const Ref<Transform> eyes = &Bone("Lids");
    const auto eyesInHead = [&] { return Bone("Head").PointToLocal(Bone("Eyes").Position()); };
    const Vec3 openEyes = eyesInHead();
    // The hero blinks at random times, so this waits until the height of his eyes is in the range.
    const auto waitForEyeHeight = [&](float min, float max) {
        return World.RunUntil([&] {
            Hero->ApplyFrame(Frame, true);
            return min <= eyes->LocalScale().y && eyes->LocalScale().y <= max;
        });
    };
    Frame.AimIntensity = 1;
    EXPECT_TRUE(waitForEyeHeight(0.33f, 0.33f));
    EXPECT_LT(glm::distance(eyesInHead(), openEyes), 0.02f);  // narrow eyes stay in the goggles
    Frame.AimIntensity = 0;
    EXPECT_TRUE(waitForEyeHeight(1, 1));
    EXPECT_TRUE(waitForEyeHeight(0, 0.2f));
}
