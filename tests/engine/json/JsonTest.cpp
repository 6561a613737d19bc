#include "engine/json/Json.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

// Tokens as one line of text: kinds as signs, values as they are.
std::string Summary(std::string_view text) {
    std::string summary;
    for (const JsonToken& token : ScanJson(text)) {
        if (!summary.empty()) summary += ' ';
        switch (token.Kind) {
            case JsonKind::ObjectBegin:
                summary += '{';
                break;
            case JsonKind::ObjectEnd:
                summary += '}';
                break;
            case JsonKind::ArrayBegin:
                summary += '[';
                break;
            case JsonKind::ArrayEnd:
                summary += ']';
                break;
            case JsonKind::Key:
                summary.append(token.Text) += ':';
                break;
            case JsonKind::Text:
                (summary += '\'').append(token.Text) += '\'';
                break;
            case JsonKind::Integer:
                summary += std::to_string(token.Integer);
                break;
            case JsonKind::Decimal:
                (summary += 'd').append(token.Text);
                break;
            case JsonKind::Bool:
                summary += token.Flag ? "yes" : "no";
                break;
            case JsonKind::Null:
                summary += "null";
                break;
            case JsonKind::SyntaxError:
                summary += "broken@" + std::to_string(token.Line);
                break;
        }
    }
    return summary;
}

TEST(Json, ValuesBecomeTokens) {
    struct {
        std::string_view Text, Want;
    } const rows[] = {
        {R"({"a":[1,-2.50,1e3,true,false,null,"x"],"":{}})", "{ a: [ 1 d-2.50 d1e3 yes no null 'x' ] : { } }"},
        {"-9223372036854775808", "-9223372036854775808"},
        {"9223372036854775808", "d9223372036854775808"},
        {R"("\"\\\/\n\u00e9\ud83d\ude00")", "'\"\\/\n\u00E9\U0001F600'"},
        {" // first\n[ /* inside */ 1 ] // last", "[ 1 ]"},
        // What stands before a fault is kept.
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
    for (const auto& row : rows) EXPECT_EQ(Summary(row.Text), row.Want) << row.Text;
}

TEST(Json, TokensKnowTheirLineAndTheirEnd) {
    const auto tokens = ScanJson("{\n  // a comment\n  \"a\": [\n 1,\n\n 2 ],\n\"b\": {}\n}\n");
    const std::pair<std::uint32_t, std::uint32_t> want[] = {{1, 9}, {3, 0}, {3, 5}, {4, 0}, {6, 0}, {6, 0}, {7, 0}, {7, 8}, {7, 0}, {8, 0}};
    ASSERT_EQ(tokens.size(), std::size(want));
    for (std::size_t i = 0; i < tokens.size(); ++i) {
        EXPECT_EQ(tokens[i].Line, want[i].first) << i;
        EXPECT_EQ(tokens[i].EndIndex, want[i].second) << i;
    }
    EXPECT_EQ(ScanJson("[[1").front().EndIndex, 0u);
}

TEST(Json, DeepNestingIsRefused) {
    const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_EQ(ScanJson(nested(64)).back().Kind, JsonKind::ArrayEnd);
    EXPECT_EQ(ScanJson(nested(65)).back().Kind, JsonKind::SyntaxError);
    EXPECT_EQ(ScanJson(nested(1000000)).back().Kind, JsonKind::SyntaxError);
}

}  // namespace
}  // namespace Engine
