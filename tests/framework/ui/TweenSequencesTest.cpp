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

    // A view with two parts, A and B, whose controller has these fields.
    SceneObject& Make(std::string_view fields) {
        const std::string name = "View" + std::to_string(++_count);
        std::ofstream(_folder.Path() / (name + ".json"))
            << R"({ "name": "View", "components": [{ "type": "TweenAnimationController",)" << '\n'
            << fields << R"(}], "children": [{ "name": "A" }, { "name": "B" }] })";
        return *Instantiate(Content::Load<SceneObject>(name));
    }
    static float At(const SceneObject& view, int child) { return view.GetTransform().Child(child).LocalPosition().x; }
    static TweenAnimationController& Of(const SceneObject& view) { return *view.Get<TweenAnimationController>(); }
    static std::string Slide(std::string_view operation, std::string_view part, float to) {  // one second long
        return R"({ "type": "TweenSequenceSegment", "_Operation": ")" + std::string(operation) + R"(", "_Target": "#)" + std::string(part) +
               R"(", "_ObjectAction": { "type": "TransformLocalMoveXTweenAction", "_EndValue": )" + std::to_string(to) + " } }";
    }

    void Pass(double seconds) {  // in frames of 0.05, as no frame may take longer than a tenth of a second
        for (int left = static_cast<int>(std::lround(seconds / 0.05)); left > 0; --left) _world.RunFrame(0.05);
    }

    TestWorld _world;
    TemporaryFolder _folder;
    int _count = 0;
};

}  // namespace

TEST_F(TweenSequencesTest, SegmentsStandWhereTheirOperationPutsThem) {
    // A and B slide together, after a pause that was put before them; both come after what was inserted at the start.
    SceneObject& view =
        Make(R"("_Loops": 1, "_PlayOnStart": true, "_Sequence": [)" + Slide("Append", "A", 10) + "," + Slide("Join", "B", 20) +
             R"(, { "type": "IntervalTweenSequenceSegment", "_Operation": "PrependInterval", "_Interval": 1 },
                                  { "type": "CallbackTweenSequenceSegment", "_Operation": "InsertCallback", "_Position": 1.5,
                                    "_Event": [{ "_Target": "#B", "_Operation": "Nothing" }] }])");
    ASSERT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
    _world.RunFrame(0);
    Pass(1.25);
    EXPECT_NEAR(At(view, 0), 2.5, 1e-4);
    EXPECT_NEAR(At(view, 1), 5, 1e-4);
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
    Pass(0.5);
    EXPECT_EQ(_world.ConsumeWarnings().size(), 1u) << "the event was raised: its target has no such operation";
    Pass(0.5);
    EXPECT_EQ(At(view, 0), 10);
    EXPECT_FALSE(Of(view).IsPlaying());
    EXPECT_FALSE(Of(view).IsPaused()) << "it is over";
}

TEST_F(TweenSequencesTest, FollowsTheLifeOfItsObject) {
    struct Case {
        std::string_view Fields;
        float Disabled, EnabledAgain;
    };
    for (const Case& each : {
             Case{R"("_PlayOnEnable": true, "_KillOnDisable": true)", 5, 7.5f},
             Case{R"("_PlayOnEnable": true, "_RewindOnDisable": true, "_KillOnDisable": true)", 0, 5},
             Case{R"("_PlayOnStart": true, "_RewindOnDisable": true, "_ResumeOnEnable": true)", 0, 5},
             Case{R"("_PlayOnStart": true, "_RewindOnDisable": true)", 0, 0},
         }) {
        SCOPED_TRACE(each.Fields);
        SceneObject& view = Make(std::string(each.Fields) + R"(, "_Sequence": [)" + Slide("Append", "A", 10) + "]");
        _world.RunFrame(0);
        Pass(0.5);
        EXPECT_NEAR(At(view, 0), 5, 1e-4);
        view.SetActive(false);
        EXPECT_NEAR(At(view, 0), each.Disabled, 1e-4);
        view.SetActive(true);
        _world.RunFrame(0);
        Pass(0.5);
        EXPECT_NEAR(At(view, 0), each.EnabledAgain, 1e-4);
        DestroyNow(&view);
    }
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TweenSequencesTest, WhatIsShownLateInAFrameIsInItsPictureAsItBegins) {
    SceneObject& view = Make(R"("_PlayOnEnable": true, "_KillOnDisable": true, "_Sequence": [)" + Slide("Append", "A", 10) +
                             R"(, { "type": "TweenSequenceSegment", "_Operation": "Prepend", "_Target": "#B",
                                    "_ObjectAction": { "type": "TransformLocalMoveXTweenAction", "_EndValue": 7, "_Duration": 0 } }])");
    view.SetActive(false);
    const auto showAfterTheTweens = [](Ref<SceneObject> shown) -> Routine {
        co_await NextFrame();
        shown->SetActive(true);
    };
    SceneObject::Make("Game").Add<Component>().StartRoutine(showAfterTheTweens(&view));
    _world.RunFrame(0.05);
    EXPECT_TRUE(view.IsActive());
    EXPECT_EQ(At(view, 1), 7);
    _world.RunFrame(0.05);
    EXPECT_NEAR(At(view, 0), 0.5f, 1e-4) << "and time passes from then on";
}

