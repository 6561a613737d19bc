#include <gtest/gtest.h>

#include <fstream>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/core/Routine.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/ui/tweens/TweenAnimationController.h"
#include "framework/ui/tweens/TweenSegments.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Tweens;

namespace {

class TweenSequencesTest : public testing::Test {
protected:
    void SetUp() override { Content::AddFolder(_folder.Path().string()); }

    // Writes a content file for a view with the children A and B and a TweenAnimationController with these fields, and instantiates it.
    SceneObject& MakeView(std::string_view fields) {
        const std::string name = "View" + std::to_string(++_viewCount);
        std::ofstream(_folder.Path() / (name + ".json"))
            << R"({ "name": "View", "components": [{ "type": "TweenAnimationController",)" << '\n'
            << fields << R"(}], "children": [{ "name": "A" }, { "name": "B" }] })";
        return *Instantiate(Content::Load<SceneObject>(name));
    }
    static float ChildX(const SceneObject& view, int index) { return view.GetTransform().Child(index).LocalPosition().x; }
    static TweenAnimationController& ControllerOf(const SceneObject& view) { return *view.Get<TweenAnimationController>(); }
    static std::string MoveXSegment(std::string_view operation, std::string_view child, float endX) {  // takes one second
        return R"({ "type": "TweenSequenceSegment", "_Operation": ")" + std::string(operation) + R"(", "_Target": "#)" +
               std::string(child) + R"(", "_ObjectAction": { "type": "TransformLocalMoveXTweenAction", "_EndValue": )" +
               std::to_string(endX) + " } }";
    }

    void RunFor(double seconds) {
        constexpr double frameSeconds = 0.05;  // must not exceed 0.1, because the engine shortens longer frames to 0.1 seconds
        const long frameCount = std::lround(seconds / frameSeconds);
        for (long i = 0; i < frameCount; ++i) _world.RunFrame(frameSeconds);
    }

    TestWorld _world;
    TemporaryFolder _folder;
    int _viewCount = 0;
};

}  // namespace

TEST_F(TweenSequencesTest, SegmentsStartWhereTheirOperationPlacesThem) {
    // A and B move together after a pause of one second. The callback comes half a second after they have started.
    SceneObject& view = MakeView(R"("_Loops": 1, "_PlayOnStart": true, "_Sequence": [)" + MoveXSegment("Append", "A", 10) + "," +
                                 MoveXSegment("Join", "B", 20) +
                                 R"(, { "type": "IntervalTweenSequenceSegment", "_Operation": "PrependInterval", "_Interval": 1 },
                                  { "type": "CallbackTweenSequenceSegment", "_Operation": "InsertCallback", "_Position": 1.5,
                                    "_Event": [{ "_Target": "#B", "_Operation": "Nothing" }] }])");
    ASSERT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
    _world.RunFrame(0);
    RunFor(1.25);
    EXPECT_NEAR(ChildX(view, 0), 2.5, 1e-4);
    EXPECT_NEAR(ChildX(view, 1), 5, 1e-4);
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
    RunFor(0.5);
    EXPECT_EQ(_world.ConsumeWarnings().size(), 1u)
        << "the event must be raised, which logs a warning because its target has no such operation";
    RunFor(0.5);
    EXPECT_EQ(ChildX(view, 0), 10);
    EXPECT_FALSE(ControllerOf(view).IsPlaying());
    EXPECT_FALSE(ControllerOf(view).IsPaused()) << "a finished sequence is not paused";
}

TEST_F(TweenSequencesTest, StartsAndStopsWithItsObjectAsConfigured) {
    struct Case {
        std::string_view Fields;
        float XAfterDisabling, XAfterEnablingAgain;
    };
    for (const Case& test : {
             Case{R"("_PlayOnEnable": true, "_KillOnDisable": true)", 5, 7.5f},
             Case{R"("_PlayOnEnable": true, "_RewindOnDisable": true, "_KillOnDisable": true)", 0, 5},
             Case{R"("_PlayOnStart": true, "_RewindOnDisable": true, "_ResumeOnEnable": true)", 0, 5},
             Case{R"("_PlayOnStart": true, "_RewindOnDisable": true)", 0, 0},
         }) {
        SCOPED_TRACE(test.Fields);
        SceneObject& view = MakeView(std::string(test.Fields) + R"(, "_Sequence": [)" + MoveXSegment("Append", "A", 10) + "]");
        _world.RunFrame(0);
        RunFor(0.5);
        EXPECT_NEAR(ChildX(view, 0), 5, 1e-4);
        view.SetActive(false);
        EXPECT_NEAR(ChildX(view, 0), test.XAfterDisabling, 1e-4);
        view.SetActive(true);
        _world.RunFrame(0);
        RunFor(0.5);
        EXPECT_NEAR(ChildX(view, 0), test.XAfterEnablingAgain, 1e-4);
        DestroyNow(&view);
    }
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TweenSequencesTest, AViewThatAppearsLateInAFrameIsDrawnInItsFirstPose) {
    SceneObject& view = MakeView(R"("_PlayOnEnable": true, "_KillOnDisable": true, "_Sequence": [)" + MoveXSegment("Append", "A", 10) +
                                 R"(, { "type": "TweenSequenceSegment", "_Operation": "Prepend", "_Target": "#B",
                                    "_ObjectAction": { "type": "TransformLocalMoveXTweenAction", "_EndValue": 7, "_Duration": 0 } }])");
    view.SetActive(false);
    const auto activateAfterTweenUpdate = [](Ref<SceneObject> object) -> Routine {  // coroutines run after the tweens of a frame
        co_await NextFrame();
        object->SetActive(true);
    };
    SceneObject::Make("Game").Add<Component>().StartRoutine(activateAfterTweenUpdate(&view));
    _world.RunFrame(0.05);
    EXPECT_TRUE(view.IsActive());
    EXPECT_EQ(ChildX(view, 1), 7);
    _world.RunFrame(0.05);
    EXPECT_NEAR(ChildX(view, 0), 0.5f, 1e-4) << "the animation must continue from the next frame on";
}

