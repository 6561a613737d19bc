#include <gtest/gtest.h>

#include <cmath>

#include "engine/content/Content.h"
#include "engine/core/Time.h"
#include "engine/motion/AnimatedProperty.h"
#include "engine/motion/Animator.h"
#include "engine/motion/AnimatorController.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

// The controllers that ship, on the bones that ship.
namespace {

struct WindowEnds : Component {
    static void Describe(TypeBuilder<WindowEnds>& type) {
        type.Base<Component>()
            .Callable<&WindowEnds::OnOpenAnimationFinished>("OnOpenAnimationFinished")
            .Callable<&WindowEnds::OnCloseAnimationFinished>("OnCloseAnimationFinished");
    }
    void OnOpenAnimationFinished() { ++Opened; }
    void OnCloseAnimationFinished() { ++Closed; }
    int Opened = 0, Closed = 0;
};

Animator& MakeFigure(const char* name) { return *Instantiate(Content::Load<SceneObject>(name))->Get<Animator>(); }
Transform& Bone(Animator& animator, const char* name) { return *FindDescendant(animator.GetTransform(), name); }

}  // namespace

TEST(FiguresTest, TheWeaponPointsWhereAnEnemyAims) {
    TestWorld world;
    for (const int weapon : {0, 1}) {  // in two hands and in one
        Animator& enemy = MakeFigure("Motion/Enemy");
        enemy.SetInteger("Weapon", weapon);
        for (int degrees = -80; degrees <= 90; degrees += 10) {
            SCOPED_TRACE(degrees);
            enemy.SetFloat("AimX", std::cos(glm::radians(static_cast<float>(degrees))));
            enemy.SetFloat("AimY", std::sin(glm::radians(static_cast<float>(degrees))));
            world.RunFrame();
            const Vec3 forward = Bone(enemy, "HandR").Forward();
            EXPECT_NEAR(glm::degrees(std::atan2(forward.y, forward.z)), degrees, 10);
        }
    }
}

TEST(FiguresTest, TheHeroRunsJumpsRollsAndShoots) {
    TestWorld world;
    Animator& hero = MakeFigure("Motion/Hero");
    EXPECT_EQ(hero.LayerIndex("Aim"), 1) << "the layer that the hands' goals belong to";
    const Transform &hips = Bone(hero, "Hips"), &leg = Bone(hero, "LegL"), &arm = Bone(hero, "ArmR");
    const auto pitch = [](const Transform& bone) { return std::remainder(Math::ToEuler(bone.LocalRotation()).x, 360.f); };

    world.RunFor(0.3);
    EXPECT_NEAR(pitch(leg), -27, 2) << "ready, with bent knees";
    hero.SetFloat("VelocityFwd", 6);
    world.RunFor(0.2);
    EXPECT_LT(hips.LocalPosition().y, 0.965f);
    EXPECT_GT(std::abs(pitch(leg)), 10);
    hero.SetFloat("Rolling", 1);
    hero.SetFloat("Tuck", 1);
    world.RunFor(0.3);
    EXPECT_NEAR(pitch(leg), -70, 1) << "110 degrees up, seen from the other side";
    hero.SetFloat("Rolling", 0);
    world.RunFor(0.1);
    EXPECT_LT(hips.LocalPosition().y, 0.6f) << "landing";
    world.RunFor(0.3);
    EXPECT_GT(hips.LocalPosition().y, 0.8f);

    hero.SetTrigger("Shoot");
    hero.SetLayerWeight(hero.LayerIndex("UpperBody"), 1);
    world.RunFor(0.05);
    EXPECT_NEAR(Math::Angle(arm.LocalRotation(), Math::FromEuler({-112, 0, 0})), 0, 8);
    world.RunFor(0.5);
    EXPECT_GT(Math::Angle(arm.LocalRotation(), Math::FromEuler({-90, 0, 0})), 20) << "back to running arms";
}

TEST(FiguresTest, AWindowOpensAndClosesAlsoInAPausedGame) {
    TestWorld world;
    RegisterType<WindowEnds>();
    Time::SetScale(0);
    Animator& window = MakeFigure("Motion/Window");
    const auto& group = *window.Get<CanvasGroup>();
    const auto& ends = *window.Get<WindowEnds>();
    window.Play("ClosedIdle");
    world.RunFrame();
    EXPECT_EQ(group.Alpha(), 0);
    for (const bool skips : {false, true}) {
        SCOPED_TRACE(skips);
        const int before = ends.Opened;
        window.SetBool("skipAnim", skips);
        window.SetBool("isOpen", true);
        world.RunFrame();
        world.RunFrame();
        EXPECT_EQ(ends.Opened, before + skips);
        EXPECT_EQ(group.Alpha(), skips ? 1 : group.Alpha());
        world.RunFor(0.3);
        EXPECT_EQ(ends.Opened, before + 1);
        EXPECT_EQ(group.Alpha(), 1);
        EXPECT_EQ(window.GetTransform().LocalScale(), Vec3(1));

        window.SetBool("isOpen", false);
        world.RunFor(0.4);
        EXPECT_EQ(ends.Closed, before + 1);
        EXPECT_EQ(group.Alpha(), 0);
    }
}

TEST(FiguresTest, EveryControllerIsSound) {
    TestWorld world;
    int clips = 0;
    for (const Ref<AnimatorController>& controller : Content::LoadAll<AnimatorController>("Animations"))
        for (const AnimatorLayer& layer : controller->Layers())
            for (const AnimatorState& state : layer._States) clips += static_cast<int>(state._Clips.size());
    EXPECT_GT(clips, 40);
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
}
