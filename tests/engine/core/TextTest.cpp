#include "engine/core/Text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/core/Utf8.h"

namespace Engine {
namespace {

TEST(Text, FormatsNumbers) {
    struct {
        TextArgument Value;
        std::string_view Format, Expected;
    } const rows[] = {
        {std::int64_t(-42), "", "-42"},
        {100.0f / 3, "", "33.33333"},
        {0.1, "", "0.1"},
        {1e20, "", "1E+20"},
        {-0.00001234, "", "-1.234E-05"},
        {12345678.0f, "", "1.234568E+07"},
        {1234567.5, "", "1234567.5"},
        {0.0, "", "0"},
        {-0.0f, "", "0"},
        {std::numeric_limits<double>::infinity(), "0.0", "Infinity"},
        // Rounds halves away from zero. 1.005 becomes 1.01, although the closest binary number is slightly smaller than 1.005.
        {0.5f, "0", "1"},
        {2.5f, "0", "3"},
        {0.145f, "0.##", "0.15"},
        {1.005, "0.00", "1.01"},
        {-1.005, "0.00", "-1.01"},
        {99.999f, "0.##", "100"},
        {0.95, "0.#", "1"},
        {-0.001, "0.00", "0.00"},
        {100.0f / 3, "0.##", "33.33"},
        {25.0f, "0.##", "25"},
        {0.5f, "0.00", "0.50"},
        {0.5f, "#.##", ".5"},
        {std::int64_t(42), "00000", "00042"},
        {std::int64_t(12345678), "0000000", "12345678"},
        {1234567.0, "#,##0.0", "1,234,567.0"},
        {std::numeric_limits<std::int64_t>::min(), "0", "-9223372036854775808"},
        {0.256f, "0%", "26%"},
        {0.256f, "0.## %", "25.6 %"},
        {1.5, "0.### ", "1.5 "},
        {1.5, "0 sec.", "2 sec."},
        {std::int64_t(5), "+#;-#;0", "+5"},
        {std::int64_t(-5), "+#;-#;0", "-5"},
        {std::int64_t(0), "+#;-#;0", "0"},
        {-0.4, "+#;-#;none", "none"},
        {std::int64_t(-7), "#;;zero", "-7"},
        {std::int64_t(7), "D3", "007"},
        {std::int64_t(-7), "D3", "-007"},
        {std::int64_t(255), "X2", "FF"},
        {std::int64_t(10), "x4", "000a"},
        {1234.567, "F1", "1234.6"},
        {1234567.891, "N", "1,234,567.89"},
        {0.1234, "P1", "12.3 %"},
        {std::string_view("text"), "0.0", "text"},
    };
    for (const auto& row : rows) EXPECT_EQ(Text::FormatNumber(row.Value, row.Format), row.Expected) << row.Format;
}

TEST(Text, FillsPlaceholders) {
    EXPECT_EQ(Text::Format("{0:D1}d{1}{2:D2}h", {std::int64_t(3), " ", std::int64_t(4)}), "3d 04h");
    EXPECT_EQ(Text::Format("{1}, {0}, {1}", {"a", "b"}), "b, a, b");
    EXPECT_EQ(Text::Format("[{0}{7}]", {std::monostate()}), "[]") << "missing arguments are empty";
    EXPECT_EQ(Text::Format("{{0}} {0:0.##} %", {12.5}), "{0} 12.5 %");
    EXPECT_EQ(Text::Format("{name} {0 {", {"a"}), "{name} {0 {") << "text that is no valid placeholder stays unchanged";
    EXPECT_EQ(Text::ToLower("Gold_ID"), "gold_id");
    EXPECT_EQ(Text::Format("{0}", {"{0}"}), "{0}") << "placeholders in arguments are not filled";
}

TEST(Text, ParsesNumbersInAllNotations) {
    struct {
        std::string_view Text;
        double Expected;
    } const rows[] = {
        {" 12 ", 12},  {"-1.5", -1.5},     {"1.5-", -1.5}, {"+.5", 0.5},    {"(1,234.50)", -1234.5}, {"1.", 1},
        {"1e3", 1000}, {"-2.5E-1", -0.25}, {"1e+2", 100},  {"\u00A4 5", 5}, {"1e-400", 0},
    };
    for (const auto& row : rows) EXPECT_EQ(Text::ParseNumber(row.Text), row.Expected) << row.Text;
    for (const std::string_view text : {"", " ", "-", ".", "abc", "1 2", "--1", "(1", "1)", "1e", "0x10", "1e400", "1.2.3", ",1"})
        EXPECT_FALSE(Text::ParseNumber(text)) << text;
}

TEST(Text, DetectsInvalidUtf8) {
    EXPECT_TRUE(IsUtf8("a\u00E9\u20AC\U0001F600"));
    for (const std::string_view text : {"\xE9", "\xC0\x80", "\xE2\x82", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xE0\x80\x80", "\x80"})
        EXPECT_FALSE(IsUtf8(text));
}

}  // namespace
}  // namespace Engine
