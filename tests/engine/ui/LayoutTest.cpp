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

struct Wish {
    float Min = -1, Preferred = -1, Flexible = -1;
};

// Left edges and widths of the children, counted from the left edge of the group.
std::vector<float> Columns(RectTransform& group) {
    std::vector<float> columns;
    for (Transform& transform : group.Children()) {
        const RectTransform& child = *RectTransform::From(&transform);
        if (!child.GetSceneObject().IsActive()) continue;
        columns.push_back(child.LocalPosition().x + child.LocalRect().x - group.LocalRect().x);
        columns.push_back(child.Size().x);
    }
    return columns;
}

TEST(LineLayout, SharesTheRoom) {
    struct Case {
        const char* Name;
        std::vector<Wish> Children;
        AlignX Align;
        std::vector<float> Expected;
    };
    const Case cases[] = {
        {"preferred sizes", {{-1, 50}, {-1, 30}}, AlignX::Left, {10, 50, 65, 30}},
        {"to the right", {{-1, 50}, {-1, 30}}, AlignX::Right, {110, 50, 165, 30}},
        {"shares of what is left", {{-1, 50, 1}, {-1, 30, 3}}, AlignX::Center, {10, 75, 90, 105}},
        {"half way to the minimum", {{50, 150}, {80, 80}}, AlignX::Left, {10, 100, 115, 80}},
        {"no room at all", {{150, 200}, {100, 100}}, AlignX::Left, {10, 150, 165, 100}},
        {"asks for nothing", {{}, {-1, 30}}, AlignX::Left, {10, 100, 115, 30}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.Name);
        UiWorld world;
        RectTransform& group = world.MakeRect("Group", *world.Root, {0, 0, 205, 40});
        auto& line = group.GetSceneObject().Add<LineLayout>();
        line.SetPadding({10, 0, 10, 0});
        line.SetSpacing(5);
        line.SetAlignX(each.Align);
        for (const Wish& wish : each.Children) {
            auto& element = world.MakeImage("Child", group, {0, 0, 100, 20}).GetSceneObject().Add<LayoutElement>();
            element.SetMinSize({wish.Min, -1});
            element.SetPreferredSize({wish.Preferred, -1});
            element.SetFlexibleSize({wish.Flexible, -1});
        }
        world.RunFrame();
        EXPECT_THAT(Columns(group), testing::Pointwise(testing::FloatNear(0.01f), each.Expected));
    }
}

TEST(LineLayout, FollowsItsChildren) {
    UiWorld world;
    RectTransform& group = world.MakeRect("Group", *world.Root, {0, 0, 100, 40});
    auto& line = group.GetSceneObject().Add<LineLayout>();
    line.SetFitsToChildren(true);
    RectTransform& a = *RectTransform::From(&world.MakeImage("A", group, {0, 0, 40, 20}).GetTransform());
    RectTransform& b = *RectTransform::From(&world.MakeImage("B", group, {0, 0, 60, 20}).GetTransform());
    world.RunFrame();
    EXPECT_THAT(Columns(group), ElementsAre(0, 40, 40, 60));
    b.SetSiblingIndex(0);
    world.RunFrame();
    EXPECT_THAT(Columns(group), ElementsAre(0, 60, 60, 40));
    a.SetSizeDelta({50, 20});
    world.RunFrame();
    EXPECT_EQ(group.Size().x, 110);
    b.GetSceneObject().SetActive(false);
    world.RunFrame();
    EXPECT_THAT(Columns(group), ElementsAre(0, 50));
    EXPECT_EQ(group.Size().x, 50);
    a.SetParent(&world.Root->GetTransform());
    world.RunFrame();
    EXPECT_EQ(group.Size().x, 0);
}

TEST(LineLayout, TextsDecideAboutTheHeightForTheirWidth) {
    UiWorld world;
    RectTransform& list = world.MakeRect("List", *world.Root, {0, 0, 300, 10});
    auto& column = list.GetSceneObject().Add<LineLayout>();
    column.SetAxis(Axis::Vertical);
    column.SetFitsToChildren(true);
    RectTransform& row = world.MakeRect("Text", list, {0, 0, 10, 10});
    auto& label = row.GetSceneObject().Add<TextLabel>();
    label.SetText("one line");
    world.RunFrame();
    const float oneLine = row.Size().y;
    EXPECT_GT(oneLine, 30);
    EXPECT_EQ(list.Size().y, oneLine);
    label.SetText("so many words that they need some more lines than the one before");
    world.RunFrame();
    EXPECT_EQ(row.Size().x, 300);
    EXPECT_GT(row.Size().y, 3 * oneLine);
    EXPECT_EQ(list.Size().y, row.Size().y);
    auto& fixed = row.GetSceneObject().Add<LayoutElement>();
    fixed.SetPreferredSize({-1, 25});
    world.RunFrame();
    EXPECT_EQ(list.Size(), Vec2(300, 25));
}

TEST(ScrollView, FollowsTheFingerToItsEnds) {
    UiWorld world;
    Image& view = world.MakeImage("View", *world.Root, {-100, -100, 200, 200});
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
    Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
    Pointer::Move(UiWorld::OnScreen({50, 100}));
    EXPECT_NEAR(content.AnchoredPosition().y, -100, 1e-3);
    Pointer::Move(UiWorld::OnScreen({50, 900}));
    EXPECT_EQ(scroll.NormalizedPosition(), Vec2(0, 0));
    Pointer::Release(UiWorld::OnScreen({50, 900}), PointerButton::Primary);
    content.SetSizeDelta({200, 400});
    world.RunFrame();
    EXPECT_EQ(content.AnchoredPosition(), Vec2(0, 100));
    EXPECT_THAT(reported, ElementsAre(testing::FloatEq(0.75f), 0));
}

TEST(ScrollView, LeavesASlidingTapToItsButtonsUntilThereIsMoreThanItShows) {
    UiWorld world;
    Image& view = world.MakeImage("View", *world.Root, {-100, -100, 200, 200});
    auto& scroll = view.GetSceneObject().Add<ScrollView>();
    scroll.SetHorizontal(false);
    RectTransform& content = world.MakeRect("Content", view, {-100, -100, 200, 200});
    scroll.SetContent(&content);
    int clicks = 0;
    world.MakeImage("Button", content, {-80, -80, 160, 160}).GetSceneObject().Add<Button>().SignalClicked().AddListener([&] { ++clicks; });
    const auto slide = [] {
        Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
        Pointer::Move(UiWorld::OnScreen({0, 40}));
        Pointer::Release(UiWorld::OnScreen({0, 40}), PointerButton::Primary);
    };
    slide();
    EXPECT_EQ(clicks, 1);
    content.SetSizeDelta({200, 600});
    slide();
    EXPECT_EQ(clicks, 1);
}

TEST(Slider, StretchesItsFill) {
    UiWorld world;
    auto& slider = world.MakeRect("Slider", *world.Root, {0, 0, 200, 20}).GetSceneObject().Add<Slider>();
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
