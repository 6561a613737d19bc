#include <gtest/gtest.h>

#include <span>

#include "engine/core/Utf8.h"
#include "engine/text/TextBlock.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// Splits the text of the runs into UTF-8 characters. A sprite has no text but counts as one character, so "*" stands for it.
std::vector<std::string_view> SplitCharacters(std::span<const TextRun> runs) {
    std::vector<std::string_view> characters;
    for (const TextRun& run : runs) {
        if (!run.Sprite.empty()) characters.push_back("*");
        std::string_view remaining = run.Text;
        while (!remaining.empty()) {
            const auto length = static_cast<std::size_t>(FirstCharacter(remaining).Length);
            characters.push_back(remaining.substr(0, length));
            remaining.remove_prefix(length);
        }
    }
    return characters;
}

// Returns the characters in the order in which they are drawn from left to right. "|" separates the lines.
std::string TextInDrawingOrder(std::initializer_list<TextRun> runs, float maxWidth = -1) {
    const std::vector<std::string_view> characters = SplitCharacters(runs);
    TextBlock block;
    constexpr bool IsBold = false;
    block.Shape(runs, IsBold);
    EXPECT_EQ(block.Glyphs().size(), characters.size());
    block.BreakLines(maxWidth);

    std::string text;
    for (const TextBlock::Line& line : block.Lines()) {
        if (!text.empty()) text += "|";
        for (int i = line.First; i < line.End; ++i) {
            const int glyphIndex = block.GlyphIndexInDrawingOrder(i);
            text += characters[static_cast<std::size_t>(glyphIndex)];
        }
    }
    return text;
}

TEST(ReadingOrderTest, RightToLeftWordsAreReversedButNumbersAreNot) {
    TestWorld world;
    for (const auto& [text, drawn] : {
             std::pair("Level 12, übrig", "Level 12, übrig"),
             {"אבג", "גבא"},
             {"שלב 12 מתוך 30", "30 ךותמ 12 בלש"},
             {"Level אב 12 גד!", "Level דג 12 בא!"},  // the first word decides that the line starts at the left
             {"אב Kelmar גד", "דג Kelmar בא"},
             {"אב\nabc 1", "בא|abc 1"},  // each line has its own direction
         })
        EXPECT_EQ(TextInDrawingOrder({{.Text = text, .Sprite = {}, .Color = {}}}), drawn);
    EXPECT_EQ(TextInDrawingOrder({{.Text = "אב ", .Sprite = {}, .Color = {}},
                                  {.Text = "12", .Sprite = {}, .Color = {}, .Bold = true},
                                  {.Text = {}, .Sprite = "coin", .Color = {}}}),
              "*12 בא")
        << "a line may consist of several runs and sprites";
    EXPECT_EQ(TextInDrawingOrder({{.Text = "אב גד", .Sprite = {}, .Color = {}}}, 1.2f), "בא|דג")
        << "the first word in reading order is in the first line";
    world.ConsumeWarnings();  // about Hebrew letters, which the game's font does not contain
}

}  // namespace
