#include "engine/json/Json.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

// Lists the tokens of a JSON text in one line. "d" marks a number that is no 64-bit integer, "broken@2" a syntax error in line 2.
std::string DescribeTokens(std::string_view text) {
    std::string description;
    for (const JsonToken& token : ScanJson(text)) {
        if (!description.empty()) description += ' ';
        switch (token.Kind) {
            case JsonKind::ObjectBegin:
                description += '{';
                break;
            case JsonKind::ObjectEnd:
                description += '}';
                break;
            case JsonKind::ArrayBegin:
                description += '[';
                break;
            case JsonKind::ArrayEnd:
                description += ']';
                break;
            case JsonKind::Key:
                description.append(token.Text) += ':';
                break;
            case JsonKind::Text:
                (description += '\'').append(token.Text) += '\'';
                break;
            case JsonKind::Integer:
                description += std::to_string(token.Integer);
                break;
            case JsonKind::Decimal:
                (description += 'd').append(token.Text);
                break;
            case JsonKind::Bool:
                description += token.Bool ? "yes" : "no";
                break;
            case JsonKind::Null:
                description += "null";
                break;
            case JsonKind::SyntaxError:
                description += "broken@" + std::to_string(token.Line);
                break;
        }
    }
    return description;
}

TEST(Json, SplitsTextsIntoTokens) {
    struct {
        std::string_view Text, Expected;
    } const rows[] = {
        {R"({"a":[1,-2.50,1e3,true,false,null,"x"],"":{}})", "{ a: [ 1 d-2.50 d1e3 yes no null 'x' ] : { } }"},
        {"-9223372036854775808", "-9223372036854775808"},
        {"9223372036854775808", "d9223372036854775808"},
        {R"("\"\\\/\n\u00e9\ud83d\ude00")", "'\"\\/\n\u00E9\U0001F600'"},
        {" // first\n[ /* inside */ 1 ] // last", "[ 1 ]"},
        // The tokens before a syntax error are kept.
        {"", "broken@1"},
        {"[1,\n2", "[ 1 2 broken@2"},
        {"{\"a\": \"cut", "{ a: broken@1"},
        {"{\"a\":1,}", "{ a: 1 broken@1"},
        {"[1] 2", "[ 1 ] broken@1"},
        {"[NaN]", "[ broken@1"},
        {"[01]", "[ 0 broken@1"},
        {"[\"\\ud800\"]", "[ broken@1"},
        {"[\"\xE9\"]", "[ broken@1"},
        {std::string_view("[1]\0x", 5), "[ 1 ] broken@1"},
    };
    for (const auto& row : rows) EXPECT_EQ(DescribeTokens(row.Text), row.Expected) << row.Text;
}

TEST(Json, TokensStoreTheirLineAndTheIndexOfTheirEnd) {
    const auto tokens = ScanJson("{\n  // a comment\n  \"a\": [\n 1,\n\n 2 ],\n\"b\": {}\n}\n");
    using LineAndEndIndex = std::pair<std::uint32_t, std::uint32_t>;
    const LineAndEndIndex expected[] = {{1, 9}, {3, 0}, {3, 5}, {4, 0}, {6, 0}, {6, 0}, {7, 0}, {7, 8}, {7, 0}, {8, 0}};
    ASSERT_EQ(tokens.size(), std::size(expected));
    for (std::size_t i = 0; i < tokens.size(); ++i) {
        EXPECT_EQ(tokens[i].Line, expected[i].first) << i;
        EXPECT_EQ(tokens[i].EndIndex, expected[i].second) << i;
    }
    EXPECT_EQ(ScanJson("[[1").front().EndIndex, 0u);
}

TEST(Json, RejectsMoreThan64Levels) {
    const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_EQ(ScanJson(nested(64)).back().Kind, JsonKind::ArrayEnd);
    EXPECT_EQ(ScanJson(nested(65)).back().Kind, JsonKind::SyntaxError);
    EXPECT_EQ(ScanJson(nested(1000000)).back().Kind, JsonKind::SyntaxError);
}

}  // namespace
}  // namespace Engine
