#include <gtest/gtest.h>

#include <map>

#include "engine/core/Text.h"
#include "engine/ui/PagerView.h"
#include "engine/ui/Scroller.h"
#include "tests/engine/ui/UiWorld.h"

using namespace Engine;

namespace {

class LetterCell : public PagerCell<char> {
public:
    static void Describe(TypeBuilder<LetterCell>& type) { type.Base<PagerCell>(); }
    void UpdateContent(const char& item) override {
        Item = item;
        ++ChangeCount;
    }
    void UpdatePosition(float position) override { Position = position; }
    char Item = 0;
    int ChangeCount = 0;
    float Position = -1;
};

class LetterPager : public PagerView<char> {
public:
    static void Describe(TypeBuilder<LetterPager>& type) { type.Base<PagerView>(); }
    using PagerView::SetItems;
    using PagerView::ShowPosition;
    Ref<LetterCell> Template;

    // Lists the visible letters with their positions, from left to right: "a0.5 b1.0 ".
    std::string DescribeVisibleCells() const {
        std::map<float, char> visibleLetters;  // sorted by position
        for (const auto& cell : Cells()) {
            const auto& letterCell = static_cast<LetterCell&>(*cell);
            if (letterCell.GetSceneObject().IsActive()) visibleLetters[letterCell.Position] = letterCell.Item;
        }
        std::string text;
        for (const auto& [position, letter] : visibleLetters) text += Text::Format("{0}{1:0.0} ", {std::string(1, letter), position});
        return text;
    }

protected:
    Ref<Cell> CellTemplate() const override { return Template; }
};

}  // namespace

TEST(Pager, ThreeCellsShowTheItemsAroundThePosition) {
    const TestWorld world;
    auto& pager = SceneObject::Make("Pager").Add<LetterPager>();
    pager.Template = &SceneObject::Make("Letter").Add<LetterCell>();
    pager.SetItems({'a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'});
    const std::pair<float, const char*> steps[] = {{0, "a0.5 b1.0 "},      {2.4f, "c0.3 d0.8 "}, {3, "c0.0 d0.5 e1.0 "},
                                                   {1, "a0.0 b0.5 c1.0 "}, {7, "g0.0 h0.5 "},    {7.2f, "h0.4 "}};
    for (const auto& [position, expected] : steps) {
        pager.ShowPosition(position);
        EXPECT_EQ(pager.DescribeVisibleCells(), expected) << position;
    }
    const auto countChanges = [&] {
        int count = 0;
        for (const auto& cell : pager.Cells()) count += static_cast<LetterCell&>(*cell).ChangeCount;
        return count;
    };
    const int previousCount = countChanges();
    for (const float position : {7.f, 6.5f, 7.f}) pager.ShowPosition(position);
    EXPECT_EQ(countChanges(), previousCount) << "a cell that leaves the view keeps its item, so it need not change when it returns";
    pager.SetItems({});
    pager.ShowPosition(0);
    EXPECT_EQ(pager.DescribeVisibleCells(), "");
}

TEST(Scroller, FollowsTheFingerAndStopsAtAnItem) {
    UiWorld world;
    Image& view = world.MakeImage("View", *world.RootCanvas, {-200, -200, 400, 400});
    auto& scroller = view.GetSceneObject().Add<Scroller>();
    scroller.SetTotalCount(3);
    float reported = 0;
    scroller.SetPositionCallback([&](float position) { reported = position; });
    const auto drag = [&](float x, double seconds = 0.4, float y = 0) {
        Pointer::Press(UiWorld::CanvasToScreen({0, 0}), PointerButton::Primary);
        Pointer::Move(UiWorld::CanvasToScreen({x, y}));
        world.RunFor(seconds);
        Pointer::Release(UiWorld::CanvasToScreen({x, y}), PointerButton::Primary);
    };
    world.RunFrame();
    drag(-240);
    EXPECT_FLOAT_EQ(scroller.Position(), 0.6f);
    world.RunFor(1);
    EXPECT_EQ(scroller.Position(), 1);
    EXPECT_EQ(reported, 1);
    drag(900);
    EXPECT_EQ(scroller.Position(), 0) << "it stops at the first item";
    const struct {
        const char* Name;
        float X, Y;
        double Seconds;
        float ExpectedPosition;
    } drags[] = {{"a slow drag over less than half an item", -120, 0, 0.4, 0},
                 {"a flick", -120, 0, 0.1, 1},
                 {"a tap with a small movement", 30, 0, 0.1, 1},
                 {"a flick upwards", 120, 160, 0.1, 1},
                 {"a flick back", 120, 40, 0.1, 0}};
    for (const auto& [name, x, y, seconds, expectedPosition] : drags) {
        drag(x, seconds, y);
        world.RunFor(1);
        EXPECT_EQ(scroller.Position(), expectedPosition) << name;
    }
    scroller.ScrollTo(2, 0.2f);
    world.RunFor(0.1);
    EXPECT_GT(scroller.Position(), 1);

    scroller.SetEnabled(false);
    const float positionWhenDisabled = scroller.Position();
    drag(-100);
    world.RunFor(1);
    EXPECT_EQ(scroller.Position(), positionWhenDisabled);
    scroller.SetPosition(1);
    EXPECT_EQ(reported, 1);
}
