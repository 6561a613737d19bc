/*
 * Checks the life of a reward: creation from definitions with a probability, claiming into a
 * wallet, animation of the displayed balance, summing, saving and comparing. Chests nest rewards,
 * so many tests flatten them and compare the text from ToText, which also fixes the order.
 * Claiming sets a flag on the reward, and a wallet keeps a displayed value apart from the real
 * one; several tests depend on these two states. Random results are checked with ranges wide
 * enough that chance failures are very unlikely.
 */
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

struct Hat : ARewardInstance {  // a reward for which the test has no claimer
    Ptr GetCopy() const override { return std::make_shared<Hat>(*this); }
};

struct RewardTest : testing::Test {
    // The ID is what wallets and ToText print for the currency, so it appears in the expected
    // strings of the tests.
    static Ref<CurrencyDefinitionInt> Define(std::string id) {
        auto& definition = Content::Make<CurrencyDefinitionInt>();
        definition.UniqueID = std::move(id);
        return &definition;
    }
    IRewardInstance::Ptr MakeReward(Ref<CurrencyDefinitionInt> currency, int amount) {
        return std::make_shared<CurrencyIntRewardInstance>(currency, amount);
    }
    static std::shared_ptr<MultiRewardInstance> MakeChest(std::vector<IRewardInstance::Ptr> rewards) {
        return std::make_shared<MultiRewardInstance>(std::move(rewards));
    }
    // What probability means depends on the mode: a percentage, a fraction from 0 to 1, or a
    // weight relative to other rewards.
    std::shared_ptr<CurrencyIntRewardDefinition> MakeDefinition(Ref<CurrencyDefinitionInt> currency, int amount, RandomMode mode,
                                                                float probability) {
        auto definition = std::make_shared<CurrencyIntRewardDefinition>(currency, amount);
        definition->SetRandomMode(mode);
        definition->SetProbability(probability);
        return definition;
    }
    // Anything that is not an integer currency reward is written as "hat", even a chest or an
    // empty reward, so flatten a chest before passing its content. Each entry ends with a space,
    // which the expected strings must include.
    static std::string ToText(const std::vector<IRewardInstance::Ptr>& rewards) {  // e.g. "gold:5 hat "
        std::string text;
        for (const auto& reward : rewards) {
            const auto* currencyReward = dynamic_cast<CurrencyIntRewardInstance*>(reward.get());
            if (currencyReward)
                text += CurrencyAmountInt(currencyReward->CurrencyDefinition(), currencyReward->Value()).ToCustomString() + " ";
            else
                text += "hat ";
        }
        return text;
    }
    // World has to stay above the currencies, because members are initialized in this order and
    // Define makes content.
    TestWorld World;
    Ref<CurrencyDefinitionInt> Gold = Define("gold"), Gems = Define("gems");
};

}  // namespace

