#include "framework/rewards/offers/RewardDivider.h"

#include <gtest/gtest.h>

#include <numeric>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Rewards;
using namespace Orvik::Rewards::RewardDefinitionDivider;
using CurrencyRewards::CurrencyIntRewardInstance;
using Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt;

namespace {

struct RewardDividerTest : testing::Test {
    RewardDividerTest() {
        SetField(All, "SingleIntCurrencyDivider", Ref(&Single));
        SetField(Divider, "SingleTypeDividers", std::vector<Ref<ARewardTypeDivider>>{&All});
    }
    IRewardInstance::Ptr Money(const Ref<CurrencyDefinitionInt>& currency, int amount) const {
        return std::make_shared<CurrencyIntRewardInstance>(currency, amount);
    }
    static int Amount(const IRewardInstance::Ptr& place) {
        const auto* money = dynamic_cast<CurrencyIntRewardInstance*>(place.get());
        return money ? money->Value() : 0;
    }
    std::vector<int> Divide(int coins, int count) {
        std::vector<int> amounts;
        for (const auto& place : Divider.DivideToInstances(Money(Coins, coins), count)) amounts.push_back(Amount(place));
        return amounts;
    }
    TestWorld World{TestWorld::Content::Shipped};
    RewardDivider& Divider = Content::Make<RewardDivider>();
    IntCurrencyDivider& All = Content::Make<IntCurrencyDivider>();
    SingleIntCurrencyDivider& Single = Content::Make<SingleIntCurrencyDivider>();
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<CurrencyDefinitionInt> Gems = Content::Load<CurrencyDefinitionInt>("Currencies/Gems");
};
using Amounts = std::vector<int>;

}  // namespace

TEST_F(RewardDividerTest, ALittleFallsOnSomePlaces) {
    const std::pair<ShortageDistribution, Amounts> cases[] = {{ShortageDistribution::FillFromLeft, {1, 1, 1, 0, 0}},
                                                              {ShortageDistribution::FillFromRight, {0, 0, 1, 1, 1}},
                                                              {ShortageDistribution::Equidistant, {1, 0, 1, 0, 1}}};
    for (const auto& [distribution, expected] : cases) {
        SetField(Single, "ShortageDistribution", distribution);
        EXPECT_EQ(Divide(3, 5), expected) << NameOf(distribution);
        EXPECT_EQ(Divide(5, 5), Amounts(5, 1));
    }
    for (const auto distribution : {ShortageDistribution::Random, ShortageDistribution::FlatRandom}) {
        SetField(Single, "ShortageDistribution", distribution);
        const Amounts amounts = Divide(3, 5);
        EXPECT_EQ(std::accumulate(amounts.begin(), amounts.end(), 0), 3);
        EXPECT_LE(*std::max_element(amounts.begin(), amounts.end()), distribution == ShortageDistribution::FlatRandom ? 1 : 3);
    }
    EXPECT_TRUE(Divide(0, 5).empty());
    SetField(Single, "ShortageDistribution", static_cast<ShortageDistribution>(9));
    EXPECT_THROW(Divide(3, 5), ArgumentRangeError);
}

TEST_F(RewardDividerTest, ALotFallsOnAll) {
    EXPECT_EQ(Divide(10, 4), (Amounts{2, 2, 2, 4}));
    EXPECT_EQ(Divide(15, 10), (Amounts{2, 2, 2, 2, 2, 1, 1, 1, 1, 1})) << "the last ones get something, too";
    SetField(Single, "Steepness", 3.f);
    EXPECT_EQ(Divide(300, 3), (Amounts{50, 100, 150}));
    for (const auto distribution : {AbundanceDistribution::Random, AbundanceDistribution::LinearWithRandom}) {
        SetField(Single, "AbundanceDistribution", distribution);
        const Amounts amounts = Divide(100, 7);
        EXPECT_EQ(amounts.size(), 7u);
        EXPECT_EQ(std::accumulate(amounts.begin(), amounts.end(), 0), 100);
    }
}

TEST_F(RewardDividerTest, OnlyTheWantedCurrencyIsSpread) {
    SetField(Single, "FilterMode", SingleIntCurrencyDivider::CurrencyFilterMode::Whitelist);
    SetField(Single, "Currencies", std::vector<Ref<CurrencyRewards::ABaseCurrencyDefinition>>{Coins});
    const auto gems = Money(Gems, 7);
    const auto chest = std::make_shared<MultiRewardInstance>(std::vector{Money(Coins, 4), gems});
    const auto there = std::make_shared<MultiRewardInstance>(std::vector{Money(Gems, 1), Money(Coins, 10)});
    const RewardList places = Divider.DivideToInstances(chest, 2, {there, Money(Gems, 5)});
    EXPECT_TRUE(gems->IsClaimed());
    ASSERT_EQ(there->Rewards().size(), 2u) << "coins come to coins";
    EXPECT_EQ(Amount(there->Rewards()[1]), 12);
    EXPECT_EQ(dynamic_cast<MultiRewardInstance&>(*places[1]).Rewards().size(), 2u);
}
