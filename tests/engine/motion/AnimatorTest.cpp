#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/motion/Animator.h"
#include "engine/motion/AnimatorController.h"
#include "engine/motion/InverseKinematics.h"
#include "engine/scene/Instantiate.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

std::string notes;

struct Notebook : Component {
    static void Describe(TypeBuilder<Notebook>& type) { type.Base<Component>().Callable<&Notebook::Note>("Note"); }
    void Note(const std::string& text) {
        notes += text;
        if (text == Killer) DestroyNow(&GetSceneObject());
    }
    std::string Killer;
};

struct NoteBehaviour : AnimatorStateBehaviour {
    static void Describe(TypeBuilder<NoteBehaviour>& type) {
        type.Base<AnimatorStateBehaviour>().Field<&NoteBehaviour::_Letter>("_Letter");
    }
    void OnStateEntered(Animator&) override { notes += "+" + _Letter; }
    void OnStateLeft(Animator&) override { notes += "-" + _Letter; }
    void OnMachineEntered(Animator&) override { notes += "(" + _Letter; }
    void OnMachineLeft(Animator&) override { notes += ")" + _Letter; }
    std::string _Letter;
};

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        static const bool registered = (RegisterType<Notebook>(), RegisterType<NoteBehaviour>(), true);
        static_cast<void>(registered);
        notes.clear();
        _figure = Instantiate(Content::Load<SceneObject>("Motion/Figure"));
        _animator = _figure->Get<Animator>();
        _hips = &_figure->GetTransform().Child(0);
        _arm = &_hips->Child(0);
    }
    std::string Run(double seconds, int frames = 1) {
        notes.clear();
        for (int i = 0; i < frames; ++i) _world.RunFrame(seconds / frames);
        return notes;
    }
    float Turn() const { return Math::Angle(_arm->LocalRotation(), Quat(1, 0, 0, 0)); }

    TestWorld _world;
    SceneObject* _figure;
    Animator* _animator;
    Transform *_hips, *_arm;
};

}  // namespace

TEST_F(AnimatorTest, ChoosesMixesAndFadesClips) {
    EXPECT_EQ(Run(0.05), "(I(R(J+I");
    EXPECT_NEAR(Turn(), 0, 1e-3f);
    Run(0.25, 3);
    EXPECT_NEAR(Turn(), 5, 1e-3f) << "half of the way at a quarter of the clip";

    _animator->SetFloat("Speed", 1);
    EXPECT_EQ(Run(0.01), "-I+R0") << "the old state is left before the new one is entered";
    EXPECT_NEAR(_hips->LocalPosition().y, 1, 1e-4f);
    Run(0.1, 2);
    EXPECT_NEAR(Turn(), 2.5f, 0.3f) << "half faded to the rest pose, for which running has no track";
    EXPECT_EQ(Run(0.95, 95), "0s0");
    EXPECT_NEAR(Turn(), 0, 1e-3f);

    _animator->SetFloat("Wave", 1);
    EXPECT_EQ(_animator->LayerIndex("Arms"), 1);
    _animator->SetLayerWeight(1, 1);
    Run(0.01);
    EXPECT_NEAR(Turn(), 45, 2) << "the clip's half weight lets the layer below through";
    _animator->SetFloat("Wave", 9);
    Run(0.01);
    EXPECT_NEAR(Turn(), 90, 1e-3f);
}

TEST_F(AnimatorTest, EndEventsAndTriggersCountOnce) {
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
    EXPECT_EQ(Run(0.01), "-J+J") << "from any state into the present one, as a trigger asks for it";

    _animator->SetFloat("Speed", 1);
    _animator->Play("Run");
    EXPECT_EQ(Run(0.01), "-J+R0");
    _animator->Play("Nowhere");
    _animator->SetBool("Nothing", true);
    _animator->SetBool("Nothing", false);
    EXPECT_EQ(_animator->LayerIndex("Nolayer"), -1);
    EXPECT_EQ(_world.ConsumeWarnings().size(), 3u);
}

