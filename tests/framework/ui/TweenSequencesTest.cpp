#include <gtest/gtest.h>

#include <fstream>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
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
        for (int left = static_cast<int>(std::lround(seconds / 0.05)); left > 0; --left) _world.Frame(0.05);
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
    ASSERT_EQ(_world.TakeFaults(), std::vector<std::string>());
    _world.Frame(0);
    Pass(1.25);
    EXPECT_NEAR(At(view, 0), 2.5, 1e-4);
    EXPECT_NEAR(At(view, 1), 5, 1e-4);
    EXPECT_EQ(_world.TakeFaults(), std::vector<std::string>());
    Pass(0.5);
    EXPECT_EQ(_world.TakeFaults().size(), 1u) << "the event was raised: its target has no such operation";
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
        _world.Frame(0);
        Pass(0.5);
        EXPECT_NEAR(At(view, 0), 5, 1e-4);
        view.SetActive(false);
        EXPECT_NEAR(At(view, 0), each.Disabled, 1e-4);
        view.SetActive(true);
        _world.Frame(0);
        Pass(0.5);
        EXPECT_NEAR(At(view, 0), each.EnabledAgain, 1e-4);
        DestroyNow(&view);
    }
    EXPECT_EQ(_world.TakeFaults(), std::vector<std::string>());
}

TEST_F(TweenSequencesTest, ViewsOfOneTemplateMoveTheirOwnParts) {
    SceneObject& first =
        Make(R"("_Loops": -1, "_LoopType": "BackAndForth", "_TimeScale": 2, "_Sequence": [)" + Slide("Append", "A", 10) + "]");
    SceneObject& second = *Instantiate(Content::Load<SceneObject>("View1"));
    Of(second).Play();
    _world.Frame(0);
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

TEST_F(TweenSequencesTest, AFaultIsNamedAndTheRestPlays) {
    const std::string fault =
        R"({ "type": "TweenSequenceSegment", "_Target": "#A", "_ObjectAction": { "type": "TransformFlyTweenAction" } },
                                 { "type": "TweenSequenceSegment", "_Target": "#C",
                                   "_ObjectAction": { "type": "TransformScaleTweenAction", "_Ease": "Wobbly" } },
                                 { "type": "Segment" })";
    SceneObject& view = Make(R"("_PlayOnEnable": true, "_Sequence": [)" + fault + "," + Slide("Append", "B", 10) + "]");
    const std::vector<std::string> faults = _world.TakeFaults();
    ASSERT_EQ(faults.size(), 4u);
    EXPECT_EQ(faults[0],
              R"(View1.json:2: TweenAnimationController._Sequence[0]._ObjectAction: unknown or unfitting type 'TransformFlyTweenAction')");
    for (std::size_t i = 1; i < faults.size(); ++i) EXPECT_NE(faults[i].find("View1.json:"), std::string::npos) << faults[i];
    _world.Frame(0);
    Pass(0.5);
    EXPECT_NEAR(At(view, 1), 5, 1e-4);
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
    _world.Frame(0);
    Pass(0.5);
    EXPECT_EQ(At(view, 0), 0);
    EXPECT_FALSE(Of(view).IsPlaying());
}
