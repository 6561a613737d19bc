#include "engine/text/RichText.h"

#include <gtest/gtest.h>

#include "engine/core/Text.h"

using namespace Engine;

namespace {

// Lists the runs of a text with their styles, such as "[plain][text bold ff0000ff][sprite coin]".
std::string DescribeRuns(std::string_view text) {
    std::vector<TextRun> runs;
    ParseRichText(text, runs);
    std::string description;
    for (const TextRun& run : runs) {
        description += '[';
        if (run.Sprite.empty())
            description += run.Text;
        else
            description += "sprite " + std::string(run.Sprite);
        if (run.Bold) description += " bold";
        if (run.Color) description += Text::Format(" {0:x2}{1:x2}{2:x2}{3:x2}", {run.Color->r, run.Color->g, run.Color->b, run.Color->a});
        description += ']';
    }
    return description;
}

}  // namespace

TEST(RichText, SplitsTextAtKnownTagsAndShowsUnknownTags) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"plain", "[plain]"},
        {"a<b>b</b>c", "[a][b bold][c]"},
        {"<b><b>a</b>b</b>c", "[a bold][b bold][c]"},
        {"</b>a</color>b", "[a][b]"},
        {"<color=#FF0000>a<color=#00ff0080>b</color>c</color>d", "[a ff0000ff][b 00ff0080][c ff0000ff][d]"},
        {"<b>never <color=#123456>closed", "[never  bold][closed bold 123456ff]"},
        {"<b></b>", ""},
        {"+5 <sprite name=\"coin\">", "[+5 ][sprite coin]"},
        {"<color=#FF0000><sprite name=\"gem\" color=#0102037f>x", "[sprite gem 0102037f][x ff0000ff]"},
        {"1 < 2 > <i>x</i> <size=3> <b", "[1 < 2 > <i>x</i> <size=3> <b]"},
        {"<color=#12345><color=red><color=#1234567>", "[<color=#12345><color=red><color=#1234567>]"},
        {"<sprite name=\"a><b>x", "[<sprite name=\"a>][x bold]"},
        {"<<b>x", "[<][x bold]"},
    };
    for (const auto& [text, runs] : cases) EXPECT_EQ(DescribeRuns(text), runs) << text;
}
