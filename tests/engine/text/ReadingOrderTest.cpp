#include <gtest/gtest.h>

#include "engine/core/Utf8.h"
#include "engine/text/TextBlock.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// What stands in each line from left to right, one character a glyph.
std::string Drawn(std::initializer_list<TextRun> runs, float width = -1) {
    std::vector<std::string_view> characters;
    for (const TextRun& run : runs) {
        if (!run.Sprite.empty()) characters.push_back("*");
        for (std::string_view rest = run.Text; !rest.empty(); rest.remove_prefix(characters.back().size()))
            characters.push_back(rest.substr(0, static_cast<std::size_t>(FirstCharacter(rest).Length)));
    }
    TextBlock block;
    block.Shape(runs, false);
    EXPECT_EQ(block.Glyphs().size(), characters.size());
    block.BreakLines(width);
    std::string drawn;
    for (const TextBlock::Line& line : block.Lines()) {
        if (!drawn.empty()) drawn += "|";
        for (int i = line.First; i < line.End; ++i) drawn += characters[static_cast<std::size_t>(block.GlyphIndexInDrawingOrder(i))];
    }
    return drawn;
}

TEST(ReadingOrderTest, WordsFromTheRightKeepTheirNumbersReadable) {
    TestWorld world;
    for (const auto& [text, drawn] : {
             std::pair("Level 12, übrig", "Level 12, übrig"),
             {"אבג", "גבא"},
             {"שלב 12 מתוך 30", "30 ךותמ 12 בלש"},
             {"Level אב 12 גד!", "Level דג 12 בא!"},  // it begins from the left
             {"אב Kelmar גד", "דג Kelmar בא"},
             {"אב\nabc 1", "בא|abc 1"},  // each line by itself
         })
        EXPECT_EQ(Drawn({{.Text = text, .Sprite = {}, .Color = {}}}), drawn);
    EXPECT_EQ(Drawn({{.Text = "אב ", .Sprite = {}, .Color = {}},
                     {.Text = "12", .Sprite = {}, .Color = {}, .Bold = true},
                     {.Text = {}, .Sprite = "coin", .Color = {}}}),
              "*12 בא")
        << "across tags and pictures";
    EXPECT_EQ(Drawn({{.Text = "אב גד", .Sprite = {}, .Color = {}}}, 1.2f), "בא|דג") << "lines break in reading order";
    world.ConsumeWarnings();  // the game's font has no such letters
}

}  // namespace