TEST_F(TweenSequencesTest, InstancesOfOneTemplateMoveOnlyTheirOwnChildren) {
    SceneObject& first =
        MakeView(R"("_Loops": -1, "_LoopType": "BackAndForth", "_TimeScale": 2, "_Sequence": [)" + MoveXSegment("Append", "A", 10) + "]");
    SceneObject& second = *Instantiate(Content::Load<SceneObject>("View1"));
    ControllerOf(second).Play();
    _world.RunFrame(0);
    RunFor(0.25);
    EXPECT_NEAR(ChildX(second, 0), 5, 1e-4);
    EXPECT_EQ(ChildX(first, 0), 0);
    ControllerOf(second).Pause();
    EXPECT_TRUE(ControllerOf(second).IsPaused());
    RunFor(0.25);
    ControllerOf(second).Resume();
    RunFor(0.5);
    EXPECT_NEAR(ChildX(second, 0), 5, 1e-4) << "the view is halfway back to the start";
    ControllerOf(second).Kill();
    EXPECT_FALSE(ControllerOf(second).IsInitialized());
    RunFor(1);
    EXPECT_NEAR(ChildX(second, 0), 5, 1e-4);
}

TEST_F(TweenSequencesTest, LoopsThatAddUpContinueFromTheEndOfTheLastLoop) {
    const auto segment = [](std::string_view operation, std::string_view child, std::string_view action) {
        return R"({ "type": "TweenSequenceSegment", "_Operation": ")" + std::string(operation) + R"(", "_Target": "#)" +
               std::string(child) + R"(", "_ObjectAction": { "_Duration": 0.5, "type": ")" + std::string(action) + " } }";
    };
    SceneObject& view =
        MakeView(R"("_LoopType": "AddUp", "_Sequence": [)" + segment("Append", "A", R"(TransformLocalMoveXTweenAction", "_EndValue": 10)") +
                 "," + segment("Join", "A", R"(TransformLocalRotateTweenAction", "_EndValue": [0, 0, 30])") + "," +
                 segment("Join", "A", R"(TransformScaleTweenAction", "_EndValue": [2, 2, 2])") + "," +
                 segment("Join", "B", R"(TransformLocalJumpTweenAction", "_EndValue": [10, 0, 0], "_JumpPower": 3)") + "," +
                 segment("Join", "B", R"(TransformBlendableLocalRotateByTweenAction", "_ByValue": [0, 0, 30])") + "," +
                 segment("Join", "B", R"(TransformLocalPathTweenAction", "_EndValue": [1, 1, 1])") + "," +
                 segment("Append", "A", R"(TransformScaleTweenAction", "_EndValue": [1, 1, 1])") + "," +
                 segment("Join", "B", R"(TransformPunchPositionTweenAction", "_Punch": [4, 0, 0], "_Vibrato": 1)") + "]");
    const Transform &childA = view.GetTransform().Child(0), &childB = view.GetTransform().Child(1);
    const auto expectTransform = [&](const Transform& child, float x, float angle, float scale) {
        EXPECT_NEAR(child.LocalPosition().x, x, 1e-3);
        EXPECT_NEAR(Math::Angle(child.LocalRotation(), Math::FromEuler({0, 0, angle})), 0, 0.1);
        EXPECT_NEAR(child.LocalScale().x, scale, 1e-3);
    };
    ControllerOf(view).Play();
    _world.RunFrame(0);
    RunFor(2.25);
    expectTransform(childA, 25, 75, 1.5f);
    expectTransform(childB, 25, 75, 3.5f);
    EXPECT_NEAR(childB.LocalPosition().y, 3, 1e-3);
    RunFor(0.5);
    expectTransform(childA, 30, 90, 1.5f);
    expectTransform(childB, 32, 90, 4);
    ControllerOf(view).Rewind();
    for (const Transform* child : {&childA, &childB}) expectTransform(*child, 0, 0, 1);
    ControllerOf(view).Resume();
    RunFor(1.25);
    expectTransform(childA, 15, 45, 1.5f);
    expectTransform(childB, 15, 45, 2.5f);
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TweenSequencesTest, BillionsOfLoopsInOneFrameDoNotDelayIt) {
    SceneObject& view = MakeView(R"("_Loops": 2000000000, "_TimeScale": 1e9, "_PlayOnStart": true, "_Sequence": [)" +
                                 MoveXSegment("Append", "A", 10) + "]");
    _world.RunFrame(0);
    RunFor(3);
    EXPECT_EQ(ChildX(view, 0), 10);
    EXPECT_FALSE(ControllerOf(view).IsInitialized()) << "the sequence must have finished";
}

TEST_F(TweenSequencesTest, ErrorsAreLoggedAndTheRemainingSegmentsPlay) {
    const std::string invalidSegments =
        R"({ "type": "TweenSequenceSegment", "_Target": "#A", "_ObjectAction": { "type": "TransformFlyTweenAction" } },
                                 { "type": "TweenSequenceSegment", "_Target": "#C",
                                   "_ObjectAction": { "type": "TransformScaleTweenAction", "_Ease": "Wobbly" } },
                                 { "type": "Segment" })";
    SceneObject& view =
        MakeView(R"("_PlayOnEnable": true, "_Sequence": [)" + invalidSegments + "," + MoveXSegment("Append", "B", 10) + "]");
    const std::vector<std::string> errors = _world.ConsumeWarnings();
    ASSERT_EQ(errors.size(), 4u);
    EXPECT_EQ(errors[0],
              R"(View1.json:2: TweenAnimationController._Sequence[0]._ObjectAction: unknown or unsuitable type 'TransformFlyTweenAction')");
    for (std::size_t i = 1; i < errors.size(); ++i) EXPECT_NE(errors[i].find("View1.json:"), std::string::npos) << errors[i];
    _world.RunFrame(0);
    RunFor(0.5);
    EXPECT_NEAR(ChildX(view, 1), 5, 1e-4);
}