TEST_F(TweenSequencesTest, ViewsOfOneTemplateMoveTheirOwnParts) {
    SceneObject& first =
        Make(R"("_Loops": -1, "_LoopType": "BackAndForth", "_TimeScale": 2, "_Sequence": [)" + Slide("Append", "A", 10) + "]");
    SceneObject& second = *Instantiate(Content::Load<SceneObject>("View1"));
    Of(second).Play();
    _world.RunFrame(0);
    Pass(0.25);
    EXPECT_NEAR(At(second, 0), 5, 1e-4);
    EXPECT_EQ(At(first, 0), 0);
    Of(second).Pause();
    EXPECT_TRUE(Of(second).IsPaused());
    Pass(0.25);
    Of(second).Resume();
    Pass(0.5);
    EXPECT_NEAR(At(second, 0), 5, 1e-4) << "on the way back";
    Of(second).Kill();
    EXPECT_FALSE(Of(second).IsInitialized());
    Pass(1);
    EXPECT_NEAR(At(second, 0), 5, 1e-4);
}

TEST_F(TweenSequencesTest, RoundsThatAddUpGoOnFromWhereTheLastOneEnded) {
    const auto segment = [](std::string_view operation, std::string_view part, std::string_view action) {
        return R"({ "type": "TweenSequenceSegment", "_Operation": ")" + std::string(operation) + R"(", "_Target": "#)" + std::string(part) +
               R"(", "_ObjectAction": { "_Duration": 0.5, "type": ")" + std::string(action) + " } }";
    };
    SceneObject& view =
        Make(R"("_LoopType": "AddUp", "_Sequence": [)" + segment("Append", "A", R"(TransformLocalMoveXTweenAction", "_EndValue": 10)") +
             "," + segment("Join", "A", R"(TransformLocalRotateTweenAction", "_EndValue": [0, 0, 30])") + "," +
             segment("Join", "A", R"(TransformScaleTweenAction", "_EndValue": [2, 2, 2])") + "," +
             segment("Join", "B", R"(TransformLocalJumpTweenAction", "_EndValue": [10, 0, 0], "_JumpPower": 3)") + "," +
             segment("Join", "B", R"(TransformBlendableLocalRotateByTweenAction", "_ByValue": [0, 0, 30])") + "," +
             segment("Join", "B", R"(TransformLocalPathTweenAction", "_EndValue": [1, 1, 1])") + "," +
             segment("Append", "A", R"(TransformScaleTweenAction", "_EndValue": [1, 1, 1])") + "," +
             segment("Join", "B", R"(TransformPunchPositionTweenAction", "_Punch": [4, 0, 0], "_Vibrato": 1)") + "]");
    const Transform &a = view.GetTransform().Child(0), &b = view.GetTransform().Child(1);
    const auto expect = [&](const Transform& part, float x, float angle, float scale) {
        EXPECT_NEAR(part.LocalPosition().x, x, 1e-3);
        EXPECT_NEAR(Math::Angle(part.LocalRotation(), Math::FromEuler({0, 0, angle})), 0, 0.1);
        EXPECT_NEAR(part.LocalScale().x, scale, 1e-3);
    };
    Of(view).Play();
    _world.RunFrame(0);
    Pass(2.25);
    expect(a, 25, 75, 1.5f);
    expect(b, 25, 75, 3.5f);
    EXPECT_NEAR(b.LocalPosition().y, 3, 1e-3);
    Pass(0.5);
    expect(a, 30, 90, 1.5f);
    expect(b, 32, 90, 4);
    Of(view).Rewind();
    for (const Transform* part : {&a, &b}) expect(*part, 0, 0, 1);
    Of(view).Resume();
    Pass(1.25);
    expect(a, 15, 45, 1.5f);
    expect(b, 15, 45, 2.5f);
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TweenSequencesTest, TooManyRoundsForAFrameDoNotHoldItUp) {
    SceneObject& view =
        Make(R"("_Loops": 2000000000, "_TimeScale": 1e9, "_PlayOnStart": true, "_Sequence": [)" + Slide("Append", "A", 10) + "]");
    _world.RunFrame(0);
    Pass(3);
    EXPECT_EQ(At(view, 0), 10);
    EXPECT_FALSE(Of(view).IsInitialized()) << "it is over";
}

TEST_F(TweenSequencesTest, AFaultIsNamedAndTheRestPlays) {
    const std::string fault =
        R"({ "type": "TweenSequenceSegment", "_Target": "#A", "_ObjectAction": { "type": "TransformFlyTweenAction" } },
                                 { "type": "TweenSequenceSegment", "_Target": "#C",
                                   "_ObjectAction": { "type": "TransformScaleTweenAction", "_Ease": "Wobbly" } },
                                 { "type": "Segment" })";
    SceneObject& view = Make(R"("_PlayOnEnable": true, "_Sequence": [)" + fault + "," + Slide("Append", "B", 10) + "]");
    const std::vector<std::string> faults = _world.ConsumeWarnings();
    ASSERT_EQ(faults.size(), 4u);
    EXPECT_EQ(faults[0],
              R"(View1.json:2: TweenAnimationController._Sequence[0]._ObjectAction: unknown or unfitting type 'TransformFlyTweenAction')");
    for (std::size_t i = 1; i < faults.size(); ++i) EXPECT_NE(faults[i].find("View1.json:"), std::string::npos) << faults[i];
    _world.RunFrame(0);
    Pass(0.5);
    EXPECT_NEAR(At(view, 1), 5, 1e-4);
}

