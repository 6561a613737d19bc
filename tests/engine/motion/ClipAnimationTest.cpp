#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/motion/AnimationClip.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/motion/SoftBoneChain.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct EventCounter : Component {
    static void Describe(TypeBuilder<EventCounter>& type) {
        type.Base<Component>()
            .Callable<&EventCounter::StartAnimation>("StartAnimation")
            .Callable<&EventCounter::EndAnimation>("EndAnimation");
    }
    void StartAnimation() { ++Starts; }
    void EndAnimation() { ++Ends; }
    int Starts = 0, Ends = 0;
};

}  // namespace

TEST(ClipAnimationTest, PlaysAndPausesAClipAndRestoresThePose) {
    TestWorld world;
    RegisterType<EventCounter>();
    SceneObject& object = SceneObject::Make("Figure");
    Transform& hips = SceneObject::Make("Hips", &object.GetTransform()).GetTransform();
    hips.SetLocalPosition({7, 7, 7});
    auto& counter = object.Add<EventCounter>();
    auto& player = object.Add<ClipAnimation>();
    const Ref<AnimationClip> clip = &Content::MakeCopy(*Content::Load<AnimationClip>("Motion/Run"));
    clip->SetWrap(ClipWrap::Default);
    clip->SetEvents({{0, "StartAnimation"}, {clip->Length(), "EndAnimation"}});
    player.AddClip(clip, "run");
    EXPECT_EQ(player.State("walk"), nullptr);
    ClipState& state = *player.State("run");

    player.Play("run");
    world.RunFrame(0.1);
    EXPECT_EQ(counter.Starts, 1);
    EXPECT_EQ(hips.LocalPosition(), Vec3(0, 1, 0));
    for (int i = 0; i < 3; ++i) world.RunFrame(0.0833333);
    EXPECT_NEAR(hips.LocalPosition().y, 2, 1e-4f);
    state.SetSpeed(0);
    world.RunFrame(0.1);
    EXPECT_NEAR(state.NormalizedTime(), 0.5f, 1e-3f);

    state.SetSpeed(1);
    state.SetTime(clip->Length());
    world.RunFrame(0.01);
    world.RunFrame(0.01);
    EXPECT_EQ(counter.Ends, 1) << "an event at exactly the time passed to SetTime() is called";
    player.Play("run");
    world.RunFrame(0.01);
    EXPECT_EQ(counter.Starts, 2) << "a clip that has ended starts again";

    DestroyNow(&player);
    EXPECT_EQ(hips.LocalPosition(), Vec3(7, 7, 7));
}

TEST(SoftBoneChainTest, FollowsTheParentWithADelay) {
    TestWorld world;
    SceneObject& back = SceneObject::Make("Back");
    Transform& cape = SceneObject::Make("Cape", &back.GetTransform()).GetTransform();
    Transform& hem = SceneObject::Make("Hem", &cape).GetTransform();
    hem.SetLocalRotation(Math::FromEuler({30, 0, 0}));
    auto& chain = back.Add<SoftBoneChain>();

    back.GetTransform().SetRotation(Math::FromEuler({0, 90, 0}));
    world.RunFrame(0.01);
    EXPECT_NEAR(Math::Angle(cape.Rotation(), Math::FromEuler({0, 90, 0})), 90 * std::exp(-0.12f), 0.1f);
    world.RunFor(2);
    EXPECT_NEAR(Math::Angle(hem.LocalRotation(), Math::FromEuler({30, 0, 0})), 0, 0.1f);

    back.GetTransform().SetRotation(Math::FromEuler({0, -90, 0}));
    world.RunFrame(0.01);
    chain.ResetToRest();
    EXPECT_NEAR(Math::Angle(cape.LocalRotation(), Quat(1, 0, 0, 0)), 0, 0.1f);
}
