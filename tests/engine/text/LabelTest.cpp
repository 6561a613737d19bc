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

// The smallest rectangle that contains all corners of the shape.
Rect BoundingRect(const CanvasShape& shape) {
    Vec2 min{1e9f}, max{-1e9f};
    for (const CanvasShape::Corner& corner : shape.Corners()) {
        min = glm::min(min, Vec2(corner.Position));
        max = glm::max(max, Vec2(corner.Position));
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

}  // namespace

TEST(Label, BreaksLinesAtBlanksToFitItsWidth) {
    TestWorld world;
    auto& label = MakeLabel<TextLabel>("one two three");
    const float lineHeight = label.PreferredHeight(), width = label.PreferredWidth();
    EXPECT_NEAR(lineHeight, 36 * 1.15f, 0.01f);
    EXPECT_GT(width, 150);
    EXPECT_LT(width, 300);

    const struct {
        const char* Text;
        float Width;
        bool Wrap;
        int ExpectedLines;
    } cases[] = {
        {"one two three", width, true, 1},  // the preferred width is enough for one line
        {"one two three", width - 1, true, 2},
        {"one two three", width / 3, true, 3},
        {"one two three", width / 3, false, 1},
        {"one\ntwo\n", width, false, 3},
        {"unbreakable  word", width / 3, true, 2},  // a word that is wider than the label is not broken
        {"", width, true, 0},
    };
    for (const auto& testCase : cases) {
        auto& wrappedLabel = MakeLabel<TextLabel>(testCase.Text, {testCase.Width, 100});
        wrappedLabel.SetWrap(testCase.Wrap);
        EXPECT_NEAR(wrappedLabel.PreferredHeight(), lineHeight * static_cast<float>(testCase.ExpectedLines), 0.01f)
            << testCase.Text << testCase.Width;
    }
}

TEST(Label, ShrinksItsFontToFitItsWidthWithoutWrapping) {
    TestWorld world;
    auto& label = MakeLabel<TextLabel>("Found a bug?", {2000, 100});
    label.SetWrap(false);
    const float width = label.PreferredWidth(), drawnWidth = BoundingRect(label.Shape()).width;
    EXPECT_EQ(label.ActualFontSize(), 36) << "the text fits without shrinking";
    label.Rectangle().SetSizeDelta({width / 2, 100});
    EXPECT_NEAR(label.ActualFontSize(), 18, 0.01f);
    EXPECT_NEAR(BoundingRect(label.Shape()).width, drawnWidth / 2, 0.1f);
}

TEST(Label, GetsItsPreferredWidthInALineLayout) {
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

TEST(Label, IsAlignedWithinItsRectangle) {
    TestWorld world;
    auto& label = MakeLabel<TextLabel>("Hx");
    const Rect centered = BoundingRect(label.Shape());
    EXPECT_NEAR(centered.x + centered.width / 2, 0, 2);
    EXPECT_NEAR(centered.y + centered.height / 2, 0, 2);
    label.SetAlignX(AlignX::Left);
    label.SetAlignY(AlignY::Top);
    const Rect corner = BoundingRect(label.Shape());
    EXPECT_NEAR(corner.x, -500, 6);
    EXPECT_NEAR(corner.y + corner.height, 100, 12);
    label.SetFontSize(72);
    EXPECT_NEAR(BoundingRect(label.Shape()).width, corner.width * 2, 0.1f);
}

TEST(Label, DrawsAllOutlinesBeforeAllLetters) {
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

TEST(Label, ShowsABoxForMissingCharactersAndWarnsOnce) {
    TestWorld world;
    auto& label = MakeLabel<RichTextLabel>("→ → \xff <sprite name=\"nowhere\">");
    EXPECT_EQ(label.Shape().QuadCount(), 4);
    label.SetText("→ again <sprite name=\"nowhere\">");
    label.Shape();
    EXPECT_EQ(world.ConsumeWarnings(),
              (std::vector<std::string>{"[RichTextLabel] Unknown sprite 'nowhere'", "[Label] The font has no character '→' (U+2192)",
                                        "[Label] The font has no character '' (U+FFFD)"}));
}

TEST(Label, TakesMissingLettersFromAnotherFont) {
    TestWorld world;
    Content::AddFolder("test_content/Languages");  // contains a font with a single letter, which is 0.7 em wide
    constexpr float LetterWidth = 0.7f, FontSize = 36;
    auto &label = MakeLabel<TextLabel>("aאb"), &labelWithoutLetter = MakeLabel<TextLabel>("ab");
    EXPECT_NEAR(label.PreferredWidth() - labelWithoutLetter.PreferredWidth(), LetterWidth * FontSize, 0.01f);
    EXPECT_EQ(label.Shape().QuadCount(), 3);
}

TEST(FontFace, DrawsBoxesIfTheFontIsInvalid) {
    for (const char* bytes : {"", "no font at all"}) {
        const FontFace face(bytes);
        EXPECT_FALSE(face.IsUsable());
        EXPECT_FALSE(face.HasGlyph('a'));
        const GlyphDistanceField box = face.RenderGlyph(7);
        EXPECT_EQ(box.Distances.size(), static_cast<std::size_t>(box.Width * box.Height));
        EXPECT_GT(std::ranges::max(box.Distances), 128);
    }
}
