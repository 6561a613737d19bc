#include "engine/text/Label.h"

#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Fonts.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

template <class T> T& MakeLabel(std::string_view text, Vec2 size = {1000, 200}) {
    SceneObject& object = SceneObject::Make("Text", {}, true);
    static_cast<RectTransform&>(object.GetTransform()).SetSizeDelta(size);
    T& label = object.Add<T>();
    label.SetText(text);
    return label;
}

Rect Extent(const CanvasShape& shape) {
    Vec2 low{1e9f}, high{-1e9f};
    for (const CanvasShape::Corner& corner : shape.Corners()) {
        low = glm::min(low, Vec2(corner.Position));
        high = glm::max(high, Vec2(corner.Position));
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace

TEST(Label, WrapsAtBlanksToItsWidth) {
    TestWorld world;
    auto& label = MakeLabel<TextLabel>("one two three");
    const float oneLine = label.PreferredHeight(), width = label.PreferredWidth();
    EXPECT_NEAR(oneLine, 36 * 1.15f, 0.01f);
    EXPECT_GT(width, 150);
    EXPECT_LT(width, 300);

    const struct {
        const char* Text;
        float Width;
        bool Wrap;
        int Lines;
    } cases[] = {
        {"one two three", width, true, 1},          // it fits into what it asked for
        {"one two three", width - 1, true, 2},      // "one two", "three"
        {"one two three", width / 3, true, 3},      //
        {"one two three", width / 3, false, 1},     //
        {"one\ntwo\n", width, false, 3},            //
        {"unbreakable  word", width / 3, true, 2},  // wider than the label: stays whole
        {"", width, true, 0},
    };
    for (const auto& each : cases) {
        auto& other = MakeLabel<TextLabel>(each.Text, {each.Width, 100});
        other.SetWrap(each.Wrap);
        EXPECT_NEAR(other.PreferredHeight(), oneLine * static_cast<float>(each.Lines), 0.01f) << each.Text << each.Width;
    }
}

TEST(Label, ShrinksToItsWidthWhenItDoesNotWrap) {
    TestWorld world;
    auto& label = MakeLabel<TextLabel>("Found a bug?", {2000, 100});
    label.SetWrap(false);
    const float width = label.PreferredWidth(), drawn = Extent(label.Shape()).width;
    EXPECT_EQ(label.ShownFontSize(), 36) << "it has room";
    label.Rectangle().SetSizeDelta({width / 2, 100});
    EXPECT_NEAR(label.ShownFontSize(), 18, 0.01f);
    EXPECT_NEAR(Extent(label.Shape()).width, drawn / 2, 0.1f);
}

TEST(Label, GetsTheRoomItAsksForInALine) {
    TestWorld world;
    SceneObject& row = SceneObject::Make("Row", {}, true);
    static_cast<RectTransform&>(row.GetTransform()).SetSizeDelta({600, 100});
    row.Add<LineLayout>();
    SceneObject& object = SceneObject::Make("Text", &row.GetTransform(), true);
    auto& label = object.Add<RichTextLabel>();
    for (const char* text : {"12", "1,250 <b>coins</b>"}) {
        label.SetText(text);
        world.RunFrame();
        EXPECT_NEAR(label.Rectangle().LocalRect().width, label.PreferredWidth(), 0.01f) << text;
        EXPECT_NEAR(label.PreferredHeight(), 36 * 1.15f, 0.01f) << text;
    }
}

TEST(Label, StandsWhereItIsAligned) {
    TestWorld world;
    auto& label = MakeLabel<TextLabel>("Hx");
    const Rect middle = Extent(label.Shape());
    EXPECT_NEAR(middle.x + middle.width / 2, 0, 2);
    EXPECT_NEAR(middle.y + middle.height / 2, 0, 2);
    label.SetAlignX(AlignX::Left);
    label.SetAlignY(AlignY::Top);
    const Rect corner = Extent(label.Shape());
    EXPECT_NEAR(corner.x, -500, 6);
    EXPECT_NEAR(corner.y + corner.height, 100, 12);
    label.SetFontSize(72);
    EXPECT_NEAR(Extent(label.Shape()).width, corner.width * 2, 0.1f);
}

TEST(Label, DrawsAllOutlinesBelowAllFaces) {
    TestWorld world;
    auto& label = MakeLabel<RichTextLabel>("<color=#FF000080>a</color> b");
    label.SetColor({0, 0, 1, 0.5f});
    EXPECT_EQ(label.Shape().QuadCount(), 2);
    label.SetOutlineWidth(0.06f);
    const std::vector<CanvasShape::Corner>& corners = label.Shape().Corners();
    ASSERT_EQ(corners.size(), 16u);
    for (std::size_t quad = 0; quad < 4; ++quad) EXPECT_EQ(corners[quad * 4].OutlineWidth > 0, quad < 2) << quad;
    EXPECT_EQ(corners[0].Outline, Rgba8(Color(0, 0, 0, 0.5f)));
    EXPECT_EQ(corners[8].Color, Rgba8(Color(1, 0, 0, 0.25f)));
    EXPECT_EQ(corners[12].Color, Rgba8(Color(0, 0, 1, 0.5f)));

    label.SetMaxVisibleCharacters(1);
    EXPECT_EQ(label.Shape().QuadCount(), 2);

    auto& plain = MakeLabel<TextLabel>("<b>");
    EXPECT_EQ(plain.Shape().QuadCount(), 3);
    auto& effect = plain.GetSceneObject().Add<OutlineEffect>();
    EXPECT_EQ(plain.Shape().QuadCount(), 6);
    effect.SetEnabled(false);
    EXPECT_EQ(plain.Shape().QuadCount(), 3);
}

TEST(Label, ShowsABoxForWhatItCannotShowAndWarnsOnce) {
    TestWorld world;
    auto& label = MakeLabel<RichTextLabel>("→ → \xff <sprite name=\"nowhere\">");
    EXPECT_EQ(label.Shape().QuadCount(), 4);
    label.SetText("→ again <sprite name=\"nowhere\">");
    label.Shape();
    const std::vector<std::string> faults = world.ConsumeWarnings();
    EXPECT_EQ(faults,
              (std::vector<std::string>{"[RichTextLabel] Unknown sprite 'nowhere'", "[Label] The font has no character '→' (U+2192)",
                                        "[Label] The font has no character '' (U+FFFD)"}));
}

TEST(Label, BorrowsALetterFromAnotherFont) {
    TestWorld world;
    Content::AddFolder("test_content/Languages");  // with a font that has one letter, 0.7 em wide
    auto &label = MakeLabel<TextLabel>("aאb"), &without = MakeLabel<TextLabel>("ab");
    EXPECT_NEAR(label.PreferredWidth() - without.PreferredWidth(), 0.7f * 36, 0.01f);
    EXPECT_EQ(label.Shape().QuadCount(), 3);
}

TEST(FontFace, StaysUsableWithoutAFont) {
    for (const char* bytes : {"", "no font at all"}) {
        const FontFace face(bytes);
        EXPECT_FALSE(face.IsUsable());
        EXPECT_FALSE(face.HasGlyph('a'));
        const GlyphDistanceField box = face.Draw(7);
        EXPECT_EQ(box.Distances.size(), static_cast<std::size_t>(box.Width * box.Height));
        EXPECT_GT(std::ranges::max(box.Distances), 128);
    }
}
