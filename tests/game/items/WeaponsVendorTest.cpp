#include "game/items/vendors/WeaponsVendor.h"

#include "framework/rewards/currency/CurrencyRewards.h"
#include "game/items/luckydraw/LuckyDraw.h"
#include "game/items/luckydraw/LuckyWheel.h"
#include "game/items/rewards/GameRewardDefinitions.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Rewards;
using namespace Kelmar::Rewards::WeaponsVendor;
using Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt;

namespace {

struct WeaponsVendorTest : ItemsWorld {
    using Group = Ref<WeaponsVendorOfferGroupDefinition>;
    static Group MakeGroup(std::vector<Ref<Items::Weapons::WeaponCategory>> categories, const char* priceId) {
        auto& group = Content::Make<WeaponsVendorOfferGroupDefinition>();
        SetField(group, "_WeaponCategories", categories);
        SetField(group, "_Price", PurchasePrice::SingleRewardedVideo(priceId));
        return &group;
    }
    // Returns the placement ID of the price, which identifies the group that generated the offer.
    static std::string GenerateOfferId(const WeaponsVendorOfferSlotDefinition& slot) {
        WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
        return static_cast<const PurchasePriceSingleRewardedVideo&>(*slot.GenerateOffer(pool).Price).AnalyticsPlacementID();
    }
};

}  // namespace

TEST_F(WeaponsVendorTest, ASlotUsesItsGroupsInOrderAndThenTheFallback) {
    const Ref<Items::Weapons::WeaponCategory> category = Weapon("Pistol").Definition().Category();
    auto& slot = Content::Make<WeaponsVendorOfferSlotDefinition>();
    SetField(slot, "_uniqueID", std::string("left"));
    SetField(slot, "_Onboarding", std::vector{MakeGroup({category}, "first"), MakeGroup({}, "nothing")});
    SetField(slot, "_RoundRobin", std::vector{MakeGroup({category}, "one"), MakeGroup({category}, "two")});
    SetField(slot, "_FallbackReward", std::shared_ptr<Orvik::Rewards::IRewardDefinition>(std::make_shared<WeightedRandomReward>()));
    SetField(slot, "_FallbackPrice", PurchasePrice::SingleRewardedVideo("fallback"));
    for (const char* expected : {"first", "one", "two", "one"}) EXPECT_EQ(GenerateOfferId(slot), expected);
    for (auto* weapon : Items::_Common::ItemsCache<Items::Weapons::WeaponItem>::GetAllItems()) weapon->StateData().SetIsOwned(true);
    EXPECT_EQ(GenerateOfferId(slot), "fallback");
}

TEST_F(WeaponsVendorTest, PlainWeaponsHaveTheSamePriceInBothSlots) {
    const auto left = Content::Load<WeaponsVendorOfferSlotDefinition>("Vendors/Dealer/Left");
    const auto right = Content::Load<WeaponsVendorOfferSlotDefinition>("Vendors/Dealer/Right");
    // Returns null unless the offer is a weapon of the pistol's category for a currency.
    const auto plainWeaponPrice = [](const WeaponsVendorOffer& offer) -> Orvik::CurrencySystem::ICurrencyAmount::Ptr {
        const auto* weapon = dynamic_cast<const Items::Weapons::WeaponRewardInstance*>(offer.Reward.get());
        const auto* price = dynamic_cast<const APurchasePriceVirtualCurrency*>(offer.Price.get());
        if (!weapon || !price) return nullptr;
        const bool isPlainWeapon = weapon->ItemDef()->Category() == Weapon("Pistol").Definition().Category();
        return isPlainWeapon ? price->Price() : nullptr;
    };
    int comparedCount = 0;
    for (int visit = 0; visit < 20; ++visit) {
        WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
        const auto leftPrice = plainWeaponPrice(left->GenerateOffer(pool));
        const auto rightPrice = plainWeaponPrice(right->GenerateOffer(pool));
        if (!leftPrice || !rightPrice) continue;
        EXPECT_EQ(leftPrice->CompareTo(*rightPrice), 0);
        ++comparedCount;
    }
    EXPECT_GT(comparedCount, 0);
}

TEST_F(WeaponsVendorTest, EveryShopHandlesUnavailableRewards) {
    const Orvik::Rewards::IRewardDefinition::Ptr unavailableReward = std::make_shared<WeightedRandomReward>();
    const auto coins = std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition>(Ref<CurrencyDefinitionInt>(), 5);
    auto& slot = Content::Make<WeaponsVendorOfferSlotDefinition>();
    SetField(slot, "_FallbackReward", unavailableReward);
    SetField(slot, "_FallbackPrice", PurchasePrice::SingleRewardedVideo("fallback"));
    auto& dealer = SceneObject::Make("Dealer").Add<WeaponsVendorManager>();
    SetField(dealer, "_OfferSlots", std::vector<Ref<WeaponsVendorOfferSlotDefinition>>{&slot});
    EXPECT_FALSE(dealer.TryGenerateOffers());

    for (auto* weapon : Items::_Common::ItemsCache<Items::Weapons::WeaponItem>::GetAllItems())
        weapon->StateData().SetIsOwned(weapon != &Weapon("Cannon"));
    SetField(slot, "_FallbackReward", Orvik::Rewards::IRewardDefinition::Ptr(std::make_shared<RandomWeaponRewardDefinition>()));
    SetField(dealer, "_OfferSlots", std::vector<Ref<WeaponsVendorOfferSlotDefinition>>{&slot, &slot});
    EXPECT_EQ(dealer.TryGenerateOffers()->Offers.size(), 1u) << "the only missing weapon is offered once";

    for (auto* weapon : Items::_Common::ItemsCache<Items::Weapons::WeaponItem>::GetAllItems())
        for (const auto& skin : Content::LoadAll<Items::Weapons::WeaponSkins::WeaponSkinDefinition>()) weapon->SetSkinOwned(skin, true);
    for (const auto& prize : WeaponSkinsLuckyWheel::WeaponSkinsPool::Build(20, {unavailableReward, coins}))
        EXPECT_TRUE(dynamic_cast<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(prize.get()));

    auto& draw = Content::Make<::Entities::LuckyDraw::LuckyDrawContextDefinition>();
    SetField(draw, "_BestReward", unavailableReward);
    EXPECT_TRUE(draw.GenerateBestReward()) << "without a reward, the player could not leave the lucky draw";
}

TEST_F(WeaponsVendorTest, MissingFallbacksAreLoggedAndIgnored) {
    auto& slot = Content::Make<WeaponsVendorOfferSlotDefinition>();
    auto& draw = Content::Make<::Entities::LuckyDraw::LuckyDrawContextDefinition>();
    slot.SetName("Left");
    draw.SetName("Draw");
    WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
    EXPECT_FALSE(slot.GenerateOffer(pool).Reward);
    SetField(slot, "_FallbackReward", std::shared_ptr<Orvik::Rewards::IRewardDefinition>(std::make_shared<WeightedRandomReward>()));
    EXPECT_FALSE(slot.GenerateOffer(pool).Reward) << "an offer needs a price";
    EXPECT_TRUE(draw.GenerateBestReward());
    EXPECT_EQ(World->ConsumeWarnings(),
              (std::vector<std::string>{"The dealer's slot 'Left' has no _FallbackReward", "The dealer's slot 'Left' has no _FallbackPrice",
                                        "The lucky draw 'Draw' has no _BestReward"}));
}
