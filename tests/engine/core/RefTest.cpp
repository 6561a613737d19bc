#include "engine/core/Ref.h"

#include <gtest/gtest.h>

#include <memory>
#include <unordered_map>
#include <vector>

using namespace Engine;

namespace {

struct Thing : RefTarget {};

TEST(Ref, IsAKeyThatOutlivesItsObject) {
    std::vector<std::unique_ptr<Thing>> things(500);
    std::vector<Ref<Thing>> keys;
    std::unordered_map<Ref<Thing>, int> numbers;
    for (std::unique_ptr<Thing>& thing : things) {
        thing = std::make_unique<Thing>();
        keys.emplace_back(thing.get());
        numbers[keys.back()] = static_cast<int>(keys.size());
    }
    things.clear();
    EXPECT_FALSE(numbers.contains({}));
    for (std::size_t i = 0; i < keys.size(); ++i) {
        ASSERT_EQ(numbers[keys[i]], static_cast<int>(i) + 1);
        ASSERT_EQ(numbers.erase(keys[i]), 1u);
    }
    EXPECT_TRUE(numbers.empty());
}

}  // namespace
