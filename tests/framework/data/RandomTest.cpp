#include "framework/data/RandomHelper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <set>

using namespace Orvik::Utils;

namespace {

class FixedRandom final : public IRandom {  // returns the given numbers, from 0 to 1, one after the other
public:
    explicit FixedRandom(std::deque<float> numbers) : _numbers(std::move(numbers)) {}
    float Next() override {
        const float number = _numbers.front();
        _numbers.pop_front();
        return number;
    }
    bool NextBool() override { return Next() >= 0.5f; }
    int NextInt() override { return NextInt(0, 100); }
    int NextInt(int max) override { return NextInt(0, max); }
    int NextInt(int min, int max) override { return min + static_cast<int>(Next() * static_cast<float>(max - min)); }
    float NextFloat() override { return Next(); }
    float NextFloat(float max) override { return Next() * max; }
    float NextFloat(float min, float max) override { return min + Next() * (max - min); }
    std::size_t RemainingCount() const { return _numbers.size(); }

private:
    std::deque<float> _numbers;
};

TEST(Random, ASeedAlwaysGivesTheSameNumbers) {
    StandaloneEngineRandom random;
    random.InitState(42);
    const Engine::RandomState globalState = Engine::GlobalRandom().State;
    std::array<int, 6> drawn{};
    for (int& number : drawn) number = random.NextInt(0, 1000);
    EXPECT_EQ(drawn, (std::array<int, 6>{413, 969, 3, 539, 650, 594}));
    EXPECT_EQ(Engine::GlobalRandom().State, globalState) << "a separate generator must not affect the global one";
    random.InitState(42);
    EXPECT_EQ(random.NextInt(0, 1000), drawn[0]);
}

TEST(Random, NumbersIncludeTheMinimumAndExcludeTheMaximum) {
    RandomXS xorShift(1);
    EXPECT_EQ(xorShift.NextUInt(), 0u);
    EXPECT_EQ(xorShift.CurrentState(), 0x42021u);
    EXPECT_EQ(xorShift.NextInt(5, 5), 5);
    EXPECT_EQ(xorShift.NextInt(0), 0);
    EXPECT_THROW(xorShift.NextInt(-1), Engine::ArgumentError);
    EXPECT_THROW(xorShift.NextInt(3, 2), Engine::ArgumentError);
    EngineRandom engine;
    SystemRandom system(7);
    for (IRandom* random : std::initializer_list<IRandom*>{&xorShift, &engine, &system}) {
        EXPECT_EQ(random->NextFloat(2, 2), 2.0f);
        std::set<int> integers;
        for (int i = 0; i < 500; ++i) {
            const float number = random->NextFloat(2, 4);
            EXPECT_TRUE(number >= 2 && number < 4) << number;
            integers.insert(random->NextInt(-1, 2));
        }
        EXPECT_EQ(integers, (std::set<int>{-1, 0, 1}));
    }
}

TEST(RandomHelper, TheRandomPartsAddUpToTheValue) {
    FixedRandom halves({0.5f, 0.5f});
    EXPECT_EQ(RandomHelper::RandomValueDistribution(10, 2, &halves), (std::vector<int>{5, 5}));
    FixedRandom halvesThenZero({0.5f, 0.5f, 0});
    EXPECT_EQ(RandomHelper::RandomValueDistribution(3, 3, &halvesThenZero), (std::vector<int>{2, 1, 0}));
    FixedRandom zeros({0, 0});
    EXPECT_EQ(RandomHelper::RandomValueDistribution(3, 2, &zeros), (std::vector<int>{0, 3}));
    EXPECT_TRUE(RandomHelper::RandomValueDistribution(3, 0).empty());
}

TEST(RandomHelper, PicksByWeightAndWithoutRepetition) {
    struct WeightedItem {
        float ItemWeight;
        float Weight() const { return ItemWeight; }
    };
    const std::vector<WeightedItem> weightedItems{{0}, {0}, {5}};
    for (int i = 0; i < 20; ++i) EXPECT_EQ(RandomHelper::RandomWeightedItem(weightedItems).ItemWeight, 5);
    EXPECT_EQ(RandomHelper::RandomWeighted({}), -1);
    FixedRandom one({1});
    EXPECT_EQ(RandomHelper::RandomWeighted({1, 2, 0}, &one), 2) << "a random number of exactly 1 must select the last index";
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

    FixedRandom twoZeros({0, 0});
    std::vector<int> pair{1, 2}, single{1};
    RandomHelper::ShuffleList(single, &twoZeros);
    EXPECT_EQ(twoZeros.RemainingCount(), 2u) << "a list with one item needs no random number";
    RandomHelper::ShuffleList(pair, &twoZeros);
    EXPECT_EQ(pair, (std::vector<int>{2, 1}));

    FixedRandom startsWithZero({0, 0.5f, 0.25f});
    EXPECT_TRUE(std::isfinite(RandomHelper::NextGaussian(startsWithZero)));
}

TEST(WeightedRandomBag, UpdatesItsAccumulatedWeights) {
    WeightedRandomBag<std::string> bag;
    EXPECT_EQ(bag.GetRandom(), "");
    bag.AddEntry("a", 1);
    bag.AddEntry("b", 2);
    bag.AddEntry("c", 3);
    EXPECT_FALSE(bag.TryRemoveEntry("d"));
    EXPECT_TRUE(bag.TryRemoveEntry("b"));
    EXPECT_EQ(bag.Entries()[1].AccumulatedWeight, 4);
    std::set<std::string> drawn;
    while (bag.Count() > 0) drawn.insert(bag.GetRandomAndRemove());
    EXPECT_EQ(drawn, (std::set<std::string>{"a", "c"}));
}

}  // namespace