TEST_F(TweenSequencesTest, TheContentCheckFindsTargetsThatCannotBeAnimated) {
    std::ofstream(_folder.Path() / "Dim.json") << R"({ "type": "TweenAnimationPreset", "_TargetType": "Kelmar.Lamp, Kelmar", "_Sequence": [
        { "type": "TweenPresetSequenceSegment", "_ObjectAction": { "type": "TransformScaleTweenAction" } },
        { "type": "TweenPresetSequenceSegment", "_ObjectAction": { "type": "LightIntensityTweenAction" } }] })";
    const SceneObject& view = MakeView(R"("_Sequence": [)" + MoveXSegment("Append", "A", 10) + R"(,
        { "type": "TweenSequenceSegment", "_Target": "#A", "_ObjectAction": { "type": "ImageFadeTweenAction" } },
        { "type": "PresetTweenSequenceSegment", "_Target": "#B", "_Preset": "@Dim" }])");
    std::vector<std::string> errors;
    CheckTweenTargets(ControllerOf(view), errors);
    ASSERT_EQ(errors.size(), 2u);
    EXPECT_NE(errors[0].find("'A' is no valid target for the action 'Image Fade'"), std::string::npos) << errors[0];
    EXPECT_NE(errors[1].find("'B' is no valid target for the action 'Light Intensity'"), std::string::npos) << errors[1];
    CheckTweenTargets(*Content::Load<TweenAnimationPreset>("Dim"), errors);
    EXPECT_EQ(errors.back(), "there is no class 'Kelmar.Lamp, Kelmar'");

    std::ofstream(_folder.Path() / "Grow.json") << R"({ "type": "TweenAnimationPreset", "_TargetType": "Transform, Kelmar" })";
    const auto grow = Content::Load<TweenAnimationPreset>("Grow");
    EXPECT_TRUE(grow->IsValidFor(&view.GetTransform()));
    EXPECT_FALSE(grow->IsValidFor(&view));
}

TEST_F(TweenSequencesTest, ASegmentWithAnInvalidOperationKeepsTheSequenceFromPlaying) {
    SceneObject& view = MakeView(R"("_Sequence": [)" + MoveXSegment("Append", "A", 10) + "," + MoveXSegment("Append", "B", 10) + "]");
    auto invalidSegment = std::make_shared<Segments::IntervalTweenSequenceSegment>();
    SetField(*invalidSegment, "_Operation", static_cast<Segments::IntervalTweenSequenceSegment::AdditionOperation>(7));
    const auto* field = ControllerOf(view).GetType().LayoutOf(&ControllerOf(view)).FindField("_Sequence");
    auto& segments = *static_cast<std::vector<std::shared_ptr<Segments::ITweenSequenceSegment>>*>(field->AddressIn(&ControllerOf(view)));
    segments.insert(segments.begin() + 1, invalidSegment);
    EXPECT_THROW(ControllerOf(view).Play(), ArgumentRangeError);
    _world.RunFrame(0);
    RunFor(0.5);
    EXPECT_EQ(ChildX(view, 0), 0);
    EXPECT_FALSE(ControllerOf(view).IsPlaying());
}
