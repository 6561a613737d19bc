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
    static Group AddGroup(std::vector<Ref<Items::Weapons::WeaponCategory>> categories, const char* price) {
        auto& group = Content::Make<WeaponsVendorOfferGroupDefinition>();
        SetField(group, "_WeaponCategories", categories);
        SetField(group, "_Price", PurchasePrice::SingleRewardedVideo(price));
        return &group;
    }
    std::string Offer(const WeaponsVendorOfferSlotDefinition& slot) {  // the price tells which group made it
        WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
        return static_cast<const PurchasePriceSingleRewardedVideo&>(*slot.GenerateOffer(pool).Price).AnalyticsPlacementID();
    }
};

}  // namespace

TEST_F(WeaponsVendorTest, ASlotGoesThroughItsGroupsAndFallsBack) {
    const Ref<Items::Weapons::WeaponCategory> category = Weapon("Pistol").Definition().Category();
    auto& slot = Content::Make<WeaponsVendorOfferSlotDefinition>();
    SetField(slot, "_uniqueID", std::string("left"));
    SetField(slot, "_Onboarding", std::vector{AddGroup({category}, "first"), AddGroup({}, "nothing")});
    SetField(slot, "_RoundRobin", std::vector{AddGroup({category}, "one"), AddGroup({category}, "two")});
    SetField(slot, "_FallbackReward", std::shared_ptr<Orvik::Rewards::IRewardDefinition>(std::make_shared<WeightedRandomReward>()));
    SetField(slot, "_FallbackPrice", PurchasePrice::SingleRewardedVideo("fallback"));
    for (const char* expected : {"first", "one", "two", "one"}) EXPECT_EQ(Offer(slot), expected);
    for (auto* weapon : Items::_Common::ItemsCache<Items::Weapons::WeaponItem>::GetAllItems()) weapon->StateData().SetIsOwned(true);
    EXPECT_EQ(Offer(slot), "fallback");
}

TEST_F(WeaponsVendorTest, PlainWeaponsCostTheSameOnTheWholeCounter) {
    const auto left = Content::Load<WeaponsVendorOfferSlotDefinition>("Vendors/Dealer/Left");
    const auto right = Content::Load<WeaponsVendorOfferSlotDefinition>("Vendors/Dealer/Right");
    const auto plainPrice = [](const WeaponsVendorOffer& offer) -> Orvik::CurrencySystem::ICurrencyAmount::Ptr {
        const auto* weapon = dynamic_cast<const Items::Weapons::WeaponRewardInstance*>(offer.Reward.get());
        const auto* money = dynamic_cast<const APurchasePriceVirtualCurrency*>(offer.Price.get());
        return weapon && money && weapon->ItemDef()->Category() == Weapon("Pistol").Definition().Category() ? money->Price() : nullptr;
    };
    int compared = 0;
    for (int visit = 0; visit < 20; ++visit) {
        WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
        const auto one = plainPrice(left->GenerateOffer(pool)), other = plainPrice(right->GenerateOffer(pool));
        if (!one || !other) continue;
        EXPECT_EQ(one->CompareTo(*other), 0);
        ++compared;
    }
    EXPECT_GT(compared, 0);
}

TEST_F(WeaponsVendorTest, NobodyPaysForNothing) {
    const Orvik::Rewards::IRewardDefinition::Ptr nothing = std::make_shared<WeightedRandomReward>();
    const auto coins = std::make_shared<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition>(Ref<CurrencyDefinitionInt>(), 5);
    auto& slot = Content::Make<WeaponsVendorOfferSlotDefinition>();
    SetField(slot, "_FallbackReward", nothing);
    SetField(slot, "_FallbackPrice", PurchasePrice::SingleRewardedVideo("fallback"));
    auto& dealer = SceneObject::Make("Dealer").Add<WeaponsVendorManager>();
    SetField(dealer, "_OfferSlots", std::vector<Ref<WeaponsVendorOfferSlotDefinition>>{&slot});
    EXPECT_FALSE(dealer.TryGenerateOffers());

    for (auto* weapon : Items::_Common::ItemsCache<Items::Weapons::WeaponItem>::GetAllItems())
        weapon->StateData().SetIsOwned(weapon != &Weapon("Cannon"));
    SetField(slot, "_FallbackReward", Orvik::Rewards::IRewardDefinition::Ptr(std::make_shared<RandomWeaponRewardDefinition>()));
    SetField(dealer, "_OfferSlots", std::vector<Ref<WeaponsVendorOfferSlotDefinition>>{&slot, &slot});
    EXPECT_EQ(dealer.TryGenerateOffers()->Offers.size(), 1u) << "one cannon is sold once";

    for (auto* weapon : Items::_Common::ItemsCache<Items::Weapons::WeaponItem>::GetAllItems())
        for (const auto& skin : Content::LoadAll<Items::Weapons::WeaponSkins::WeaponSkinDefinition>()) weapon->SetSkinOwned(skin, true);
    for (const auto& prize : WeaponSkinsLuckyWheel::WeaponSkinsPool::Build(20, {nothing, coins}))
        EXPECT_TRUE(dynamic_cast<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(prize.get()));

    auto& draw = Content::Make<::Entities::LuckyDraw::LuckyDrawContextDefinition>();
    SetField(draw, "_BestReward", nothing);
    EXPECT_TRUE(draw.GenerateBestReward()) << "the player could never leave";
}

TEST_F(WeaponsVendorTest, AMissingPrizeIsToldAndEndsNothing) {
    auto& slot = Content::Make<WeaponsVendorOfferSlotDefinition>();
    auto& draw = Content::Make<::Entities::LuckyDraw::LuckyDrawContextDefinition>();
    slot.SetName("Left");
    draw.SetName("Draw");
    WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
    EXPECT_FALSE(slot.GenerateOffer(pool).Reward);
    SetField(slot, "_FallbackReward", std::shared_ptr<Orvik::Rewards::IRewardDefinition>(std::make_shared<WeightedRandomReward>()));
    EXPECT_FALSE(slot.GenerateOffer(pool).Reward) << "nobody could say what it costs";
    EXPECT_TRUE(draw.GenerateBestReward());
    EXPECT_EQ(World->ConsumeWarnings(),
              (std::vector<std::string>{"The dealer's slot 'Left' has no _FallbackReward", "The dealer's slot 'Left' has no _FallbackPrice",
                                        "The lucky draw 'Draw' has no _BestReward"}));
}
