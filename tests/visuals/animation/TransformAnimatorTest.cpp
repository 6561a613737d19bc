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

TEST(TransformAnimatorTest, KnowsThePlaceOnEachShape) {
    using Shape = PositionSettings::Shape;
    struct Case {
        Shape Way;
        Vec2 Range;
        float T;
        Vec2 Expected;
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
        {Shape::Path, {}, 1.25f, {2, 0}},  // begins again
    };
    for (const Case& each : cases) {
        PositionSettings settings;
        settings._Shape = each.Way;
        settings.Range = each.Range;
        settings._EndPosition = {4, 8};
        settings._PathEditor.Path = {{0, 0}, {4, 0}, {4, 4}};
        const Vec2 place = settings.PositionAt(each.T);
        EXPECT_NEAR(glm::distance(place, each.Expected), 0, 0.01f)
            << NameOf(each.Way) << " at " << each.T << ": " << place.x << ", " << place.y;
    }
}

namespace {

struct TransformAnimatorWorld : testing::Test {
    // Built while its object rests, as content does it.
    TransformAnimatorUltimate& Make(const char* name) {
        SceneObject& object = SceneObject::Make(name);
        object.SetActive(false);
        auto& animator = object.Add<TransformAnimatorUltimate>();
        animator.GlobalTimeSettings.EaseFunction = EaseFunctions::Linear;
        return animator;
    }
    TestWorld World;
};

}  // namespace