TEST_F(TweenSequencesTest, WhatCannotBeMovedIsFoundByTheCheckOfAllContent) {
    std::ofstream(_folder.Path() / "Dim.json") << R"({ "type": "TweenAnimationPreset", "_TargetType": "Kelmar.Lamp, Kelmar", "_Sequence": [
        { "type": "TweenPresetSequenceSegment", "_ObjectAction": { "type": "TransformScaleTweenAction" } },
        { "type": "TweenPresetSequenceSegment", "_ObjectAction": { "type": "LightIntensityTweenAction" } }] })";
    const SceneObject& view = Make(R"("_Sequence": [)" + Slide("Append", "A", 10) + R"(,
        { "type": "TweenSequenceSegment", "_Target": "#A", "_ObjectAction": { "type": "ImageFadeTweenAction" } },
        { "type": "PresetTweenSequenceSegment", "_Target": "#B", "_Preset": "@Dim" }])");
    std::vector<std::string> faults;
    CheckTweenTargets(Of(view), faults);
    ASSERT_EQ(faults.size(), 2u);
    EXPECT_NE(faults[0].find("'A' has nothing for Image Fade"), std::string::npos) << faults[0];
    EXPECT_NE(faults[1].find("'B' has nothing for Light Intensity"), std::string::npos) << faults[1];
    CheckTweenTargets(*Content::Load<TweenAnimationPreset>("Dim"), faults);
    EXPECT_EQ(faults.back(), "there is no class 'Kelmar.Lamp, Kelmar'");

    std::ofstream(_folder.Path() / "Grow.json") << R"({ "type": "TweenAnimationPreset", "_TargetType": "Transform, Kelmar" })";
    const auto grow = Content::Load<TweenAnimationPreset>("Grow");
    EXPECT_TRUE(grow->IsValidFor(&view.GetTransform()));
    EXPECT_FALSE(grow->IsValidFor(&view));
}

TEST_F(TweenSequencesTest, AnImpossibleOperationStopsTheBuildingAndNothingPlays) {
    SceneObject& view = Make(R"("_Sequence": [)" + Slide("Append", "A", 10) + "," + Slide("Append", "B", 10) + "]");
    std::vector<std::shared_ptr<Segments::ITweenSequenceSegment>> segments;
    auto broken = std::make_shared<Segments::IntervalTweenSequenceSegment>();
    SetField(*broken, "_Operation", static_cast<Segments::IntervalTweenSequenceSegment::AdditionOperation>(7));
    const auto* field = Of(view).GetType().LayoutOf(&Of(view)).FindField("_Sequence");
    auto& authored = *static_cast<decltype(segments)*>(field->AddressIn(&Of(view)));
    authored.insert(authored.begin() + 1, broken);
    EXPECT_THROW(Of(view).Play(), ArgumentRangeError);
    _world.RunFrame(0);
    Pass(0.5);
    EXPECT_EQ(At(view, 0), 0);
    EXPECT_FALSE(Of(view).IsPlaying());
}
