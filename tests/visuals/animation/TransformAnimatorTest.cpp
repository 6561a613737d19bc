#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Math.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestWorld.h"
#include "visuals/animation/AnimationBasic.h"
#include "visuals/animation/TransformAnimatorUltimate.h"

using namespace Engine;
using namespace Brindle::Framework;

TEST(TransformAnimatorTest, ReturnsThePositionOnEachShape) {
    using Shape = PositionSettings::Shape;
    struct Case {
        Shape MovementShape;
        Vec2 Range;
        float Progress;
        Vec2 ExpectedPosition;
    };
    const Case cases[] = {
        {Shape::Range, {100, 0}, 0, {-100, 0}},
        {Shape::Range, {100, 0}, 1, {50, 0}},
        {Shape::Circle, {2, 2}, 0, {0, 1}},
        {Shape::Circle, {2, 2}, 0.25f, {1, 0}},
        {Shape::RectangleUniform, {4, 2}, 0.125f, {0, 1}},
        {Shape::Rectangle, {4, 2}, 0.5f, {2, -1}},
        {Shape::Position, {}, 0.25f, {1, 2}},
        {Shape::PositionByTransform, {}, 0.5f, {0, 0}},
        {Shape::Path, {}, 0.75f, {4, 2}},
        {Shape::Path, {}, 1.25f, {2, 0}},  // past its end, the path starts again
    };
    for (const Case& testCase : cases) {
        PositionSettings settings;
        settings._Shape = testCase.MovementShape;
        settings.Range = testCase.Range;
        settings._EndPosition = {4, 8};
        settings._PathEditor.Path = {{0, 0}, {4, 0}, {4, 4}};
        const Vec2 position = settings.PositionAt(testCase.Progress);
        EXPECT_NEAR(glm::distance(position, testCase.ExpectedPosition), 0, 0.01f)
            << NameOf(testCase.MovementShape) << " at " << testCase.Progress << ": " << position.x << ", " << position.y;
    }
}

namespace {

struct TransformAnimatorWorld : testing::Test {
    // The object of the animator is inactive, so that a test can set the fields before the animator wakes.
    TransformAnimatorUltimate& MakeInactiveAnimator(const char* name) {
        SceneObject& object = SceneObject::Make(name);
        object.SetActive(false);
        auto& animator = object.Add<TransformAnimatorUltimate>();
        animator.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
        return animator;
    }
    TestWorld World;
};

}  // namespace