TEST_F(TransformAnimatorWorld, MovesTurnsAndScalesByItsTimings) {
    TransformAnimatorUltimate& animator = Make("Sign");
    animator.Position = animator.Rotation = animator.Scale = true;
    animator.PositionSettings._Shape = PositionSettings::Shape::Position;
    animator.PositionSettings._EndPosition = {10, 0};
    animator.ScaleSettings._ScaleMode = ScaleSettings::ScaleMode::x;
    animator.RotationSettings.AdvancedTiming = true;
    animator.RotationSettings.TimeSettings.FirstDelay = 0.4f;
    animator.RotationSettings.TimeSettings.EaseFunction = EaseFunctions::Linear;
    const Transform& place = animator.GetTransform();
    animator.GetSceneObject().SetActive(true);

    for (int i = 0; i < 3; ++i) World.RunFrame(0.1);
    EXPECT_NEAR(place.LocalPosition().x, 10 * animator.GlobalTimeSettings.GetTOriginal(), 1e-3f);
    EXPECT_GT(place.LocalPosition().x, 2);
    EXPECT_GT(place.LocalScale().x, 1.05f);
    EXPECT_EQ(place.LocalScale().z, place.LocalScale().x);
    EXPECT_EQ(place.LocalScale().y, 1);
    EXPECT_EQ(place.LocalRotation(), Quat(1, 0, 0, 0)) << "its delay is not over";
    for (int i = 0; i < 3; ++i) World.RunFrame(0.1);
    EXPECT_LT(place.Right().y, -0.3f) << "clockwise";

    const Allocations allocations;
    for (int i = 0; i < 30; ++i) World.RunFrame(0.01);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(TransformAnimatorWorld, ActionsRunAtTheirStepTheLastListedFirst) {
    using Action = TransformAction;
    TransformAnimatorUltimate& animator = Make("Crane");
    TransformAnimatorUltimate& other = Make("Hook");
    auto& sprite = animator.GetSceneObject().Add<SpriteRenderer>();
    animator.Scale = other.Scale = true;
    animator.GlobalTimeSettings.Loops = 1;
    other.GlobalTimeSettings._PlayMode = PlayMode::OnPlay;
    animator.Actions = {
        {.Event = Action::Events::Enable,
         .Target = Action::Targets::Scale,
         .ActionType = Action::ActionTypes::Position,
         .Position = {1, 0}},
        {.Event = Action::Events::Enable,
         .Target = Action::Targets::Scale,
         .ActionType = Action::ActionTypes::Position,
         .Position = {2, 0}},
        {.Event = Action::Events::Enable,
         .Target = Action::Targets::Position,
         .ActionType = Action::ActionTypes::Position,
         .Position = {3, 0}},
        {.Event = Action::Events::Enable, .Target = Action::Targets::Scale, .AnimatorToReset = {&animator}},  // itself: no harm
        {.Event = Action::Events::End, .Target = Action::Targets::Scale, .ActionType = Action::ActionTypes::Renderer, .Active = false},
        {.Event = Action::Events::End,
         .Target = Action::Targets::Scale,
         .ActionType = Action::ActionTypes::Play,
         .AnimatorsPlay = {&other}},
    };
    other.GetSceneObject().SetActive(true);
    animator.GetSceneObject().SetActive(true);
    EXPECT_EQ(animator.GetTransform().LocalPosition().x, 1) << "the first listed runs last, and one of a channel that is off never";
    World.RunFrame(0.1);
    World.RunFrame(0.1);
    EXPECT_NEAR(other.GetTransform().LocalScale().x, 1.25f, 1e-3f) << "it waits at its end until it is played";
    for (int i = 0; i < 10; ++i) World.RunFrame(0.1);
    EXPECT_FALSE(sprite.IsEnabled());
    EXPECT_LT(other.GetTransform().LocalScale().x, 1.2f);
}

TEST_F(TransformAnimatorWorld, TwoThatPlayEachOtherPlayOnce) {
    using Action = TransformAction;
    TransformAnimatorUltimate& left = Make("Left");
    TransformAnimatorUltimate& right = Make("Right");
    const auto play = [](TransformAnimatorUltimate& other) {
        return Action{.Event = Action::Events::OnPlay, .ActionType = Action::ActionTypes::Play, .AnimatorsPlay = {&other}};
    };
    left.Position = right.Position = true;
    left.Actions = {play(right)};
    right.Actions = {play(left)};
    int plays = 0;
    right.AddActionOnPlay({[&] { ++plays; }});
    left.GetSceneObject().SetActive(true);
    right.GetSceneObject().SetActive(true);
    left.Play();
    left.Play();
    EXPECT_EQ(plays, 2);
}

TEST_F(TransformAnimatorWorld, TurnsTowardsItsWay) {
    TransformAnimatorUltimate& animator = Make("Bird");
    animator.Position = true;
    animator.PositionSettings._Shape = PositionSettings::Shape::Position;
    animator.PositionSettings._EndPosition = {0, 1};
    animator.PositionSettings._RotationByDirection = true;
    animator.GetSceneObject().SetActive(true);
    World.RunFrame(0.1);
    World.RunFrame(0.1);
    EXPECT_GT(animator.GetTransform().Right().x, 0.9f) << "too short a way";
    for (int i = 0; i < 4; ++i) World.RunFrame(0.1);
    EXPECT_GT(animator.GetTransform().Right().y, 0.9f);
}

TEST_F(TransformAnimatorWorld, StaysTurnedOverWhileItsSizeChanges) {
    TransformAnimatorUltimate& animator = Make("Bird");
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

TEST(AnimationBasicTest, AClipPlaysRestsAndGoesAtItsEnd) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Figure");
    Transform& hips = SceneObject::Make("Hips", &object.GetTransform()).GetTransform();
    hips.SetLocalPosition({7, 7, 7});
    object.SetActive(false);
    auto& player = object.Add<AnimationBasic>();
    const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Motion/Run");
    const std::size_t events = clip->Events().size();
    player.Animations = {clip};
    player._AutoPlayIntex = AnimationBasic::AutoPlayIndex::IndexOnce;
    int ends = 0;
    player.SIGNAL_ANIMATION_COMPLETED.Add({[&](AnimationBasic&) { ++ends; }});

    object.SetActive(true);
    for (int i = 0; i < 4; ++i) world.RunFrame(0.02);
    ASSERT_TRUE(object.Get<ClipAnimation>());
    EXPECT_NE(hips.LocalPosition(), Vec3(7, 7, 7));
    object.SetActive(false);
    const Vec3 resting = hips.LocalPosition();
    world.RunFor(1);
    EXPECT_EQ(hips.LocalPosition(), resting);
    object.SetActive(true);
    world.RunFor(clip->Length() + 0.1);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(hips.LocalPosition(), Vec3(7, 7, 7));
    EXPECT_FALSE(object.Get<ClipAnimation>());
    EXPECT_EQ(clip->Events().size(), events) << "the shared clip stays as it was";

    object.SetActive(false);
    object.SetActive(true);
    world.RunFor(0.1);
    EXPECT_FALSE(object.Get<ClipAnimation>()) << "once is enough";
    player.PlayOnIndex(5, true);
    player.OnComepleteAnimationDefault = true;
    player.PlayOnIndexForce();
    world.RunFor(clip->Length() + 0.2);
    EXPECT_EQ(ends, 2);
    EXPECT_FALSE(object.Get<ClipAnimation>());
}

TEST(AnimationBasicTest, AClipMayBePlayedAgainAtItsEnd) {
    TestWorld world;
    SceneObject& object = SceneObject::Make("Figure");
    auto& player = object.Add<AnimationBasic>();
    const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Motion/Run");
    player.Animations = {clip};
    int ends = 0;
    player.SIGNAL_ANIMATION_COMPLETED.Add({[&](AnimationBasic&) {
        if (++ends == 1) player.PlayOnIndex(0, false);
    }});
    player.PlayOnIndex(0, false);
    world.RunFor(clip->Length() + 0.15);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(object.Get<ClipAnimation>());
    world.RunFor(clip->Length() + 0.1);
    EXPECT_EQ(ends, 2);
}

TEST(AnimationBasicTest, AClipThatRestsGoesAtOnceWhenItIsStopped) {
    for (const bool isPaused : {false, true}) {
        TestWorld world;
        SceneObject& object = SceneObject::Make("Figure");
        auto& player = object.Add<AnimationBasic>();
        const Ref<AnimationClip> clip = Content::Load<AnimationClip>("Motion/Run");
        player.Animations = {clip};
        player._WrapMode = ClipWrap::Once;
        int ends = 0;
        player.SIGNAL_ANIMATION_COMPLETED.Add({[&](AnimationBasic&) { ++ends; }});
        player.PlayOnIndex(0, false);
        world.RunFor(isPaused ? 0.1 : clip->Length() + 0.2);
        ASSERT_TRUE(object.Get<ClipAnimation>());
        if (isPaused) player.PauseCurrentAnimation();
        player.StopCurrentAnimation();
        world.RunFrame();
        EXPECT_FALSE(object.Get<ClipAnimation>());
        EXPECT_EQ(ends, 1);
    }
}
