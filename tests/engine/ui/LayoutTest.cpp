#include "engine/ui/Layout.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"
#include "tests/engine/ui/UiWorld.h"

namespace Engine {
namespace {

using testing::ElementsAre;

struct RequestedWidth {  // as in LayoutElement; -1 means that no value is set
    float Min = -1, Preferred = -1, Flexible = -1;
};

// Returns the left edge and the width of each active child: {left, width, left, width ...}. Edges are relative to the left edge of the
// group.
std::vector<float> ChildEdgesAndWidths(RectTransform& group) {
    std::vector<float> edgesAndWidths;
    for (Transform& transform : group.Children()) {
        const RectTransform& child = *RectTransform::From(&transform);
        if (!child.GetSceneObject().IsActive()) continue;
        edgesAndWidths.push_back(child.LocalPosition().x + child.LocalRect().x - group.LocalRect().x);
        edgesAndWidths.push_back(child.Size().x);
    }
    return edgesAndWidths;
}

TEST(LineLayout, DistributesTheWidthAmongItsChildren) {
    struct Case {
        const char* Name;
        std::vector<RequestedWidth> Children;
        AlignX Align;
        std::vector<float> Expected;
    };
    const Case cases[] = {
        {"preferred sizes", {{-1, 50}, {-1, 30}}, AlignX::Left, {10, 50, 65, 30}},
        {"aligned to the right", {{-1, 50}, {-1, 30}}, AlignX::Right, {110, 50, 165, 30}},
        {"remaining width divided by the flexible widths 1 and 3", {{-1, 50, 1}, {-1, 30, 3}}, AlignX::Center, {10, 75, 90, 105}},
        {"too narrow, so the first child shrinks halfway to its minimum", {{50, 150}, {80, 80}}, AlignX::Left, {10, 100, 115, 80}},
        {"narrower than the minimum widths", {{150, 200}, {100, 100}}, AlignX::Left, {10, 150, 165, 100}},
        {"no requested width, so the child keeps its own", {{}, {-1, 30}}, AlignX::Left, {10, 100, 115, 30}},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        UiWorld world;
        RectTransform& group = world.MakeRect("Group", *world.RootCanvas, {0, 0, 205, 40});
        auto& line = group.GetSceneObject().Add<LineLayout>();
        line.SetPadding({10, 0, 10, 0});
        line.SetSpacing(5);
        line.SetAlignX(testCase.Align);
        for (const RequestedWidth& width : testCase.Children) {
            auto& element = world.MakeImage("Child", group, {0, 0, 100, 20}).GetSceneObject().Add<LayoutElement>();
            element.SetMinSize({width.Min, -1});
            element.SetPreferredSize({width.Preferred, -1});
            element.SetFlexibleSize({width.Flexible, -1});
        }
        world.RunFrame();
        EXPECT_THAT(ChildEdgesAndWidths(group), testing::Pointwise(testing::FloatNear(0.01f), testCase.Expected));
    }
}

TEST(LineLayout, UpdatesWhenItsChildrenChange) {
    UiWorld world;
    RectTransform& group = world.MakeRect("Group", *world.RootCanvas, {0, 0, 100, 40});
    auto& line = group.GetSceneObject().Add<LineLayout>();
    line.SetFitsToChildren(true);
    RectTransform& a = *RectTransform::From(&world.MakeImage("A", group, {0, 0, 40, 20}).GetTransform());
    RectTransform& b = *RectTransform::From(&world.MakeImage("B", group, {0, 0, 60, 20}).GetTransform());
    world.RunFrame();
    EXPECT_THAT(ChildEdgesAndWidths(group), ElementsAre(0, 40, 40, 60));
    b.SetSiblingIndex(0);
    world.RunFrame();
    EXPECT_THAT(ChildEdgesAndWidths(group), ElementsAre(0, 60, 60, 40));
    a.SetSizeDelta({50, 20});
    world.RunFrame();
    EXPECT_EQ(group.Size().x, 110);
    b.GetSceneObject().SetActive(false);
    world.RunFrame();
    EXPECT_THAT(ChildEdgesAndWidths(group), ElementsAre(0, 50));
    EXPECT_EQ(group.Size().x, 50);
    a.SetParent(&world.RootCanvas->GetTransform());
    world.RunFrame();
    EXPECT_EQ(group.Size().x, 0);
}

TEST(LineLayout, HeightsOfTextsDependOnTheirWidth) {
    UiWorld world;
    RectTransform& list = world.MakeRect("List", *world.RootCanvas, {0, 0, 300, 10});
    auto& column = list.GetSceneObject().Add<LineLayout>();
    column.SetAxis(Axis::Vertical);
    column.SetFitsToChildren(true);
    RectTransform& row = world.MakeRect("Text", list, {0, 0, 10, 10});
    auto& label = row.GetSceneObject().Add<TextLabel>();
    label.SetText("one line");
    world.RunFrame();
    const float singleLineHeight = row.Size().y;
    EXPECT_GT(singleLineHeight, 30);
    EXPECT_EQ(list.Size().y, singleLineHeight);
    label.SetText("so many words that they need some more lines than the one before");
    world.RunFrame();
    EXPECT_EQ(row.Size().x, 300);
    EXPECT_GT(row.Size().y, 3 * singleLineHeight);
    EXPECT_EQ(list.Size().y, row.Size().y);
    auto& fixed = row.GetSceneObject().Add<LayoutElement>();
    fixed.SetPreferredSize({-1, 25});
    world.RunFrame();
    EXPECT_EQ(list.Size(), Vec2(300, 25));
}

TEST(ScrollView, FollowsTheFingerWithinItsLimits) {
    UiWorld world;
    Image& view = world.MakeImage("View", *world.RootCanvas, {-100, -100, 200, 200});
    auto& scroll = view.GetSceneObject().Add<ScrollView>();
    scroll.SetHorizontal(false);
    RectTransform& content = world.MakeRect("Content", view, {-100, -100, 200, 200});
    std::vector<float> reported;
    scroll.SignalValueChanged().AddListener([&](Vec2 position) { reported.push_back(position.y); });
    scroll.SetContent(&content);
    EXPECT_EQ(scroll.NormalizedPosition(), Vec2(0, 1));

    content.SetSizeDelta({200, 600});
    scroll.SetNormalizedPosition({0, 1});
    EXPECT_EQ(content.AnchoredPosition(), Vec2(0, -200));
    Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
    Pointer::Move(UiWorld::CanvasToScreen({50, 100}));
    EXPECT_NEAR(content.AnchoredPosition().y, -100, 1e-3);
    Pointer::Move(UiWorld::CanvasToScreen({50, 900}));
    EXPECT_EQ(scroll.NormalizedPosition(), Vec2(0, 0));
    Pointer::Release(UiWorld::CanvasToScreen({50, 900}), PointerButton::Primary);
    content.SetSizeDelta({200, 400});
    world.RunFrame();
    EXPECT_EQ(content.AnchoredPosition(), Vec2(0, 100));
    EXPECT_THAT(reported, ElementsAre(testing::FloatEq(0.75f), 0));
}

TEST(ScrollView, AButtonIsClickedInsteadOfScrolledIfAllContentIsVisible) {
    UiWorld world;
    Image& view = world.MakeImage("View", *world.RootCanvas, {-100, -100, 200, 200});
    auto& scroll = view.GetSceneObject().Add<ScrollView>();
    scroll.SetHorizontal(false);
    RectTransform& content = world.MakeRect("Content", view, {-100, -100, 200, 200});
    scroll.SetContent(&content);
    int clicks = 0;
    world.MakeImage("Button", content, {-80, -80, 160, 160}).GetSceneObject().Add<Button>().SignalClicked().AddListener([&] { ++clicks; });
    const auto tapAndSlide = [] {
        Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
        Pointer::Move(UiWorld::CanvasToScreen({0, 40}));
        Pointer::Release(UiWorld::CanvasToScreen({0, 40}), PointerButton::Primary);
    };
    tapAndSlide();
    EXPECT_EQ(clicks, 1);
    content.SetSizeDelta({200, 600});
    tapAndSlide();
    EXPECT_EQ(clicks, 1);
}

TEST(Slider, SetsTheWidthOfItsFill) {
    UiWorld world;
    auto& slider = world.MakeRect("Slider", *world.RootCanvas, {0, 0, 200, 20}).GetSceneObject().Add<Slider>();
    RectTransform& fill = world.MakeRect("Fill", slider, {0, 0, 0, 0});
    slider.SetFill(&fill);
    slider.SetValue(0.25f);
    EXPECT_EQ(fill.Size().x, 50);
    slider.SetValue(7);
    EXPECT_EQ(slider.Value(), 1);
    EXPECT_EQ(fill.Size().x, 200);
}

}  // namespace
}  // namespace Engine
