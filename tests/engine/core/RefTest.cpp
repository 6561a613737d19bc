#include "engine/core/Ref.h"

#include <gtest/gtest.h>

#include <memory>
#include <unordered_map>
#include <vector>

using namespace Engine;

namespace {

struct Target : RefTarget {};

TEST(Ref, CanStillBeFoundAsAKeyAfterItsObjectIsDestroyed) {
    std::vector<std::unique_ptr<Target>> targets(500);
    std::vector<Ref<Target>> keys;
    std::unordered_map<Ref<Target>, int> numbers;
    for (std::unique_ptr<Target>& target : targets) {
        target = std::make_unique<Target>();
        keys.emplace_back(target.get());
        numbers[keys.back()] = static_cast<int>(keys.size());
    }
    targets.clear();
    EXPECT_FALSE(numbers.contains({}));
    for (std::size_t i = 0; i < keys.size(); ++i) {
        ASSERT_EQ(numbers[keys[i]], static_cast<int>(i) + 1);
        ASSERT_EQ(numbers.erase(keys[i]), 1u);
    }
    EXPECT_TRUE(numbers.empty());
}

}  // namespace
