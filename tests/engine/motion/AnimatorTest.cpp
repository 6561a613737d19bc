#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/motion/Animator.h"
#include "engine/motion/AnimatorController.h"
#include "engine/motion/InverseKinematics.h"
#include "engine/scene/Instantiate.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// What the animator has reported, in order. "+J" and "-J" mean that the state J (Jump) was entered or left, "(J" and ")J" that its layer
// was entered or left. "0", "s" and "e" are events of clips.
std::string eventLog;

struct Notebook : Component {  // the clips call its function Note() at their events
    static void Describe(TypeBuilder<Notebook>& type) { type.Base<Component>().Callable<&Notebook::Note>("Note"); }
    void Note(const std::string& text) {
        eventLog += text;
        if (text == DestroyAtEvent) DestroyNow(&GetSceneObject());
    }
    std::string DestroyAtEvent;
};

struct NoteBehaviour : AnimatorStateBehaviour {
    static void Describe(TypeBuilder<NoteBehaviour>& type) {
        type.Base<AnimatorStateBehaviour>().Field<&NoteBehaviour::_Letter>("_Letter");
    }
    void OnStateEntered(Animator&) override { eventLog += "+" + _Letter; }
    void OnStateLeft(Animator&) override { eventLog += "-" + _Letter; }
    void OnMachineEntered(Animator&) override { eventLog += "(" + _Letter; }
    void OnMachineLeft(Animator&) override { eventLog += ")" + _Letter; }
    std::string _Letter;
};

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        RegisterType<Notebook>();
        RegisterType<NoteBehaviour>();
        eventLog.clear();
        _figure = Instantiate(Content::Load<SceneObject>("Motion/Figure"));
        _animator = _figure->Get<Animator>();
        _hips = &_figure->GetTransform().Child(0);
        _arm = &_hips->Child(0);
    }
    // Runs `frameCount` frames and returns the events that were logged in them.
    std::string Run(double seconds, int frameCount = 1) {
        eventLog.clear();
        for (int i = 0; i < frameCount; ++i) _world.RunFrame(seconds / frameCount);
        return eventLog;
    }
    float ArmAngle() const { return Math::Angle(_arm->LocalRotation(), Quat(1, 0, 0, 0)); }  // in degrees

    TestWorld _world;
    SceneObject* _figure;
    Animator* _animator;
    Transform *_hips, *_arm;
};

}  // namespace

TEST_F(AnimatorTest, SwitchesStatesAndBlendsClips) {
    EXPECT_EQ(Run(0.05), "(I(R(J+I");
    EXPECT_NEAR(ArmAngle(), 0, 1e-3f);
    Run(0.25, 3);
    EXPECT_NEAR(ArmAngle(), 5, 1e-3f) << "the arm is halfway after a quarter of the clip";

    _animator->SetFloat("Speed", 1);
    EXPECT_EQ(Run(0.01), "-I+R0") << "the old state is left before the new one is entered";
    EXPECT_NEAR(_hips->LocalPosition().y, 1, 1e-4f);
    Run(0.1, 2);
    EXPECT_NEAR(ArmAngle(), 2.5f, 0.3f) << "halfway between idle and the rest pose, because the run clip does not move the arm";
    EXPECT_EQ(Run(0.95, 95), "0s0");
    EXPECT_NEAR(ArmAngle(), 0, 1e-3f);

    _animator->SetFloat("Wave", 1);
    EXPECT_EQ(_animator->LayerIndex("Arms"), 1);
    _animator->SetLayerWeight(1, 1);
    Run(0.01);
    EXPECT_NEAR(ArmAngle(), 45, 2) << "the clip has half the weight, so it is blended with the layer below";
    _animator->SetFloat("Wave", 9);
    Run(0.01);
    EXPECT_NEAR(ArmAngle(), 90, 1e-3f);
}

TEST_F(AnimatorTest, EventsAtTheEndOfAClipAndTriggersTakeEffectOnce) {
    for (const double frame : {0.01, 0.09}) {
        SCOPED_TRACE(frame);
        Run(0.01);
        _animator->SetTrigger("Jump");
        EXPECT_EQ(Run(0.7, static_cast<int>(0.7 / frame)), "-I+Je-J+I");
    }
    _animator->SetTrigger("Jump");
    _animator->ResetTrigger("Jump");
    EXPECT_EQ(Run(0.01), "");
    _animator->SetTrigger("Jump");
    Run(0.01);
    _animator->SetTrigger("Jump");
    EXPECT_EQ(Run(0.01), "-J+J") << "a trigger restarts the current state if the transition starts from any state";

    _animator->SetFloat("Speed", 1);
    _animator->Play("Run");
    EXPECT_EQ(Run(0.01), "-J+R0");
    _animator->Play("Nowhere");
    _animator->SetBool("Nothing", true);
    _animator->SetBool("Nothing", false);
    EXPECT_EQ(_animator->LayerIndex("Nolayer"), -1);
    EXPECT_EQ(_world.ConsumeWarnings().size(), 3u);
}

