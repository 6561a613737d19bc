#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/offers/OfferManager.h"
#include "framework/saving/SaveFormat.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::Offers;
using namespace Orvik::Offers::Generators;
using CurrencySystem::Definitions::CurrencyDefinitionInt;
using Rewards::CurrencyRewards::CurrencyIntRewardDefinition;
using Rewards::CurrencyRewards::CurrencyIntRewardInstance;

namespace {

struct OffersTest : testing::Test {
    IRewardDefinition::Ptr MakeReward(const Ref<CurrencyDefinitionInt>& currency, int amount) const {
        return std::make_shared<CurrencyIntRewardDefinition>(currency, amount);
    }
    PackOfferDefinition::Ptr MakePack(const std::string& id, IRewardDefinition::Ptr reward) const {
        return std::make_shared<PackOfferDefinition>(id, std::move(reward));
    }
    VirtualCurrencyOfferDefinition::Ptr MakeExchange(const std::string& id, int coins, int gems) const {
        return std::make_shared<VirtualCurrencyOfferDefinition>(id, std::make_shared<CurrencyAmountInt>(Gems, gems),
                                                                MakeReward(Coins, coins));
    }
    template <class TGenerator, class TList> static TGenerator& MakeGenerator(std::string_view field, const TList& offers) {
        auto& generator = Content::Make<TGenerator>();
        SetField(generator, field, offers);
        return generator;
    }
    template <class TGenerator> std::string ClosestOfferId(const TGenerator& generator, int missingCoins) const {
        const auto offer = generator.GetClosestOfferForCurrency(CurrencyAmountInt(Coins, missingCoins));
        return offer ? offer->OfferID() : "none";
    }
    TestWorld World{TestWorld::Content::Shipped};
    Ref<CurrencyDefinitionInt> Coins = Content::Load<CurrencyDefinitionInt>("Currencies/Coins");
    Ref<CurrencyDefinitionInt> Gems = Content::Load<CurrencyDefinitionInt>("Currencies/Gems");
};
using Packs = std::vector<PackOfferDefinition::Ptr>;
using Exchanges = std::vector<VirtualCurrencyOfferDefinition::Ptr>;

}  // namespace

TEST_F(OffersTest, TheClosestOfferIsTheSmallestThatCoversTheAmount) {
    const auto chest = std::make_shared<Rewards::MultiRewardDefinition>(std::vector{MakeReward(Gems, 900), MakeReward(Coins, 250)});
    auto& packs = MakeGenerator<PackOfferGenerator>(
        "realCurrencyOffers",
        Packs{MakePack("gems", MakeReward(Gems, 300)), MakePack("100", MakeReward(Coins, 100)), MakePack("500", MakeReward(Coins, 500)),
              MakePack("chest", chest), MakePack("400", MakeReward(Coins, 400)), MakePack("400 again", MakeReward(Coins, 400))});
    EXPECT_EQ(ClosestOfferId(packs, 300), "400");
    EXPECT_EQ(ClosestOfferId(packs, 200), "chest") << "only the coins of a pack count";
    EXPECT_EQ(ClosestOfferId(packs, 1000), "500") << "if no offer covers the amount, the largest must be returned";
    EXPECT_EQ(ClosestOfferId(MakeGenerator<PackOfferGenerator>("realCurrencyOffers", Packs{MakePack("gems", MakeReward(Gems, 300))}), 1),
              "none");

    auto& combinedGenerator = MakeGenerator<BasicOfferGenerator>(
        "realCurrencyOffers", Packs{MakePack("pack", MakeReward(Coins, 400)), MakePack("both", MakeReward(Coins, 1))});
    combinedGenerator.SetOffers({MakeExchange("exchange", 400, 8), MakeExchange("both", 2, 1)});
    EXPECT_EQ(ClosestOfferId(combinedGenerator, 300), "exchange");
    EXPECT_TRUE(std::dynamic_pointer_cast<PackOfferDefinition>(combinedGenerator.GetOffer("both")))
        << "packs have priority over exchanges with the same ID";
    EXPECT_EQ(combinedGenerator.GetOffer("unknown"), nullptr);
    const CurrencyAmountInt twoCoins(Coins, 2);
    EXPECT_EQ(combinedGenerator.GetOffersForCurrency(&twoCoins).size(), 3u);
}