TEST_F(RewardTest, RewardsAreCreatedWithTheirProbability) {
    using enum RandomMode;
    const struct {
        RandomMode Mode;
        float Probability;
        int MinCount, MaxCount;  // of 1000 attempts
    } cases[] = {{WithoutRandom, 0, 1000, 1000},
                 {PercentChance, 100, 1000, 1000},
                 {PercentChance, 0, 0, 0},
                 {ZeroToOneChance, 0.5f, 420, 580},
                 {WeightedChance, 5, 0, 0}};
    for (const auto& test : cases) {
        const auto definition = MakeDefinition(Gold, 1, test.Mode, test.Probability);
        int rewardCount = 0;
        for (int i = 0; i < 1000; ++i)
            if (definition->TryCreateReward()) ++rewardCount;
        EXPECT_TRUE(rewardCount >= test.MinCount && rewardCount <= test.MaxCount) << NameOf(test.Mode) << " " << rewardCount;
        // With true, a reward is created whatever the mode and probability, even in the rows that
        // expect no reward from the attempts.
        EXPECT_TRUE(dynamic_cast<CurrencyIntRewardInstance*>(definition->CreateReward(true).get()));
    }

    // The chest always contains 10 gold, and either 1 gold or, with three times the probability, 1 gem.
    MultiRewardDefinition chest({MakeDefinition(Gold, 10, WithoutRandom, 1), MakeDefinition(Gold, 1, WeightedChance, 1),
                                 MakeDefinition(Gems, 1, WeightedChance, 3)});
    int chestsWithGem = 0;
    for (int i = 0; i < 1000; ++i) {
        const auto rewards = RewardUtils::FlattenRewardInstanceToList(chest.CreateReward());
        // The 10 gold plus exactly one of the weighted rewards. The weighted ones exclude each
        // other, so three or one would be wrong.
        ASSERT_EQ(rewards.size(), 2u);
        if (ToText(rewards) == "gold:10 gems:1 ") ++chestsWithGem;
    }
    // The weights are 1 and 3, so the gem is expected in 3 / 4 of 1000 chests. The standard
    // deviation is about 14, far below the tolerance of 80.
    EXPECT_NEAR(chestsWithGem, 750, 80);
    // A single weighted reward has the whole weight, 2 of 2, and is therefore chosen every time.
    MultiRewardDefinition singleReward({MakeDefinition(Gems, 2, WeightedChance, 2)});
    EXPECT_EQ(ToText(RewardUtils::FlattenRewardInstanceToList(singleReward.CreateReward())), "gems:2 ");
    // If all weights add up to 0, nothing can be chosen and the chest itself is not created.
    EXPECT_FALSE(MultiRewardDefinition({MakeDefinition(Gems, 2, WeightedChance, 0)}).TryCreateReward());

    RandomMultiCurrencyRewardDefinition randomAmount;
    // No currency has been set yet, so there is nothing to choose from, and this must be an error
    // and not a null reward.
    EXPECT_THROW(randomAmount.CreateReward(), ArgumentRangeError);
    randomAmount.CurrencyDefinitions = {{Gold, 1}};
    randomAmount.RandomAmountMode = RandomAmountMode::Normal_80;
    randomAmount.Min = 2;
    randomAmount.Max = 4;
    for (int i = 0; i < 100; ++i) {
        const int amount = dynamic_cast<CurrencyIntRewardInstance&>(*randomAmount.CreateReward()).Value();
        // Both Min and Max are possible amounts, and the normal distribution must not leave this
        // range.
        EXPECT_TRUE(amount >= 2 && amount <= 4) << amount;
    }
}

TEST_F(RewardTest, ARewardThatCannotBeClaimedYetCanBeClaimedLater) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr);
    MultiRewardClaimer claimer({std::make_shared<WalletRewardClaimer>(wallet)});
    const auto hat = std::make_shared<Hat>();
    // The gold is on two levels, 5 in the chest and 3 in the nested one, so a balance of 8 shows
    // that the claimer enters nested chests.
    const auto chest = MakeChest({MakeReward(Gold, 5), hat, MakeChest({MakeReward(Gold, 3), std::make_shared<EmptyRewardInstance>()})});
    EXPECT_FALSE(claimer.IsFullyClaimable(chest.get()));
    for (int i = 0; i < 2; ++i) {  // the second attempt must not claim the gold again
        // The hat makes the result false, but the gold is claimed all the same. A false result
        // therefore does not mean that the wallet is unchanged.
        EXPECT_FALSE(claimer.TryClaim(chest.get()));
        EXPECT_EQ(wallet.PrintCurrencies(), "gold:8");
    }
    // The hat was the only reward left, so marking it as claimed by hand completes the chest.
    hat->SetIsClaimed(true);
    EXPECT_TRUE(claimer.TryClaim(chest.get()));
    // The reset must reach the nested chest too: all 8 gold are claimed a second time, 8 + 8 = 16.
    RewardUtils::ResetClaimedState(*chest);
    claimer.TryClaim(chest.get());
    EXPECT_EQ(wallet.PrintCurrencies(), "gold:16");
}

