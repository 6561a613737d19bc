#include <gtest/gtest.h>

#include <limits>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/saving/SaveFormat.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Rewards;
using namespace Orvik::Rewards::CurrencyRewards;
using namespace Orvik::CurrencySystem;
using namespace Orvik::CurrencySystem::Definitions;

namespace {

struct Hat : ARewardInstance {
    Ptr GetCopy() const override { return std::make_shared<Hat>(*this); }
};

struct RewardTest : testing::Test {
    static Ref<CurrencyDefinitionInt> Define(std::string id) {
        auto& definition = Content::Make<CurrencyDefinitionInt>();
        definition.UniqueID = std::move(id);
        return &definition;
    }
    IRewardInstance::Ptr Money(Ref<CurrencyDefinitionInt> currency, int amount) {
        return std::make_shared<CurrencyIntRewardInstance>(currency, amount);
    }
    static std::shared_ptr<MultiRewardInstance> Multi(std::vector<IRewardInstance::Ptr> rewards) {
        return std::make_shared<MultiRewardInstance>(std::move(rewards));
    }
    std::shared_ptr<CurrencyIntRewardDefinition> Definition(Ref<CurrencyDefinitionInt> currency, int amount, RandomMode mode,
                                                            float probability) {
        auto definition = std::make_shared<CurrencyIntRewardDefinition>(currency, amount);
        definition->SetRandomMode(mode);
        definition->SetProbability(probability);
        return definition;
    }
    static std::string Text(const std::vector<IRewardInstance::Ptr>& rewards) {
        std::string text;
        for (const auto& reward : rewards) {
            const auto* money = dynamic_cast<CurrencyIntRewardInstance*>(reward.get());
            text += (money ? CurrencyAmountInt(money->CurrencyDefinition(), money->Value()).ToCustomString() : "hat") + " ";
        }
        return text;
    }
    TestWorld World;
    Ref<CurrencyDefinitionInt> Gold = Define("gold"), Gems = Define("gems");
};

}  // namespace

TEST_F(RewardTest, LuckFollowsTheProbabilities) {
    using enum RandomMode;
    const struct {
        RandomMode Mode;
        float Probability;
        int Least, Most;  // of 1000
    } cases[] = {{WithoutRandom, 0, 1000, 1000},
                 {PercentChance, 100, 1000, 1000},
                 {PercentChance, 0, 0, 0},
                 {ZeroToOneChance, 0.5f, 420, 580},
                 {WeightedChance, 5, 0, 0}};
    for (const auto& each : cases) {
        const auto definition = Definition(Gold, 1, each.Mode, each.Probability);
        int given = 0;
        for (int i = 0; i < 1000; ++i) given += definition->TryCreateReward() != nullptr;
        EXPECT_TRUE(given >= each.Least && given <= each.Most) << NameOf(each.Mode) << " " << given;
        EXPECT_TRUE(dynamic_cast<CurrencyIntRewardInstance*>(definition->CreateReward(true).get()));
    }

    // One fixed, one of two by weight.
    MultiRewardDefinition chest(
        {Definition(Gold, 10, WithoutRandom, 1), Definition(Gold, 1, WeightedChance, 1), Definition(Gems, 1, WeightedChance, 3)});
    int gems = 0;
    for (int i = 0; i < 1000; ++i) {
        const auto leaves = RewardUtils::FlattenRewardInstanceToList(chest.CreateReward());
        ASSERT_EQ(leaves.size(), 2u);
        gems += Text(leaves) == "gold:10 gems:1 ";
    }
    EXPECT_NEAR(gems, 750, 80);
    EXPECT_EQ(
        Text(RewardUtils::FlattenRewardInstanceToList(MultiRewardDefinition({Definition(Gems, 2, WeightedChance, 2)}).CreateReward())),
        "gems:2 ");
    EXPECT_FALSE(MultiRewardDefinition({Definition(Gems, 2, WeightedChance, 0)}).TryCreateReward());

    RandomMultiCurrencyRewardDefinition one;
    EXPECT_THROW(one.CreateReward(), ArgumentRangeError);
    one.CurrencyDefinitions = {{Gold, 1}};
    one.RandomAmountMode = RandomAmountMode::Normal_80;
    one.Min = 2, one.Max = 4;
    for (int i = 0; i < 100; ++i) {
        const int amount = dynamic_cast<CurrencyIntRewardInstance&>(*one.CreateReward()).Value();
        EXPECT_TRUE(amount >= 2 && amount <= 4) << amount;
    }
}

TEST_F(RewardTest, WhatNobodyTakesCanBeClaimedLater) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr);
    MultiRewardClaimer claimer({std::make_shared<WalletRewardClaimer>(wallet)});
    const auto hat = std::make_shared<Hat>();
    const auto chest = Multi({Money(Gold, 5), hat, Multi({Money(Gold, 3), std::make_shared<EmptyRewardInstance>()})});
    EXPECT_FALSE(claimer.IsFullyClaimable(chest.get()));
    for (int i = 0; i < 2; ++i) {  // the second time only the hat is left
        EXPECT_FALSE(claimer.TryClaim(chest.get()));
        EXPECT_EQ(wallet.PrintCurrencies(), "gold:8");
    }
    hat->SetIsClaimed(true);
    EXPECT_TRUE(claimer.TryClaim(chest.get()));
    RewardUtils::ResetClaimedState(*chest);
    claimer.TryClaim(chest.get());
    EXPECT_EQ(wallet.PrintCurrencies(), "gold:16");
}

