#include "engine/core/OrderedMap.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

namespace Engine {
namespace {

TEST(OrderedMap, IteratesInOrderOfInsertion) {
    OrderedMap<std::string, int> map;
    for (const char* key : {"pear", "apple", "fig", "apple"}) ++map[key];
    EXPECT_TRUE(map.Remove("pear"));
    EXPECT_FALSE(map.Remove("pear"));
    map["pear"] = 5;

    std::string entries;
    for (const auto& [key, value] : map) entries += key + std::to_string(value) + ' ';
    EXPECT_EQ(entries, "apple2 fig1 pear5 ");
    EXPECT_EQ(map.Find("plum"), nullptr);
    EXPECT_EQ(*std::as_const(map).Find("fig"), 1);
    EXPECT_EQ(map.Count(), 3u);
}

}  // namespace
}  // namespace Engine
