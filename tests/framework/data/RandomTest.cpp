#include "framework/data/RandomHelper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <set>

using namespace Orvik::Utils;

namespace {

class Fixed final : public IRandom {  // answers what it was given, in turn
public:
    explicit Fixed(std::deque<float> shares) : _shares(std::move(shares)) {}
    float Next() override {
        const float share = _shares.front();
        _shares.pop_front();
        return share;
    }
    bool NextBool() override { return Next() >= 0.5f; }
    int NextInt() override { return NextInt(0, 100); }
    int NextInt(int max) override { return NextInt(0, max); }
    int NextInt(int min, int max) override { return min + static_cast<int>(Next() * static_cast<float>(max - min)); }
    float NextFloat() override { return Next(); }
    float NextFloat(float max) override { return Next() * max; }
    float NextFloat(float min, float max) override { return min + Next() * (max - min); }
    std::size_t Left() const { return _shares.size(); }

private:
    std::deque<float> _shares;
};

TEST(Random, LevelsComeOutTheSameForEver) {
    StandaloneEngineRandom random;
    random.InitState(42);
    const Engine::RandomState global = Engine::GlobalRandom().State;
    std::array<int, 6> drawn{};
    for (int& number : drawn) number = random.NextInt(0, 1000);
    EXPECT_EQ(drawn, (std::array<int, 6>{413, 969, 3, 539, 650, 594}));
    EXPECT_EQ(Engine::GlobalRandom().State, global);
    random.InitState(42);
    EXPECT_EQ(random.NextInt(0, 1000), drawn[0]);
}

TEST(Random, KeepsItsEnds) {
    RandomXS word(1);
    EXPECT_EQ(word.NextUInt(), 0u);
    EXPECT_EQ(word.CurrentState(), 0x42021u);
    EXPECT_EQ(word.NextInt(5, 5), 5);
    EXPECT_EQ(word.NextInt(0), 0);
    EXPECT_THROW(word.NextInt(-1), Engine::ArgumentError);
    EXPECT_THROW(word.NextInt(3, 2), Engine::ArgumentError);
    EngineRandom engine;
    SystemRandom system(7);
    for (IRandom* random : {static_cast<IRandom*>(&word), static_cast<IRandom*>(&engine), static_cast<IRandom*>(&system)}) {
        EXPECT_EQ(random->NextFloat(2, 2), 2.0f);
        std::set<int> numbers;
        for (int i = 0; i < 500; ++i) {
            const float share = random->NextFloat(2, 4);
            EXPECT_TRUE(share >= 2 && share < 4) << share;
            numbers.insert(random->NextInt(-1, 2));
        }
        EXPECT_EQ(numbers, (std::set<int>{-1, 0, 1}));
    }
}

TEST(RandomHelper, DividesWithoutGivingMoreThanThereIs) {
    Fixed half({0.5f, 0.5f});
    EXPECT_EQ(RandomHelper::RandomValueDistribution(10, 2, &half), (std::vector<int>{5, 5}));
    Fixed greedy({0.5f, 0.5f, 0});
    EXPECT_EQ(RandomHelper::RandomValueDistribution(3, 3, &greedy), (std::vector<int>{2, 1, 0}));
    Fixed none({0, 0});
    EXPECT_EQ(RandomHelper::RandomValueDistribution(3, 2, &none), (std::vector<int>{0, 3}));
    EXPECT_TRUE(RandomHelper::RandomValueDistribution(3, 0).empty());
}

TEST(RandomHelper, PicksByWeightAndEachItemOnce) {
    struct Weighted {
        float Share;
        float Weight() const { return Share; }
    };
    for (int i = 0; i < 20; ++i) EXPECT_EQ(RandomHelper::RandomWeightedItem(std::vector<Weighted>{{0}, {0}, {5}}).Share, 5);
    EXPECT_EQ(RandomHelper::RandomWeighted({}), -1);
    Fixed last({1});
    EXPECT_EQ(RandomHelper::RandomWeighted({1, 2, 0}, &last), 2) << "a draw of exactly 1 still has an answer";
    EXPECT_EQ(RandomHelper::RandomItem(std::vector<int>()), 0);

    const std::vector<int> items{1, 2, 3, 4};
    const std::vector<int> drawn = RandomHelper::RandomItems(items, 4);
    EXPECT_EQ(std::set<int>(drawn.begin(), drawn.end()).size(), 4u);
    EXPECT_THROW(RandomHelper::RandomItems(items, 5), Engine::ArgumentError);
    std::vector<int> destination(3);
    EXPECT_THROW(RandomHelper::RandomItems(items, 3, destination, 1), Engine::ArgumentError);
    RandomHelper::RandomItems(items, 1, destination, 2, 3);
    EXPECT_EQ(destination, (std::vector<int>{0, 0, 4}));

    EXPECT_EQ(RandomHelper::RandomSortedUniqueRangedArray(10, 0, 5), (std::vector<int>{0, 1, 2, 3, 4}));
    for (const int count : {3, 40}) {
        const std::vector<int> sorted = RandomHelper::RandomSortedUniqueRangedArray(count, 10, 60);
        EXPECT_EQ(std::set<int>(sorted.begin(), sorted.end()).size(), static_cast<std::size_t>(count));
        EXPECT_TRUE(std::is_sorted(sorted.begin(), sorted.end()) && sorted.front() >= 10 && sorted.back() < 60);
    }

    Fixed two({0, 0});
    std::vector<int> pair{1, 2}, alone{1};
    RandomHelper::ShuffleList(alone, &two);
    EXPECT_EQ(two.Left(), 2u);
    RandomHelper::ShuffleList(pair, &two);
    EXPECT_EQ(pair, (std::vector<int>{2, 1}));

    Fixed zero({0, 0.5f, 0.25f});
    EXPECT_TRUE(std::isfinite(RandomHelper::NextGaussian(zero)));
}

TEST(WeightedRandomBag, KeepsItsSums) {
    WeightedRandomBag<std::string> bag;
    EXPECT_EQ(bag.GetRandom(), "");
    bag.AddEntry("a", 1), bag.AddEntry("b", 2), bag.AddEntry("c", 3);
    EXPECT_FALSE(bag.TryRemoveEntry("d"));
    EXPECT_TRUE(bag.TryRemoveEntry("b"));
    EXPECT_EQ(bag.Entries()[1].AccumulatedWeight, 4);
    std::set<std::string> drawn;
    while (bag.Count() > 0) drawn.insert(bag.GetRandomAndRemove());
    EXPECT_EQ(drawn, (std::set<std::string>{"a", "c"}));
}

}  // namespace
