#include "engine/json/JsonTree.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

TEST(JsonTree, PathsSelectValues) {
    const auto tree = JsonTree::ParseObject(R"({"M":{"a":[1,{"b":0.50}],"e":{},"s":"x"},"k v":true,"t":1,"t":"\"last\""})");
    ASSERT_TRUE(tree);
    struct {
        std::string_view Path, Expected;
    } const rows[] = {
        {"M.a[1].b", "0.50"},
        {"M.a[0]", "1"},
        {"M.s", "x"},
        {"M.e", "{}"},
        {"k v", "true"},
        {"t", "\"last\""},
        {"M.a", "[\n  1,\n  {\n    \"b\": 0.50\n  }\n]"},
    };
    for (const auto& row : rows) {
        const auto found = tree->Select(row.Path);
        ASSERT_TRUE(found) << row.Path;
        EXPECT_EQ(found->Text(), row.Expected) << row.Path;
    }
    for (const std::string_view path : {"m", "M.q", "M.a[2]", "M.a[-1]", "M.a[0", "M.a.b", "M[0]", "M.s.x", ".M", "M.", "M..a", "M.a[1]b"})
        EXPECT_FALSE(tree->Select(path)) << path;
    EXPECT_EQ(tree->Select("")->Kind(), JsonKind::ObjectBegin);
}

TEST(JsonTree, ChildrenHaveNamesAndStayValidWithoutTheTree) {
    std::vector<JsonTree> children;
    {
        const auto tree = JsonTree::ParseObject(R"({"first":[7,8],"second":{"x":1}})");
        children = tree->Children();
    }
    ASSERT_EQ(children.size(), 2u);
    EXPECT_EQ(children[0].Name(), "first");
    EXPECT_EQ(children[1].Name(), "second");
    EXPECT_EQ(children[0].Children()[1].Text(), "8");
    EXPECT_EQ(children[0].Children()[0].Name(), "");
    EXPECT_TRUE(children[1].Children()[0].Children().empty());
}

TEST(JsonTree, ParsesOnlyCompleteObjects) {
    for (const std::string_view text : {"", "[1]", "1", "{\"a\":1", "{} {}"}) EXPECT_FALSE(JsonTree::ParseObject(text)) << text;
}

}  // namespace
}  // namespace Engine