TEST_F(TransformAnimatorWorld, MovesRotatesAndScalesWithAGlobalAndASeparateTiming) {
    TransformAnimatorUltimate& animator = MakeInactiveAnimator("Sign");
    animator.Position = animator.Rotation = animator.Scale = true;
    animator.PositionSettings._Shape = PositionSettings::Shape::Position;
    animator.PositionSettings._EndPosition = {10, 0};
    animator.ScaleSettings._ScaleMode = ScaleSettings::ScaleMode::x;
    animator.RotationSettings.AdvancedTiming = true;
    animator.RotationSettings.TimeSettings.FirstDelay = 0.4f;
    animator.RotationSettings.TimeSettings.EaseFunction = EaseFunctions::Linear;
    const Transform& transform = animator.GetTransform();
    animator.GetSceneObject().SetActive(true);

    for (int i = 0; i < 3; ++i) World.RunFrame(0.1);
    EXPECT_NEAR(transform.LocalPosition().x, 10 * animator.GlobalTimeSettings.GetTOriginal(), 1e-3f);
    EXPECT_GT(transform.LocalPosition().x, 2);
    EXPECT_GT(transform.LocalScale().x, 1.05f);
    EXPECT_EQ(transform.LocalScale().z, transform.LocalScale().x);
    EXPECT_EQ(transform.LocalScale().y, 1);
    EXPECT_EQ(transform.LocalRotation(), Quat(1, 0, 0, 0)) << "the rotation waits for its own delay";
    for (int i = 0; i < 3; ++i) World.RunFrame(0.1);
    EXPECT_LT(transform.Right().y, -0.3f) << "the object rotates clockwise";

    const Allocations allocations;
    for (int i = 0; i < 30; ++i) World.RunFrame(0.01);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(TransformAnimatorWorld, ActionsRunAtTheirEventInReverseOrder) {
    using Action = TransformAction;
    TransformAnimatorUltimate& animator = MakeInactiveAnimator("Crane");
    TransformAnimatorUltimate& other = MakeInactiveAnimator("Hook");
    auto& sprite = animator.GetSceneObject().Add<SpriteRenderer>();
    animator.Scale = other.Scale = true;
    animator.GlobalTimeSettings.Loops = 1;
    other.GlobalTimeSettings._PlayMode = PlayMode::OnPlay;
    const auto setXWhenEnabled = [](float x, Action::Targets channel) {
        return Action{.Event = Action::Events::Enable, .Target = channel, .ActionType = Action::ActionTypes::Position, .Position = {x, 0}};
    };
    animator.Actions = {
        setXWhenEnabled(1, Action::Targets::Scale),
        setXWhenEnabled(2, Action::Targets::Scale),
        setXWhenEnabled(3, Action::Targets::Position),
        // An animator may reset itself.
        {.Event = Action::Events::Enable, .Target = Action::Targets::Scale, .AnimatorToReset = {&animator}},
        {.Event = Action::Events::End, .Target = Action::Targets::Scale, .ActionType = Action::ActionTypes::Renderer, .Active = false},
        {.Event = Action::Events::End,
         .Target = Action::Targets::Scale,
         .ActionType = Action::ActionTypes::Play,
         .AnimatorsPlay = {&other}},
    };
    other.GetSceneObject().SetActive(true);
    animator.GetSceneObject().SetActive(true);
    EXPECT_EQ(animator.GetTransform().LocalPosition().x, 1)
        << "the first action in the list runs last, and the action of the disabled position channel never runs";
    World.RunFrame(0.1);
    World.RunFrame(0.1);
    EXPECT_NEAR(other.GetTransform().LocalScale().x, 1.25f, 1e-3f) << "the other animator shows its end value until it is played";
    for (int i = 0; i < 10; ++i) World.RunFrame(0.1);
    EXPECT_FALSE(sprite.IsEnabled());
    EXPECT_LT(other.GetTransform().LocalScale().x, 1.2f);
}

TEST_F(TransformAnimatorWorld, AnimatorsThatPlayEachOtherDoNotRecurse) {
    using Action = TransformAction;
    TransformAnimatorUltimate& first = MakeInactiveAnimator("First");
    TransformAnimatorUltimate& second = MakeInactiveAnimator("Second");
    const auto play = [](TransformAnimatorUltimate& other) {
        return Action{.Event = Action::Events::OnPlay, .ActionType = Action::ActionTypes::Play, .AnimatorsPlay = {&other}};
    };
    first.Position = second.Position = true;
    first.Actions = {play(second)};
    second.Actions = {play(first)};
    int playCount = 0;
    second.AddActionOnPlay({[&] { ++playCount; }});
    first.GetSceneObject().SetActive(true);
    second.GetSceneObject().SetActive(true);
    first.Play();
    first.Play();
    EXPECT_EQ(playCount, 2);
}

TEST_F(TransformAnimatorWorld, RotatesInTheDirectionOfMovement) {
    TransformAnimatorUltimate& animator = MakeInactiveAnimator("Bird");
    animator.Position = true;
    animator.PositionSettings._Shape = PositionSettings::Shape::Position;
    animator.PositionSettings._EndPosition = {0, 1};
    animator.PositionSettings._RotationByDirection = true;
    animator.GetSceneObject().SetActive(true);
    World.RunFrame(0.1);
    World.RunFrame(0.1);
    EXPECT_GT(animator.GetTransform().Right().x, 0.9f) << "the object has not moved far enough to rotate";
    for (int i = 0; i < 4; ++i) World.RunFrame(0.1);
    EXPECT_GT(animator.GetTransform().Right().y, 0.9f);
}

TEST_F(TransformAnimatorWorld, StaysFlippedWhileItsScaleIsAnimated) {
    TransformAnimatorUltimate& animator = MakeInactiveAnimator("Bird");
    animator.Position = animator.Scale = true;
    animator.PositionSettings._Shape = PositionSettings::Shape::Position;
    animator.PositionSettings._EndPosition = {-1, 0.5f};
    animator.PositionSettings._RotationByDirection = animator.PositionSettings.RotationSetting.FlipScaleY = true;
    animator.GetSceneObject().SetActive(true);
    World.RunFor(0.5);
    for (int i = 0; i < 10; ++i) {
        World.RunFrame();
        EXPECT_LT(animator.GetTransform().LocalScale().y, -1) << i;
    }
}

TEST(AnimationBasicTest, AClipPausesWithItsObjectAndIsRemovedAtItsEnd) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Figure");
    Transform& hips = SceneObject::Make("Hips", &object.GetTransform()).GetTransform();
    hips.SetLocalPosition({7, 7, 7});
    object.SetActive(false);
    auto& player = object.Add<AnimationBasic>();
    const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Motion/Run");
    const std::size_t eventCount = clip->Events().size();
    player.Animations = {clip};
    player._AutoPlayIntex = AnimationBasic::AutoPlayIndex::IndexOnce;
    int endCount = 0;
    player.SIGNAL_ANIMATION_COMPLETED.Add({[&](AnimationBasic&) { ++endCount; }});

    object.SetActive(true);
    for (int i = 0; i < 4; ++i) world.RunFrame(0.02);
    ASSERT_TRUE(object.Get<ClipAnimation>());
    EXPECT_NE(hips.LocalPosition(), Vec3(7, 7, 7));
    object.SetActive(false);
    const Vec3 pausedPosition = hips.LocalPosition();
    world.RunFor(1);
    EXPECT_EQ(hips.LocalPosition(), pausedPosition);
    object.SetActive(true);
    world.RunFor(clip->Length() + 0.1);
    EXPECT_EQ(endCount, 1);
    EXPECT_EQ(hips.LocalPosition(), Vec3(7, 7, 7));
    EXPECT_FALSE(object.Get<ClipAnimation>());
    EXPECT_EQ(clip->Events().size(), eventCount) << "the shared clip is unchanged";

    object.SetActive(false);
    object.SetActive(true);
    world.RunFor(0.1);
    EXPECT_FALSE(object.Get<ClipAnimation>()) << "the clip starts automatically only once";
    player.PlayOnIndex(5, /*forcePlay=*/true);  // ignored, because there is only one clip
    player.OnComepleteAnimationDefault = true;
    player.PlayOnIndexForce();
    world.RunFor(clip->Length() + 0.2);
    EXPECT_EQ(endCount, 2);
    EXPECT_FALSE(object.Get<ClipAnimation>());
}

