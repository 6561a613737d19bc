#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/core/AGame.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"
#include "framework/ui/widgets/ProgressBarControllers.h"
#include "framework/ui/widgets/ProgressBarDecorators.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::CustomUI::Progress;
using namespace Orvik::CustomUI::Progress::Decorators;

namespace {

TEST(AnchoredProgressBarFill, CoversTheFilledPartOfItsParent) {
    TestWorld world;
    SceneObject& bar = SceneObject::Make("Bar", {}, true);
    bar.Get<RectTransform>()->SetSizeDelta({204, 22});
    AnchoredProgressBarFill& fill = *Instantiate(Content::Load<AnchoredProgressBarFill>("Ui/Fill"), &bar.GetTransform());
    const RectTransform& rectangle = *fill.Get<RectTransform>();
    struct {
        float FillAmount, ExpectedAnchor, ExpectedWidth;
    } cases[] = {{0.25f, 0.75f, 47}, {1.3f, 0, 200}, {-0.2f, 1, -4}};
    for (const auto& test : cases) {
        fill.SetFillAmount(test.FillAmount);
        EXPECT_EQ(rectangle.AnchorMin(), Vec2(test.ExpectedAnchor, 0));
        EXPECT_EQ(rectangle.AnchorMax(), Vec2(1, 1));
        EXPECT_EQ(rectangle.Size(), Vec2(test.ExpectedWidth, 20));
    }
    fill.SetFillAmount(1);
    EXPECT_EQ(rectangle.LocalPosition(), Vec3(2, -1, 0)) << "the fill must keep its margins at the left and at the top";
}

struct ProgressBars : testing::Test {
    ProgressBars() {
        SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        SceneObject::Make("Sequencer").Add<Orvik::SequenceActions::RegisterISequencer>();
        World.RunFrame();
        Bars = Instantiate(Content::Load<SceneObject>("Ui/Bars"));
        EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
    }
    template <class T> T& Get(std::string_view name) {
        for (const Transform& child : Bars->GetTransform().Children())
            if (child.Name() == name) return *child.Get<T>();
        throw std::invalid_argument(std::string(name));
    }
    float MainFill() { return Get<AnchoredProgressBarFill>("Main").FillAmount(); }
    float DeltaFill() { return Get<AnchoredProgressBarFill>("Second").FillAmount(); }

