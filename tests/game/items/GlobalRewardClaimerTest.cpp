#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/game/KelmarCurrencyManager.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/rewards/GameRewardDefinitions.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/CoinsAndGems.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Rewards;
using namespace Orvik::CurrencySystem;
using namespace Orvik::Rewards;
using Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt;
using Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance;

namespace {

struct GlobalRewardClaimerTest : testing::Test {
    GlobalRewardClaimerTest() {
        SceneObject::Make("Game").Add<KelmarGame>();
        Currencies = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Kelmar::Data::KelmarCurrencyManager>();
        Claimer = KelmarGame::Service<IGlobalRewardClaimer>();
        Claimer->SignalCurrencyGained.AddListener([this](const Analytics::CurrencyGainedContext& gain) {
            Log += gain.CurrencyReward.CurrencyAmount()->GetFormattedValue(false) + " by " + std::string(gain.Source.ToText()) + "; ";
        });
    }
    TemporaryDataFolder Folder;
    std::string Log;
    TestWorld World{TestWorld::Content::Shipped};
    Kelmar::Data::KelmarCurrencyManager* Currencies;
    IGlobalRewardClaimer* Claimer;
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
};

}  // namespace

TEST_F(GlobalRewardClaimerTest, GivesEachRewardOnceAndReportsIt) {
    CurrencyIntRewardInstance coins(Coins, 25);
    EXPECT_TRUE(Claimer->TryClaim(&coins, RewardSource::Level));
    EXPECT_FALSE(Claimer->TryClaim(&coins, RewardSource::Level)) << "a reward can be claimed only once";
    MultiRewardInstance chest({std::make_shared<CurrencyIntRewardInstance>(Coins, 5), std::make_shared<EmptyRewardInstance>()});
    IGlobalRewardClaimer::DisplayUpdates updates;
    EXPECT_TRUE(Claimer->TryClaimSilently(&chest, RewardSource::DailyMission, {}, {}, true, updates));
    EXPECT_EQ(updates.size(), 1u);
    EXPECT_EQ(Log, "25 by level; ") << "a reward that consists of several rewards is not reported";
    EXPECT_EQ(CoinsAndGems(*Currencies->GlobalWallet()), "Coins:30, Gems:0");
    auto& currencyClaimer = KelmarGame::RequiredService<Orvik::Rewards::CurrencyRewards::IGlobalCurrencyClaimer>();
    CurrencyIntRewardInstance moreCoins(Coins, 4);
    EXPECT_TRUE(currencyClaimer.WalletSilentRewardClaimer()->TryClaim(&moreCoins));
    EXPECT_EQ(CoinsAndGems(*Currencies->GlobalWallet()), "Coins:34, Gems:0");
    Items::Outfits::OutfitRewardInstance outfit(Content::Load<Items::Outfits::OutfitDefinition>("Outfits/Overlord"));
    EXPECT_TRUE(Claimer->CanBeFullyClaimed(&outfit));
    EXPECT_FALSE(Claimer->TryClaim(&outfit, RewardSource::Level)) << "the outfits have not been loaded";
}

TEST_F(GlobalRewardClaimerTest, PricesRiseWithEachPurchase) {
    auto& priceList = Content::Make<IncrementalPrice>();
    SetField(priceList, "_uniqueID", std::string("dealer"));
    SetField(priceList, "_Currency", Ref<Definitions::ABaseCurrencyDefinition>(Coins));
    SetField(priceList, "_Increment", 150);
    EXPECT_EQ(priceList.GetPriceValueAtLevel(1), 300);
    SetField(priceList, "_OnboardingPrices", std::vector{100, 200, 400});
    PurchasePriceVirtualCurrencyIncremental price;
    SetField(price, "_IncrementalPrice", Ref<IncrementalPrice>(&priceList));
    for (const int expected : {100, 200, 400, 550, 700}) {
        EXPECT_EQ(price.PriceAmountForAnalytics(), expected);
        price.OnSpent();
    }
    EXPECT_EQ(price.PriceTypeForAnalytics(), "Coins");
    EXPECT_EQ(priceList.GetPriceValueAtLevel(1000000000), std::numeric_limits<int>::max()) << "prices do not overflow to negative values";
    EXPECT_EQ(PurchasePrice::VirtualCurrency(CurrencyAmountInt(Coins, 0))->PriceTypeForAnalytics(), "Free");
}

TEST_F(GlobalRewardClaimerTest, AWaterfallGivesTheFirstAvailableReward) {
    const auto unavailable = std::make_shared<RandomWeaponRewardDefinition>();
    const auto coins = std::make_shared<CurrencyRewards::CurrencyIntRewardDefinition>(Coins, 3);
    WaterfallRewardDefinition waterfall;
    SetField(waterfall, "_Waterfall", std::vector<IRewardDefinition::Ptr>{unavailable, coins});
    EXPECT_TRUE(dynamic_cast<CurrencyIntRewardInstance*>(waterfall.TryCreateReward().get()));
    WeightedRandomReward random;
    SetField(random, "_RewardsWithWeights", std::vector<WeightedRandomReward::RewardWithWeight>{{unavailable, 1}, {coins, 0}});
    EXPECT_FALSE(random.TryCreateReward()) << "a random reward does not draw again if the drawn reward is unavailable";
}
