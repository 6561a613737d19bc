/*
 * Checks how a currency reward is split into parts, through a real chain of dividers: Divider
 * passes a reward to AllCurrencies, which uses SingleCurrency for the amounts. The tests change
 * authored fields of SingleCurrency by name and compare the resulting parts as plain integers.
 * They cover amounts smaller than the number of parts, larger amounts, and adding parts to rewards
 * that already exist. Each test gets a new fixture, but within one test a changed field stays
 * changed for the later calls.
 */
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
        // The chain is linked here because a constructor body runs after all members below are
        // initialized.
        SetField(AllCurrencies, "SingleIntCurrencyDivider", Ref(&SingleCurrency));
        SetField(Divider, "SingleTypeDividers", std::vector<Ref<ARewardTypeDivider>>{&AllCurrencies});
    }
    IRewardInstance::Ptr MakeReward(const Ref<CurrencyDefinitionInt>& currency, int amount) const {
        return std::make_shared<CurrencyIntRewardInstance>(currency, amount);
    }
    static int AmountOf(const IRewardInstance::Ptr& reward) {  // 0 if it is no currency reward
        const auto* currencyReward = dynamic_cast<CurrencyIntRewardInstance*>(reward.get());
        return currencyReward ? currencyReward->Value() : 0;
    }
    // Amounts are in the order of the parts. A part without a currency reward becomes 0, while an
    // empty result means that there were no parts at all.
    std::vector<int> DivideCoins(int coins, int partCount) {
        std::vector<int> amounts;
        for (const auto& part : Divider.DivideToInstances(MakeReward(Coins, coins), partCount)) amounts.push_back(AmountOf(part));
        return amounts;
    }
    // World is declared first, so it exists before the members below make or load content, and it
    // is destroyed last.
    TestWorld World{TestWorld::Content::Shipped};
    RewardDivider& Divider = Content::Make<RewardDivider>();
    IntCurrencyDivider& AllCurrencies = Content::Make<IntCurrencyDivider>();
    SingleIntCurrencyDivider& SingleCurrency = Content::Make<SingleIntCurrencyDivider>();
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<CurrencyDefinitionInt> Gems = Content::Load<CurrencyDefinitionInt>("Currencies/Gems");
};
using Amounts = std::vector<int>;

}  // namespace

TEST_F(RewardDividerTest, ASmallAmountIsGivenToSomeOfTheParts) {
    // All three rows divide 3 coins into 5 parts, so two parts get nothing and only their position
    // differs.
    const std::pair<ShortageDistribution, Amounts> cases[] = {{ShortageDistribution::FillFromLeft, {1, 1, 1, 0, 0}},
                                                              {ShortageDistribution::FillFromRight, {0, 0, 1, 1, 1}},
                                                              {ShortageDistribution::Equidistant, {1, 0, 1, 0, 1}}};
    for (const auto& [distribution, expected] : cases) {
        SetField(SingleCurrency, "ShortageDistribution", distribution);
        EXPECT_EQ(DivideCoins(3, 5), expected) << NameOf(distribution);
        // With as many coins as parts there is no shortage, so the distribution must not matter.
        // The parentheses matter: Amounts(5, 1) is five ones, Amounts{5, 1} would be two numbers.
        EXPECT_EQ(DivideCoins(5, 5), Amounts(5, 1));
    }
    for (const auto distribution : {ShortageDistribution::Random, ShortageDistribution::FlatRandom}) {
        SetField(SingleCurrency, "ShortageDistribution", distribution);
        const Amounts amounts = DivideCoins(3, 5);
        EXPECT_EQ(std::accumulate(amounts.begin(), amounts.end(), 0), 3);
        // FlatRandom gives a part at most one coin, whereas Random may give all 3 to the same
        // part.
        EXPECT_LE(*std::max_element(amounts.begin(), amounts.end()), distribution == ShortageDistribution::FlatRandom ? 1 : 3);
    }
    EXPECT_TRUE(DivideCoins(0, 5).empty());
    // An unsupported value must be reported, not replaced by some default distribution.
    SetField(SingleCurrency, "ShortageDistribution", static_cast<ShortageDistribution>(9));
    EXPECT_THROW(DivideCoins(3, 5), ArgumentRangeError);
}

TEST_F(RewardDividerTest, ALargeAmountIsDividedAmongAllParts) {
    // 10 / 4 is 2 when rounded down, and the last part also takes the remainder: 2 + 2 = 4.
    EXPECT_EQ(DivideCoins(10, 4), (Amounts{2, 2, 2, 4}));
    EXPECT_EQ(DivideCoins(15, 10), (Amounts{2, 2, 2, 2, 2, 1, 1, 1, 1, 1})) << "the last parts must not be empty";
    SetField(SingleCurrency, "Steepness", 3.f);
    // The last part is 3 times the first and the steps are equal: 50 + 100 + 150 = 300.
    EXPECT_EQ(DivideCoins(300, 3), (Amounts{50, 100, 150}));
    for (const auto distribution : {AbundanceDistribution::Random, AbundanceDistribution::LinearWithRandom}) {
        SetField(SingleCurrency, "AbundanceDistribution", distribution);
        const Amounts amounts = DivideCoins(100, 7);
        EXPECT_EQ(amounts.size(), 7u);
        // Random parts cannot be predicted, but rounding must neither lose nor add coins.
        EXPECT_EQ(std::accumulate(amounts.begin(), amounts.end(), 0), 100);
    }
}

TEST_F(RewardDividerTest, OnlyTheSelectedCurrencyIsDivided) {
    SetField(SingleCurrency, "FilterMode", SingleIntCurrencyDivider::CurrencyFilterMode::Whitelist);
    SetField(SingleCurrency, "Currencies", std::vector<Ref<CurrencyRewards::ABaseCurrencyDefinition>>{Coins});
    const auto gems = MakeReward(Gems, 7);
    // Only the 4 coins pass the whitelist, so each of the two parts receives 2.
    const auto chest = std::make_shared<MultiRewardInstance>(std::vector{MakeReward(Coins, 4), gems});
    const auto existingChest = std::make_shared<MultiRewardInstance>(std::vector{MakeReward(Gems, 1), MakeReward(Coins, 10)});
    const RewardList parts = Divider.DivideToInstances(chest, 2, {existingChest, MakeReward(Gems, 5)});
    EXPECT_TRUE(gems->IsClaimed());
    ASSERT_EQ(existingChest->Rewards().size(), 2u) << "the coins must be added to the existing reward of coins";
    // 10 existing coins + 2 from the division.
    EXPECT_EQ(AmountOf(existingChest->Rewards()[1]), 12);
    // The second existing reward is a plain reward of gems, so it has to become a chest to hold
    // the coins as well.
    EXPECT_EQ(dynamic_cast<MultiRewardInstance&>(*parts[1]).Rewards().size(), 2u);
}
