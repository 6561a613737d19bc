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
    IRewardDefinition::Ptr Money(const Ref<CurrencyDefinitionInt>& currency, int amount) const {
        return std::make_shared<CurrencyIntRewardDefinition>(currency, amount);
    }
    PackOfferDefinition::Ptr Pack(const std::string& id, IRewardDefinition::Ptr reward) const {
        return std::make_shared<PackOfferDefinition>(id, std::move(reward));
    }
    VirtualCurrencyOfferDefinition::Ptr Exchange(const std::string& id, int coins, int gems) const {
        return std::make_shared<VirtualCurrencyOfferDefinition>(id, std::make_shared<CurrencyAmountInt>(Gems, gems), Money(Coins, coins));
    }
    template <class TGenerator, class TList> static TGenerator& Generator(std::string_view field, const TList& offers) {
        auto& generator = Content::Make<TGenerator>();
        SetField(generator, field, offers);
        return generator;
    }
    template <class TGenerator> std::string Closest(const TGenerator& generator, int missingCoins) const {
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

TEST_F(OffersTest, TheClosestCoversWithTheLeast) {
    const auto chest = std::make_shared<Rewards::MultiRewardDefinition>(std::vector{Money(Gems, 900), Money(Coins, 250)});
    auto& packs = Generator<PackOfferGenerator>(
        "realCurrencyOffers", Packs{Pack("gems", Money(Gems, 300)), Pack("100", Money(Coins, 100)), Pack("500", Money(Coins, 500)),
                                    Pack("chest", chest), Pack("400", Money(Coins, 400)), Pack("400 again", Money(Coins, 400))});
    EXPECT_EQ(Closest(packs, 300), "400");
    EXPECT_EQ(Closest(packs, 200), "chest") << "what counts is its money";
    EXPECT_EQ(Closest(packs, 1000), "500") << "nothing covers it: the most";
    EXPECT_EQ(Closest(Generator<PackOfferGenerator>("realCurrencyOffers", Packs{Pack("gems", Money(Gems, 300))}), 1), "none");

    auto& both =
        Generator<BasicOfferGenerator>("realCurrencyOffers", Packs{Pack("pack", Money(Coins, 400)), Pack("both", Money(Coins, 1))});
    both.SetOffers({Exchange("exchange", 400, 8), Exchange("both", 2, 1)});
    EXPECT_EQ(Closest(both, 300), "exchange");
    EXPECT_TRUE(std::dynamic_pointer_cast<PackOfferDefinition>(both.GetOffer("both"))) << "packs first";
    EXPECT_EQ(both.GetOffer("nobody's"), nullptr);
    const CurrencyAmountInt two(Coins, 2);
    EXPECT_EQ(both.GetOffersForCurrency(&two).size(), 3u);
}

TEST_F(OffersTest, InstancesKnowTheirOffer) {
    const auto offer = Exchange("fifty", 50, 3);
    const auto reward = offer->CreateReward();
    const auto* instance = dynamic_cast<IVirtualCurrencyOfferInstance*>(reward.get());
    ASSERT_TRUE(instance);
    reward->SetIsClaimed(true);
    const auto copy = std::dynamic_pointer_cast<VirtualCurrencyOfferInstance>(reward->GetCopy());
    EXPECT_EQ(copy->OfferID(), "fifty");
    EXPECT_EQ(copy->GetPrice(), offer->GetPrice()) << "one price for all";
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

TEST_F(OffersTest, TheManagerAsksAllWhoOffer) {
    SceneObject::Make("Game").Add<Core::DefaultGame>();
    RegisterType<BaseOfferManager>();
    auto& manager = SceneObject::Make("Offers").Add<BaseOfferManager>();
    auto& packs = Generator<PackOfferGenerator>("realCurrencyOffers", Packs{Pack("pack", Money(Coins, 100))});
    auto& exchanges = Generator<VirtualCurrencyOfferGenerator>("virtualCurrencyOffers", Exchanges{Exchange("exchange", 500, 9)});
    SetField(manager, "OfferGenerators", IOfferManager::GeneratorList{&packs, &exchanges});
    const auto* offers = Core::AGame::Service<IOfferManager>();
    ASSERT_TRUE(offers);
    EXPECT_EQ(offers->GetOffer("exchange")->OfferID(), "exchange");
    EXPECT_FALSE(offers->GetRealCurrencyOffer("exchange"));
    EXPECT_TRUE(offers->GetRealCurrencyOffer("pack"));
    EXPECT_TRUE(offers->GetVirtualCurrencyOffer("exchange"));
    EXPECT_EQ(offers->GetOfferGenerator<IVirtualCurrencyOfferGenerator>(), &exchanges);
    EXPECT_FALSE(offers->GetOfferGenerator<BasicOfferGenerator>());
    EXPECT_FALSE(manager.DisplayOffer({std::make_shared<CurrencyAmountInt>(Coins, 300)})) << "nobody is asked for money";
    EXPECT_FALSE(manager.ShowClaimWindow(nullptr));
}