    TestWorld World;
    SceneObject* Bars;
    const Color Green{0, 1, 0, 1}, Red{1, 0, 0, 1};
};

TEST_F(ProgressBars, ABasicBarShowsItsProgressImmediately) {
    BasicProgressBarController& bar = Get<BasicProgressBarController>("Basic");
    Image& fill = Get<Image>("Fill");
    EXPECT_EQ(fill.Color(), Color(0.75f, 0.25f, 0, 1)) << "a half-full bar must have the colour at a quarter of the gradient";
    bar.UpdateProgress(1.5f);
    EXPECT_EQ(bar.Progress(), 1);
    EXPECT_EQ(fill.FillAmount(), 1);
    bar.Constrain = false;
    bar.UpdateProgress(1.5f);
    EXPECT_EQ(bar.Progress(), 1.5f);
}

TEST_F(ProgressBars, AnAnimatedBarMovesToItsProgress) {
    AnimatedProgressBarController& bar = Get<AnimatedProgressBarController>("Animated");
    const Image& fill = Get<Image>("Fill");
    bar.UpdateProgress(1);
    EXPECT_EQ(fill.FillAmount(), 0);
    World.RunFor(0.5f);
    EXPECT_NEAR(fill.FillAmount(), 0.5f, 0.05f);
    bar.UpdateProgress(0.2f);
    World.RunFor(0.5f);
    EXPECT_NEAR(fill.FillAmount(), 0.35f, 0.05f) << "the second animation must start at the displayed progress";
    bar.UpdateProgress(bar.DisplayedProgress());
    World.RunFor(1);
    EXPECT_NEAR(fill.FillAmount(), 0.35f, 0.05f) << "the bar must not continue towards an earlier progress";
    bar.UpdateProgress(1);
    World.RunFor(1.1f);
    EXPECT_EQ(fill.FillAmount(), 1) << "the sequence action must be reusable after its end";
    bar.UpdateProgress(0);
    World.RunFor(0.5f);
    bar.JumpToProgress(0.2f);
    EXPECT_EQ(fill.FillAmount(), 0.2f);
    World.RunFor(1);
    EXPECT_EQ(fill.FillAmount(), 0.2f) << "the animation continues, but towards the latest progress";
}

TEST_F(ProgressBars, ADeltaBarMarksTheChangeWithASecondFill) {
    DeltaProgressBarController& bar = Get<DeltaProgressBarController>("Delta");
    const Image& deltaImage = Get<Image>("Second");
    EXPECT_EQ(MainFill(), 0.2f);
    bar.SetProgressFromTo(0.2f, 0.7f);
    EXPECT_EQ(MainFill(), 0.2f);
    EXPECT_EQ(DeltaFill(), 0.7f);
    EXPECT_EQ(deltaImage.Color(), Green);
    World.RunFor(0.15f);
    EXPECT_EQ(MainFill(), 0.2f) << "the animation starts after a delay";
    World.RunFor(0.55f);
    EXPECT_NEAR(MainFill(), 0.2f + 0.5f * 0.75f, 0.03f) << "half of the time with the ease OutQuad";
    World.RunFor(0.6f);
    EXPECT_EQ(MainFill(), 0.7f);

    bar.SetProgressFromTo(0.7f, 0.2f);
    EXPECT_EQ(MainFill(), 0.2f);
    EXPECT_EQ(DeltaFill(), 0.7f);
    EXPECT_EQ(deltaImage.Color(), Red);
    World.RunFor(0.7f);
    bar.SetAnimate(false);
    const float stoppedFill = DeltaFill();
    EXPECT_LT(stoppedFill, 0.5f);
    World.RunFor(1);
    EXPECT_EQ(DeltaFill(), stoppedFill);
    bar.SetAnimate(true);
    World.RunFor(1.3f);
    EXPECT_EQ(DeltaFill(), 0.2f);

    bar.SetStaticProgress(0.7f);
    World.RunFor(1.5f);
    EXPECT_EQ(MainFill(), 0.2f);
    EXPECT_EQ(DeltaFill(), 0.7f);
    EXPECT_TRUE(bar.Animate());
    bar.JumpToProgress(0.4f);
    EXPECT_EQ(MainFill(), 0.4f);
    EXPECT_EQ(DeltaFill(), 0.4f);
    bar.UpdateProgress(0.405f);
    EXPECT_EQ(bar.DisplayedProgress(), 0.405f) << "a very small change must not be animated";
}

TEST_F(ProgressBars, ThePercentageTextFollowsTheBar) {
    DeltaProgressBarController& bar = Get<DeltaProgressBarController>("Delta");
    ProgressBarPercentageDisplay& display = Get<ProgressBarPercentageDisplay>("Text");
    const RichTextLabel& text = Get<RichTextLabel>("Text");
    for (const auto& [value, expected] : {std::pair(0.f, "0%"), {0.456f, "46%"}, {1.f, "100%"}})
        EXPECT_EQ(ProgressBarPercentageDisplay::GetPercentageString(value), expected);
    display.OnShowView(nullptr);
    EXPECT_EQ(text.Text(), "20%");
    bar.UpdateProgress(1);
    World.RunFor(0.5f);
    EXPECT_EQ(text.Text(), "89%") << "the text must follow its own ease OutCubic, not that of the bar";
    World.RunFor(1);
    EXPECT_EQ(text.Text(), "100%");
    bar.UpdateProgress(0.5f);
    World.RunFor(0.3f);
    bar.SetStaticProgress(0.25f);
    World.RunFor(1);
    EXPECT_EQ(text.Text(), "25%");
    bar.UpdateProgress(1);
    World.RunFor(0.3f);
    display.OnHideView(nullptr);
    const std::string textWhenHidden = text.Text();
    bar.JumpToProgress(0.5f);
    EXPECT_EQ(text.Text(), textWhenHidden);
    display.OnShowView(nullptr);
    World.RunFor(1);
    EXPECT_EQ(text.Text(), "50%") << "the text must not continue towards an earlier progress";
}

TEST_F(ProgressBars, SegmentsAreCreatedWhenNeeded) {
    ProgressBarSegmentsController& segments = Get<ProgressBarSegmentsController>("Marks");
    const auto activeSegments = [&] {  // "100": only the first of three is active
        std::string flags;
        for (const Transform& child : segments.GetTransform().Children()) flags += child.GetSceneObject().IsActive() ? '1' : '0';
        return flags;
    };
    segments.SetSegmentCount(3);
    EXPECT_EQ(activeSegments(), "111");
    segments.SetSegmentCount(1);
    EXPECT_EQ(activeSegments(), "100");
}

}  // namespace