TEST_F(OffersTest, InstancesKeepTheIdAndPriceOfTheirOffer) {
    const auto offer = MakeExchange("fifty", 50, 3);
    const auto reward = offer->CreateReward();
    const auto* instance = dynamic_cast<IVirtualCurrencyOfferInstance*>(reward.get());
    ASSERT_TRUE(instance);
    reward->SetIsClaimed(true);
    const auto copy = std::dynamic_pointer_cast<VirtualCurrencyOfferInstance>(reward->GetCopy());
    EXPECT_EQ(copy->OfferID(), "fifty");
    EXPECT_EQ(copy->GetPrice(), offer->GetPrice()) << "all instances share the price of the offer";
    EXPECT_NE(copy->RewardInstance(), instance->RewardInstance());
    EXPECT_TRUE(copy->IsClaimed());
    EXPECT_TRUE(VirtualCurrencyOfferDefinition().GetPrice()->IsFree());

    PackOfferDefinition empty("empty");
    EXPECT_EQ(empty.TryCreateReward(), nullptr);
    EXPECT_FALSE(empty.CreateReward()->GetCopy()->IsClaimed());

    using Rewards = std::vector<IRewardInstance::Ptr>;
    const std::string saved = Saving::JsonDataStorageUtils::Serialize(Rewards{reward});
    const auto loaded =
        std::dynamic_pointer_cast<VirtualCurrencyOfferInstance>(Saving::JsonDataStorageUtils::Deserialize<Rewards>(saved).front());
    ASSERT_TRUE(loaded) << saved;
    EXPECT_EQ(loaded->OfferID(), "fifty");
    EXPECT_EQ(loaded->GetPrice()->Value(), 3);
    EXPECT_EQ(dynamic_cast<CurrencyIntRewardInstance&>(*loaded->RewardInstance()).Value(), 50);
}

TEST_F(OffersTest, TheManagerSearchesAllGenerators) {
    SceneObject::Make("Game").Add<Core::DefaultGame>();
    RegisterType<BaseOfferManager>();
    auto& manager = SceneObject::Make("Offers").Add<BaseOfferManager>();
    auto& packs = MakeGenerator<PackOfferGenerator>("realCurrencyOffers", Packs{MakePack("pack", MakeReward(Coins, 100))});
    auto& exchanges = MakeGenerator<VirtualCurrencyOfferGenerator>("virtualCurrencyOffers", Exchanges{MakeExchange("exchange", 500, 9)});
    SetField(manager, "OfferGenerators", IOfferManager::GeneratorList{&packs, &exchanges});
    const auto* offers = Core::AGame::Service<IOfferManager>();
    ASSERT_TRUE(offers);
    EXPECT_EQ(offers->GetOffer("exchange")->OfferID(), "exchange");
    EXPECT_FALSE(offers->GetRealCurrencyOffer("exchange"));
    EXPECT_TRUE(offers->GetRealCurrencyOffer("pack"));
    EXPECT_TRUE(offers->GetVirtualCurrencyOffer("exchange"));
    EXPECT_EQ(offers->GetOfferGenerator<IVirtualCurrencyOfferGenerator>(), &exchanges);
    EXPECT_FALSE(offers->GetOfferGenerator<BasicOfferGenerator>());
    EXPECT_FALSE(manager.DisplayOffer({std::make_shared<CurrencyAmountInt>(Coins, 300)})) << "no generator is set for missing amounts";
    EXPECT_FALSE(manager.ShowClaimWindow(nullptr));
}