TEST_F(RewardTest, ASilentClaimIsAnimatedOncePerCurrency) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr);
    GlobalCurrencyClaimer& claimer = SceneObject::Make("Claimer").Add<GlobalCurrencyClaimer>();
    IGlobalCurrencyClaimer::DisplayUpdates updates;
    const auto chest = MakeChest({MakeReward(Gold, 50), MakeReward(Gems, 2), MakeReward(Gold, 20)});
    EXPECT_FALSE(claimer.TryClaimSilently(chest.get(), false, updates)) << "the claimer has no wallet yet";
    claimer.Initialize(wallet);
    EXPECT_TRUE(claimer.TryClaimSilently(chest.get(), true, updates));
    // One update for each of the three rewards, although two are of gold. The failed attempt above
    // must not have added any.
    EXPECT_EQ(updates.size(), 3u);
    EXPECT_EQ(wallet.PrintCurrencies(), "gold:70, gems:2");
    // A silent claim changes the balance but not the displayed value, which waits for the
    // animation.
    EXPECT_EQ(wallet.GetCurrencyPocket<int>(Gold)->DisplayValue(), 0);

    std::string animations;
    wallet.SignalOnAnimatedValueChange.AddListener(
        [&](Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change, std::optional<Vec3> startPosition) {
            const std::string amount = change.GetAsCurrencyAmount(pocket.Definition())->GetFormattedValue(false);
            animations += pocket.Print() + " by " + amount + (startPosition ? " from there; " : "; ");
        });
    // The two gold rewards are joined into one animation, 50 + 20 = 70. The start position has to
    // reach the listener, which adds "from there" only if it gets one.
    CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(chest, {1, 2, 3});
    EXPECT_EQ(animations, "gold:70 by 70 from there; gems:2 by 2 from there; ");
}

TEST_F(RewardTest, RewardsOfTheSameCurrencyCanBeSummedUp) {
    using Methods = CurrencyRewardsExtensionMethods;
    const auto chest = MakeChest({MakeReward(Gold, 5), MakeChest({MakeReward(Gems, 2)}), MakeReward(Gold, 3), std::make_shared<Hat>()});
    // The 5 and 3 gold are joined at the place of the first one. The next check shows that the
    // chest itself was not changed.
    EXPECT_EQ(ToText(Methods::FlattenAndSimplifyCurrenciesToList(chest)), "gold:8 gems:2 hat ");
    EXPECT_EQ(ToText(RewardUtils::FlattenRewardInstanceToList(chest)), "gold:5 gems:2 gold:3 hat ");
    Methods::SimplifyAndAdd(*chest, MakeChest({MakeReward(Gems, 4), MakeReward(Gold, 0)}));
    Methods::MultiplyCurrencies(*chest, 2, false);
    // The 4 gems join the 2 in the nested chest, and the 0 gold adds no entry. Doubling then
    // changes the gold, 5 to 10 and 3 to 6, but with false it leaves the nested gems at 6.
    EXPECT_EQ(ToText(RewardUtils::FlattenRewardInstanceToList(chest)), "gold:10 gems:6 gold:6 hat ");
    const auto sums = Methods::ExtractAndSumUpCurrencyInstances(chest, true);
    EXPECT_EQ(ToText({sums.begin(), sums.end()}), "gold:16 gems:6 ");
    EXPECT_FALSE(chest->IsClaimed()) << "the hat is still unclaimed";
}

TEST_F(RewardTest, RewardsAreSavedWithTheirTypeNames) {
    const std::vector<IRewardInstance::Ptr> rewards{
        MakeChest({std::make_shared<EmptyRewardInstance>(), std::make_shared<CurrencyIntRewardInstance>()})};
    using Json = Orvik::Saving::JsonDataStorageUtils;
    const std::string text = Json::Serialize(rewards);
    // The exact text matters because saved data contains these names: renaming one would make
    // existing saves unreadable. A currency reward without a currency is saved with a null UID.
    EXPECT_EQ(text, R"([{"$type":"multiRew","clmd":false,"rews":[{"$type":"EmptyRew","clmd":false},)"
                    R"({"$type":"crcIRew","clmd":false,"UID":null,"V":0}]}])");
    // Deserializing makes new objects, so the texts are compared and not the pointers.
    EXPECT_EQ(Json::Serialize(Json::Deserialize<std::vector<IRewardInstance::Ptr>>(text)), text);
}

