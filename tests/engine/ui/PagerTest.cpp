#include <gtest/gtest.h>

#include <map>

#include "engine/core/Text.h"
#include "engine/ui/PagerView.h"
#include "engine/ui/Scroller.h"
#include "tests/engine/ui/UiWorld.h"

using namespace Engine;

namespace {

class Letter : public PagerCell<char> {
public:
    static void Describe(TypeBuilder<Letter>& type) { type.Base<PagerCell>(); }
    void UpdateContent(const char& item) override {
        Shown = item;
        ++Changes;
    }
    void UpdatePosition(float position) override { Place = position; }
    char Shown = 0;
    int Changes = 0;
    float Place = -1;
};

class Letters : public PagerView<char> {
public:
    static void Describe(TypeBuilder<Letters>& type) { type.Base<PagerView>(); }
    using PagerView::SetItems;
    using PagerView::ShowPosition;
    Ref<Letter> Template;

    std::string Seen() const {  // letters from left to right, with their places
        std::map<float, char> seen;
        for (const auto& cell : Cells())
            if (cell->GetSceneObject().IsActive()) seen[static_cast<Letter&>(*cell).Place] = static_cast<Letter&>(*cell).Shown;
        std::string text;
        for (const auto& [place, letter] : seen) text += Text::Format("{0}{1:0.0} ", {std::string(1, letter), place});
        return text;
    }

protected:
    Ref<Cell> CellTemplate() const override { return Template; }
};

}  // namespace

TEST(Pager, ItemsMoveThroughThreeCells) {
    const TestWorld world;
    auto& pager = SceneObject::Make("Pager").Add<Letters>();
    pager.Template = &SceneObject::Make("Letter").Add<Letter>();
    pager.SetItems({'a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'});
    const std::pair<float, const char*> steps[] = {{0, "a0.5 b1.0 "},      {2.4f, "c0.3 d0.8 "}, {3, "c0.0 d0.5 e1.0 "},
                                                   {1, "a0.0 b0.5 c1.0 "}, {7, "g0.0 h0.5 "},    {7.2f, "h0.4 "}};
    for (const auto& [position, seen] : steps) {
        pager.ShowPosition(position);
        EXPECT_EQ(pager.Seen(), seen) << position;
    }
    const auto changes = [&] {
        int count = 0;
        for (const auto& cell : pager.Cells()) count += static_cast<Letter&>(*cell).Changes;
        return count;
    };
    const int before = changes();
    for (const float position : {7.f, 6.5f, 7.f}) pager.ShowPosition(position);
    EXPECT_EQ(changes(), before) << "a cell out of sight keeps its item";
    pager.SetItems({});
    pager.ShowPosition(0);
    EXPECT_EQ(pager.Seen(), "");
}

TEST(Scroller, FollowsTheFingerAndComesToRestOnAnItem) {
    UiWorld world;
    Image& view = world.MakeImage("View", *world.Root, {-200, -200, 400, 400});
    auto& scroller = view.GetSceneObject().Add<Scroller>();
    scroller.SetTotalCount(3);
    float reported = 0;
    scroller.SetPositionCallback([&](float position) { reported = position; });
    const auto drag = [&](float way, double seconds = 0.4, float up = 0) {
        Pointer::Press(UiWorld::OnScreen({0, 0}), PointerButton::Primary);
        Pointer::Move(UiWorld::OnScreen({way, up}));
        world.RunFor(seconds);
        Pointer::Release(UiWorld::OnScreen({way, up}), PointerButton::Primary);
    };
    world.RunFrame();
    drag(-240);
    EXPECT_FLOAT_EQ(scroller.Position(), 0.6f);
    world.RunFor(1);
    EXPECT_EQ(scroller.Position(), 1);
    EXPECT_EQ(reported, 1);
    drag(900);
    EXPECT_EQ(scroller.Position(), 0) << "it stops at the first one";
    const struct {
        const char* Name;
        float Way, Up;
        double Seconds;
        float Rest;
    } drags[] = {{"a slow finger that lets go too early", -120, 0, 0.4, 0},
                 {"a flick", -120, 0, 0.1, 1},
                 {"a tap that slides", 30, 0, 0.1, 1},
                 {"a flick upwards", 120, 160, 0.1, 1},
                 {"a flick back", 120, 40, 0.1, 0}};
    for (const auto& [name, way, up, seconds, rest] : drags) {
        drag(way, seconds, up);
        world.RunFor(1);
        EXPECT_EQ(scroller.Position(), rest) << name;
    }
    scroller.ScrollTo(2, 0.2f);
    world.RunFor(0.1);
    EXPECT_GT(scroller.Position(), 1);

    scroller.SetEnabled(false);
    const float stopped = scroller.Position();
    drag(-100);
    world.RunFor(1);
    EXPECT_EQ(scroller.Position(), stopped);
    scroller.SetPosition(1);
    EXPECT_EQ(reported, 1);
}