TEST(AnimationBasicTest, AListenerCanPlayTheClipAgainAtItsEnd) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Figure");
    auto& player = object.Add<AnimationBasic>();
    const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Motion/Run");
    player.Animations = {clip};
    int endCount = 0;
    player.SIGNAL_ANIMATION_COMPLETED.Add({[&](AnimationBasic&) {
        ++endCount;
        if (endCount == 1) player.PlayOnIndex(0, /*forcePlay=*/false);
    }});
    player.PlayOnIndex(0, /*forcePlay=*/false);
    world.RunFor(clip->Length() + 0.15);
    EXPECT_EQ(endCount, 1);
    EXPECT_TRUE(object.Get<ClipAnimation>());
    world.RunFor(clip->Length() + 0.1);
    EXPECT_EQ(endCount, 2);
}

TEST(AnimationBasicTest, StoppingAPausedOrFinishedClipRemovesIt) {
    for (const bool isPaused : {false, true}) {
        TestWorld world;
        SceneObject& object = SceneObject::Make("Figure");
        auto& player = object.Add<AnimationBasic>();
        const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Motion/Run");
        player.Animations = {clip};
        player._WrapMode = ClipWrap::Once;
        int endCount = 0;
        player.SIGNAL_ANIMATION_COMPLETED.Add({[&](AnimationBasic&) { ++endCount; }});
        player.PlayOnIndex(0, /*forcePlay=*/false);
        world.RunFor(isPaused ? 0.1 : clip->Length() + 0.2);
        ASSERT_TRUE(object.Get<ClipAnimation>());
        if (isPaused) player.PauseCurrentAnimation();
        player.StopCurrentAnimation();
        world.RunFrame();
        EXPECT_FALSE(object.Get<ClipAnimation>());
        EXPECT_EQ(endCount, 1);
    }
}