TEST_F(AnimatorTest, ResetRestoresThePoseWithoutCallingListeners) {
    _animator->SetFloat("Speed", 1);
    _animator->SetLayerWeight(1, 0.5f);
    Run(0.1, 2);
    _animator->SetEnabled(false);
    EXPECT_EQ(Run(1, 10), "") << "a disabled animator has no events";
    _arm->SetLocalPosition({5, 5, 5});
    _hips->SetLocalRotation(Math::FromEuler({0, 90, 0}));
    eventLog.clear();

    _animator->Reset();
    EXPECT_EQ(eventLog, "");
    EXPECT_EQ(_arm->LocalPosition(), Vec3(0, 0.5f, 0));
    EXPECT_EQ(_hips->LocalRotation(), Quat(1, 0, 0, 0));
    EXPECT_EQ(_animator->LayerWeight(1), 0);
    _animator->SetEnabled(true);
    EXPECT_EQ(Run(0.01), "(I(R(J+I");
    _figure->SetActive(false);
    EXPECT_EQ(eventLog, "(I(R(J+I)I)R)J");
}

TEST_F(AnimatorTest, AnEventMayDestroyTheAnimator) {
    _figure->Get<Notebook>()->DestroyAtEvent = "e";
    _animator->SetTrigger("Jump");
    EXPECT_EQ(Run(0.5, 10), "(I(R(J+I-I+Je)I)R)J");
}

TEST_F(AnimatorTest, AnExceptionInAListenerDoesNotAffectOtherAnimators) {
    const auto makeHero = [] { return Instantiate(Content::Load<SceneObject>("Motion/Hero"))->Get<Animator>(); };
    int calledLayer = 0;
    makeHero()->SignalInverseKinematics().AddListener([](int) { throw std::runtime_error("no weapon"); });
    makeHero()->SignalInverseKinematics().AddListener([&](int layer) { calledLayer += layer; });
    _world.RunFrame();
    EXPECT_EQ(calledLayer, 1);
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>{"no weapon"});
}

TEST_F(AnimatorTest, CanBeUsedBeforeItWakes) {
    auto* animator = Content::Load<SceneObject>("Motion/Figure")->Get<Animator>();
    animator->SetFloat("Speed", 1);
    animator->Reset();
    EXPECT_EQ(animator->ParameterNames(), (std::vector<std::string>{"Speed", "Wave", "Jump"}));
}

TEST_F(AnimatorTest, InverseKinematicsBendsTheArmAndTurnsTheHead) {
    SceneObject& body = SceneObject::Make("Body");
    const auto makeBone = [](const char* name, Transform& parent, Vec3 localPosition) -> Transform& {
        Transform& bone = SceneObject::Make(name, &parent).GetTransform();
        bone.SetLocalPosition(localPosition);
        return bone;
    };
    Transform& spine = makeBone("Spine", body.GetTransform(), {0, 1, 0});
    Transform& head = makeBone("Head", spine, {0, 0.5f, 0});
    Transform& upperArm = makeBone("ArmL", spine, {-0.2f, 0.42f, 0});
    Transform& forearm = makeBone("ForearmL", upperArm, {0, -0.28f, 0});
    Transform& hand = makeBone("HandL", forearm, {0, -0.26f, 0});
    InverseKinematics goals(body.GetTransform());

    const Quat rotation = Math::FromEuler({10, 20, 30});
    const Vec3 shoulder = upperArm.Position();
    const struct {
        Vec3 Goal, ExpectedHand;
        float Weight;
    } handCases[] = {
        {shoulder + Vec3(0, 0, 0.4f), shoulder + Vec3(0, 0, 0.4f), 1},
        {shoulder + Vec3(0, 3, 0), shoulder + Vec3(0, 0.539f, 0), 1},  // out of reach, so the arm is stretched
        {shoulder, shoulder + Vec3(0, 0.021f, 0), 1},                  // too near, so the arm is folded
        {shoulder + Vec3(0, 0, 0.4f), shoulder + Vec3(0, 0.021f, 0), 0},
    };
    for (const auto& testCase : handCases) {
        goals.HandGoals[0] = {testCase.Goal, rotation, shoulder + Vec3(0, -1, 0), testCase.Weight};
        goals.Solve();
        EXPECT_LT(glm::distance(hand.Position(), testCase.ExpectedHand), 2e-3f);
        EXPECT_LT(Math::Angle(hand.Rotation(), rotation), 0.1f);
    }

    const struct { float TargetYaw, Weight, ExpectedYaw; } lookCases[] = {{90, 0.5f, 45}, {150, 0.5f, 75}, {150, 1, 90}, {90, 0.5f, 45}};
    for (const auto& testCase : lookCases) {
        head.SetLocalRotation(Quat(1, 0, 0, 0));
        const Vec3 target = head.Position() + Math::FromEuler({0, testCase.TargetYaw, 0}) * Vec3(0, 0, 9);
        goals.CurrentLookGoal = {target, 1, 0, testCase.Weight, 0.5f};
        goals.Solve();
        EXPECT_NEAR(Math::Angle(head.Rotation(), Math::FromEuler({0, testCase.ExpectedYaw, 0})), 0, 0.1f)
            << testCase.TargetYaw << ", " << testCase.Weight;
    }
    goals.Solve();
    EXPECT_NEAR(Math::Angle(head.Rotation(), Math::FromEuler({0, 45, 0})), 0, 0.1f) << "a goal is used only once";
}