TEST_F(RewardTest, TheSumOfRewardsIncludesOnlyWhatIsNotYetDisplayed) {
    Wallet wallet("Test", std::make_shared<BaseWalletData>(), nullptr);
    const auto chest = MakeChest({MakeReward(Gold, 5), MakeReward(Gold, 7)});
    WalletRewardClaimer(wallet).TryClaim(chest->Rewards()[0].get());
    // With true the 7 gold are claimed silently, so only these still have to be displayed.
    WalletRewardClaimer(wallet, true).TryClaim(chest->Rewards()[1].get());
    auto& pocket = *wallet.GetCurrencyPocket<int>(Gold);
    // Stands in for the display and applies a change at once, without an animation over time.
    pocket.SignalOnCurrencyAnimateChange.AddListener(
        [](auto& changedPocket, const auto& change) { changedPocket.ApplyChangeToDisplayValue(change); });
    CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(chest, {});
    // 5 displayed by the first claim + 7 animated. If the animation included the first 5 again,
    // the result would be 17.
    EXPECT_EQ(pocket.DisplayValue(), 12);
}

TEST_F(RewardTest, CurrencyRewardsCanBeFoundAndCompared) {
    using Methods = CurrencyRewardsExtensionMethods;
    const auto gold = std::make_shared<CurrencyIntRewardInstance>(Gold, 5), gems = std::make_shared<CurrencyIntRewardInstance>(Gems, 5);
    EXPECT_FALSE(Comparing::RewardComparer::Equals(gold.get(), gems.get()));
    // Equality means the same currency and amount, not the same object.
    EXPECT_TRUE(Comparing::RewardComparer::Equals(gold.get(), MakeReward(Gold, 5).get()));
    const auto chest = MakeChest({gold, MakeChest({gems, std::make_shared<Hat>()}), MakeReward(Gold, 3)});
    // One definition per reward and not per currency: gold is counted twice, and the nested gems
    // are included.
    EXPECT_EQ(Methods::ExtractCurrencyDefinitions(chest).size(), 3u);
    EXPECT_EQ(Methods::ExtractSpecificCurrencyRewards(chest, {Gold}).size(), 2u);
    EXPECT_EQ(Methods::ExtractCurrencyRewardInstance(chest, Gems), gems);
    // The extra parentheses are needed because the macro would take the comma between the template
    // arguments as its own.
    EXPECT_TRUE((RewardUtils::FilteredExtractRewardInstanceType<Hat, MultiRewardInstance>(chest).empty()))
        << "the search must not enter nested chests";
    const Methods::DefinitionList definitions{std::make_shared<CurrencyIntRewardDefinition>(Gold, 1),
                                              std::make_shared<CurrencyIntRewardDefinition>(Gems, 2)};
    EXPECT_EQ(ToText(RewardUtils::FlattenRewardInstanceToList(Methods::ToRewardInstance(definitions))), "gold:1 gems:2 ");
    // An empty list gives null and not an empty chest, so callers have to check the result.
    EXPECT_EQ(Methods::ToRewardInstance(Methods::DefinitionList()), nullptr);

    // The widest range there is: calculating the size of it as an int, maximum + 1, would
    // overflow.
    RandomCurrencyIntRewardDefinition anyAmount(Gold, 0, std::numeric_limits<int>::max());
    int largest = 0;
    for (int i = 0; i < 50; ++i) largest = std::max(largest, dynamic_cast<CurrencyIntRewardInstance&>(*anyAmount.CreateReward()).Value());
    // 1 << 20 is about 1 / 2048 of the range, so with evenly spread amounts 50 smaller ones in a
    // row are practically impossible.
    EXPECT_GT(largest, 1 << 20);
}