TEST_F(RewardTest, ASilentClaimIsShownAsOneFlightForEachCurrency) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr);
    GlobalCurrencyClaimer& claimer = SceneObject::Make("Claimer").Add<GlobalCurrencyClaimer>();
    IGlobalCurrencyClaimer::DisplayUpdates updates;
    const auto chest = Multi({Money(Gold, 50), Money(Gems, 2), Money(Gold, 20)});
    EXPECT_FALSE(claimer.TryClaimSilently(chest.get(), false, updates)) << "nobody gave it a wallet";
    claimer.Initialize(wallet);
    EXPECT_TRUE(claimer.TryClaimSilently(chest.get(), true, updates));
    EXPECT_EQ(updates.size(), 3u);
    EXPECT_EQ(wallet.PrintCurrencies(), "gold:70, gems:2");
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Gold)->DisplayValue(), 0);

    std::string flights;
    wallet.SignalOnAnimatedValueChange.AddListener(
        [&](Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change, std::optional<Vec3> from) {
            flights += pocket.Print() + " by " + change.GetAsCurrencyAmount(pocket.Definition())->GetFormattedValue(false) +
                       (from ? " from there; " : "; ");
        });
    CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(chest, {1, 2, 3});
    EXPECT_EQ(flights, "gold:70 by 70 from there; gems:2 by 2 from there; ");
}

TEST_F(RewardTest, MoneyOfOneCurrencyIsSummedUp) {
    using Methods = CurrencyRewardsExtensionMethods;
    const auto chest = Multi({Money(Gold, 5), Multi({Money(Gems, 2)}), Money(Gold, 3), std::make_shared<Hat>()});
    EXPECT_EQ(Text(Methods::FlattenAndSimplifyCurrenciesToList(chest)), "gold:8 gems:2 hat ");
    EXPECT_EQ(Text(RewardUtils::FlattenRewardInstanceToList(chest)), "gold:5 gems:2 gold:3 hat ");
    Methods::SimplifyAndAdd(*chest, Multi({Money(Gems, 4), Money(Gold, 0)}));
    Methods::MultiplyCurrencies(*chest, 2, false);
    EXPECT_EQ(Text(RewardUtils::FlattenRewardInstanceToList(chest)), "gold:10 gems:6 gold:6 hat ");
    const auto sums = Methods::ExtractAndSumUpCurrencyInstances(chest, true);
    EXPECT_EQ(Text({sums.begin(), sums.end()}), "gold:16 gems:6 ");
    EXPECT_FALSE(chest->IsClaimed()) << "the hat is not";
}

TEST_F(RewardTest, AreSavedUnderTheirNames) {
    const std::vector<IRewardInstance::Ptr> rewards{
        Multi({std::make_shared<EmptyRewardInstance>(), std::make_shared<CurrencyIntRewardInstance>()})};
    using Json = Orvik::Saving::JsonDataStorageUtils;
    const std::string text = Json::Serialize(rewards);
    EXPECT_EQ(text, R"([{"$type":"multiRew","clmd":false,"rews":[{"$type":"EmptyRew","clmd":false},)"
                    R"({"$type":"crcIRew","clmd":false,"UID":null,"V":0}]}])");
    EXPECT_EQ(Json::Serialize(Json::Deserialize<std::vector<IRewardInstance::Ptr>>(text)), text);
}

TEST_F(RewardTest, ASumKeepsWhatIsStillToBeShown) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr);
    const auto chest = Multi({Money(Gold, 5), Money(Gold, 7)});
    WalletRewardClaimer(wallet).TryClaim(chest->Rewards()[0].get());
    WalletRewardClaimer(wallet, true).TryClaim(chest->Rewards()[1].get());
    auto& pocket = *wallet.GetCurrencyPocket<int>(Gold);
    pocket.SignalOnCurrencyAnimateChange.AddListener([](auto& lands, const auto& change) { lands.ApplyChangeToDisplayValue(change); });
    CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(chest, {});
    EXPECT_EQ(pocket.DisplayValue(), 12);
}

TEST_F(RewardTest, MoneyIsFoundAndCompared) {
    using Methods = CurrencyRewardsExtensionMethods;
    const auto five = std::make_shared<CurrencyIntRewardInstance>(Gold, 5), gems = std::make_shared<CurrencyIntRewardInstance>(Gems, 5);
    EXPECT_FALSE(Comparing::RewardComparer::Equals(five.get(), gems.get()));
    EXPECT_TRUE(Comparing::RewardComparer::Equals(five.get(), Money(Gold, 5).get()));
    const auto chest = Multi({five, Multi({gems, std::make_shared<Hat>()}), Money(Gold, 3)});
    EXPECT_EQ(Methods::ExtractCurrencyDefinitions(chest).size(), 3u);
    EXPECT_EQ(Methods::ExtractSpecificCurrencyRewards(chest, {Gold}).size(), 2u);
    EXPECT_EQ(Methods::ExtractCurrencyRewardInstance(chest, Gems), gems);
    EXPECT_TRUE((RewardUtils::FilteredExtractRewardInstanceType<Hat, MultiRewardInstance>(chest).empty()))
        << "it was told not to look there";
    const Methods::DefinitionList definitions{std::make_shared<CurrencyIntRewardDefinition>(Gold, 1),
                                              std::make_shared<CurrencyIntRewardDefinition>(Gems, 2)};
    EXPECT_EQ(Text(RewardUtils::FlattenRewardInstanceToList(Methods::ToRewardInstance(definitions))), "gold:1 gems:2 ");
    EXPECT_EQ(Methods::ToRewardInstance(Methods::DefinitionList()), nullptr);

    RandomCurrencyIntRewardDefinition any(Gold, 0, std::numeric_limits<int>::max());
    int largest = 0;
    for (int i = 0; i < 50; ++i) largest = std::max(largest, dynamic_cast<CurrencyIntRewardInstance&>(*any.CreateReward()).Value());
    EXPECT_GT(largest, 1 << 20);
}
