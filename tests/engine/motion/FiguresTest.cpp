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

// Tests of the animator controllers and skeletons in content/.
namespace {

struct WindowEnds : Component {  // counts the events at the end of the window's animations
    static void Describe(TypeBuilder<WindowEnds>& type) {
        type.Base<Component>()
            .Callable<&WindowEnds::OnOpenAnimationFinished>("OnOpenAnimationFinished")
            .Callable<&WindowEnds::OnCloseAnimationFinished>("OnCloseAnimationFinished");
    }
    void OnOpenAnimationFinished() { ++OpenedCount; }
    void OnCloseAnimationFinished() { ++ClosedCount; }
    int OpenedCount = 0, ClosedCount = 0;
};

Animator& InstantiateAnimator(const char* path) { return *Instantiate(Content::Load<SceneObject>(path))->Get<Animator>(); }
Transform& FindBone(Animator& animator, const char* name) { return *FindDescendant(animator.GetTransform(), name); }

}  // namespace

TEST(FiguresTest, TheWeaponPointsInTheAimDirectionOfTheEnemy) {
    TestWorld world;
    for (const int weapon : {0, 1}) {  // 0 is a rifle, 1 a revolver
        Animator& enemy = InstantiateAnimator("Motion/Enemy");
        enemy.SetInteger("Weapon", weapon);
        for (int degrees = -80; degrees <= 90; degrees += 10) {
            SCOPED_TRACE(degrees);
            enemy.SetFloat("AimX", std::cos(glm::radians(static_cast<float>(degrees))));
            enemy.SetFloat("AimY", std::sin(glm::radians(static_cast<float>(degrees))));
            world.RunFrame();
            const Vec3 forward = FindBone(enemy, "HandR").Forward();
            EXPECT_NEAR(glm::degrees(std::atan2(forward.y, forward.z)), degrees, 10);
        }
    }
}

TEST(FiguresTest, TheHeroRunsJumpsRollsAndShoots) {
    TestWorld world;
    Animator& hero = InstantiateAnimator("Motion/Hero");
    EXPECT_EQ(hero.LayerIndex("Aim"), 1) << "HeroAimIK sets the hand goals in the callback for layer 1";
    const Transform &hips = FindBone(hero, "Hips"), &leg = FindBone(hero, "LegL"), &arm = FindBone(hero, "ArmR");
    const auto pitch = [](const Transform& bone) { return std::remainder(Math::ToEuler(bone.LocalRotation()).x, 360.f); };

    world.RunFor(0.3);
    EXPECT_NEAR(pitch(leg), -27, 2) << "the idle hero bends his knees";
    hero.SetFloat("VelocityFwd", 6);
    world.RunFor(0.2);
    EXPECT_LT(hips.LocalPosition().y, 0.965f);
    EXPECT_GT(std::abs(pitch(leg)), 10);
    hero.SetFloat("Rolling", 1);
    hero.SetFloat("Tuck", 1);
    world.RunFor(0.3);
    EXPECT_NEAR(pitch(leg), -72, 1) << "the leg is rotated by 108 degrees; ToEuler() returns an equivalent angle";
    hero.SetFloat("Rolling", 0);
    world.RunFor(0.1);
    EXPECT_LT(hips.LocalPosition().y, 0.6f) << "the hero bends down when he lands";
    world.RunFor(0.3);
    EXPECT_GT(hips.LocalPosition().y, 0.8f);

    hero.SetTrigger("Shoot");
    hero.SetLayerWeight(hero.LayerIndex("UpperBody"), 1);
    world.RunFor(0.05);
    EXPECT_NEAR(Math::Angle(arm.LocalRotation(), Math::FromEuler({-112, 0, 0})), 0, 8);
    world.RunFor(0.5);
    EXPECT_GT(Math::Angle(arm.LocalRotation(), Math::FromEuler({-90, 0, 0})), 20) << "the arm swings again as in running";
}

TEST(FiguresTest, WindowsOpenAndCloseWhileTheGameIsPaused) {
    TestWorld world;
    RegisterType<WindowEnds>();
    Time::SetScale(0);
    Animator& window = InstantiateAnimator("Motion/Window");
    const auto& group = *window.Get<CanvasGroup>();
    const auto& events = *window.Get<WindowEnds>();
    window.Play("ClosedIdle");
    world.RunFrame();
    EXPECT_EQ(group.Alpha(), 0);
    for (const bool skipsAnimation : {false, true}) {
        SCOPED_TRACE(skipsAnimation);
        const int previousCount = events.OpenedCount;
        window.SetBool("skipAnim", skipsAnimation);
        window.SetBool("isOpen", true);
        world.RunFrame();
        world.RunFrame();
        EXPECT_EQ(events.OpenedCount, previousCount + skipsAnimation);
        if (skipsAnimation) {
            EXPECT_EQ(group.Alpha(), 1);
        }
        world.RunFor(0.3);
        EXPECT_EQ(events.OpenedCount, previousCount + 1);
        EXPECT_EQ(group.Alpha(), 1);
        EXPECT_EQ(window.GetTransform().LocalScale(), Vec3(1));

        window.SetBool("isOpen", false);
        world.RunFor(0.4);
        EXPECT_EQ(events.ClosedCount, previousCount + 1);
        EXPECT_EQ(group.Alpha(), 0);
    }
}

TEST(FiguresTest, AllControllersLoadWithoutWarnings) {
    TestWorld world;
    int clipCount = 0;
    for (const Ref<AnimatorController>& controller : Content::LoadAll<AnimatorController>("Animations"))
        for (const AnimatorLayer& layer : controller->Layers())
            for (const AnimatorState& state : layer._States) clipCount += static_cast<int>(state._Clips.size());
    EXPECT_GT(clipCount, 40);
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
}