TEST_F(AnimatorTest, ResetPutsEverythingBackWithoutCalls) {
    _animator->SetFloat("Speed", 1);
    _animator->SetLayerWeight(1, 0.5f);
    Run(0.1, 2);
    _animator->SetEnabled(false);
    EXPECT_EQ(Run(1, 10), "") << "disabled, nothing fires";
    _arm->SetLocalPosition({5, 5, 5});  // as physics would
    _hips->SetLocalRotation(Math::FromEuler({0, 90, 0}));
    notes.clear();

    _animator->Reset();
    EXPECT_EQ(notes, "");
    EXPECT_EQ(_arm->LocalPosition(), Vec3(0, 0.5f, 0));
    EXPECT_EQ(_hips->LocalRotation(), Quat(1, 0, 0, 0));
    EXPECT_EQ(_animator->LayerWeight(1), 0);
    _animator->SetEnabled(true);
    EXPECT_EQ(Run(0.01), "(I(R(J+I");
    _figure->SetActive(false);
    EXPECT_EQ(notes, "(I(R(J+I)I)R)J");
}

TEST_F(AnimatorTest, ACallMayDestroyTheAnimator) {
    _figure->Get<Notebook>()->Killer = "e";
    _animator->SetTrigger("Jump");
    EXPECT_EQ(Run(0.5, 10), "(I(R(J+I-I+Je)I)R)J");
}

TEST_F(AnimatorTest, AFailingListenerHoldsNoOtherFigureUp) {
    const auto makeHero = [] { return Instantiate(Content::Load<SceneObject>("Motion/Hero"))->Get<Animator>(); };
    int heard = 0;
    makeHero()->SignalInverseKinematics().AddListener([](int) { throw std::runtime_error("no weapon"); });
    makeHero()->SignalInverseKinematics().AddListener([&](int layer) { heard += layer; });
    _world.RunFrame();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>{"no weapon"});
}

TEST_F(AnimatorTest, WorksBeforeItsOwnWake) {
    auto* animator = Content::Load<SceneObject>("Motion/Figure")->Get<Animator>();
    animator->SetFloat("Speed", 1);
    animator->Reset();
    EXPECT_EQ(animator->ParameterNames(), (std::vector<std::string>{"Speed", "Wave", "Jump"}));
}

TEST_F(AnimatorTest, GoalsBendTheArmAndTurnTheHead) {
    SceneObject& body = SceneObject::Make("Body");
    const auto bone = [](const char* name, Transform& parent, Vec3 at) -> Transform& {
        Transform& made = SceneObject::Make(name, &parent).GetTransform();
        made.SetLocalPosition(at);
        return made;
    };
    Transform& spine = bone("Spine", body.GetTransform(), {0, 1, 0});
    Transform& head = bone("Head", spine, {0, 0.5f, 0});
    Transform& upper = bone("ArmL", spine, {-0.2f, 0.42f, 0});
    Transform& lower = bone("ForearmL", upper, {0, -0.28f, 0});
    Transform& hand = bone("HandL", lower, {0, -0.26f, 0});
    InverseKinematics goals(body.GetTransform());

    const Quat rotation = Math::FromEuler({10, 20, 30});
    const Vec3 shoulder = upper.Position();
    const struct {
        Vec3 Goal, Reached;
        float Weight;
    } cases[] = {
        {shoulder + Vec3(0, 0, 0.4f), shoulder + Vec3(0, 0, 0.4f), 1},
        {shoulder + Vec3(0, 3, 0), shoulder + Vec3(0, 0.539f, 0), 1},
        {shoulder, shoulder + Vec3(0, 0.021f, 0), 1},  // folded, in the direction it had
        {shoulder + Vec3(0, 0, 0.4f), shoulder + Vec3(0, 0.021f, 0), 0},
    };
    for (const auto& each : cases) {
        goals.Hands[0] = {each.Goal, rotation, shoulder + Vec3(0, -1, 0), each.Weight};
        goals.Solve();
        EXPECT_LT(glm::distance(hand.Position(), each.Reached), 2e-3f);
        EXPECT_LT(Math::Angle(hand.Rotation(), rotation), 0.1f);
    }

    const struct { float Yaw, Weight, Turned; } looks[] = {{90, 0.5f, 45}, {150, 0.5f, 75}, {150, 1, 90}, {90, 0.5f, 45}};
    for (const auto& each : looks) {
        head.SetLocalRotation(Quat(1, 0, 0, 0));
        goals.Look = {head.Position() + Math::FromEuler({0, each.Yaw, 0}) * Vec3(0, 0, 9), 1, 0, each.Weight, 0.5f};
        goals.Solve();
        EXPECT_NEAR(Math::Angle(head.Rotation(), Math::FromEuler({0, each.Turned, 0})), 0, 0.1f) << each.Yaw << ", " << each.Weight;
    }
    goals.Solve();
    EXPECT_NEAR(Math::Angle(head.Rotation(), Math::FromEuler({0, 45, 0})), 0, 0.1f) << "a goal counts once";
}
