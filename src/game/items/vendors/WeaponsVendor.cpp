#include "game/items/vendors/WeaponsVendor.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/RandomHelper.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/rewards/offers/OfferManager.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/offers/LimitedOffers.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/VideoButton.h"

using namespace Engine;
using Kelmar::Items::_Common::ItemsCache;
using Kelmar::Items::Weapons::WeaponItem;
using Orvik::Core::AGame;
using Orvik::Utils::RandomHelper;

namespace Kelmar::Rewards::WeaponsVendor {

WeaponsVendorPool WeaponsVendorPool::CreateCandidatePool() {
    WeaponsVendorPool pool;
    for (WeaponItem* weapon : ItemsCache<WeaponItem>::GetAllItems()) {
        if (weapon->IsOwned()) continue;
        pool._availableWeaponsByCategory[weapon->Definition().Category()].push_back(weapon);
    }
    return pool;
}
WeaponItem* WeaponsVendorPool::TryTakeRandomWeaponByCategory(const Items::_Common::ItemCategory* category) {
    if (!category) return nullptr;
    const auto entry = _availableWeaponsByCategory.find(category);
    if (entry == _availableWeaponsByCategory.end() || entry->second.empty()) return nullptr;

    std::vector<WeaponItem*>& availableWeapons = entry->second;
    WeaponItem* weapon = RandomHelper::RandomItem(availableWeapons);
    std::erase(availableWeapons, weapon);
    return weapon;
}

void WeaponsVendorOfferGroupDefinition::Describe(TypeBuilder<WeaponsVendorOfferGroupDefinition>& type) {
    type.Base<DataAsset>()
        .Field<&WeaponsVendorOfferGroupDefinition::_WeaponCategories>("_WeaponCategories")
        .Field<&WeaponsVendorOfferGroupDefinition::_Price>("_Price");
}
bool WeaponsVendorOfferGroupDefinition::TryGenerateOffer(WeaponsVendorPool& pool, WeaponsVendorOffer& result) const {
    const auto categoryCount = static_cast<int>(_WeaponCategories.size());
    if (categoryCount == 0 || !_Price) return false;

    // Start with a random category and continue with the next one until a category has a weapon left.
    const int startIndex = RandomHelper::GlobalRng().NextInt(0, categoryCount);
    for (int i = 0; i < categoryCount; ++i) {
        const int categoryIndex = (startIndex + i) % categoryCount;
        const auto& category = _WeaponCategories[static_cast<std::size_t>(categoryIndex)];
        WeaponItem* weapon = pool.TryTakeRandomWeaponByCategory(category.Get());
        if (!weapon) continue;
        result = {std::make_shared<Items::Weapons::WeaponRewardInstance>(&weapon->Definition()), _Price};
        return true;
    }
    return false;
}

void WeaponsVendorOfferSlotDefinition::Describe(TypeBuilder<WeaponsVendorOfferSlotDefinition>& type) {
    type.Base<SavedDefinition>()
        .Field<&WeaponsVendorOfferSlotDefinition::_Onboarding>("_Onboarding")
        .Field<&WeaponsVendorOfferSlotDefinition::_RoundRobin>("_RoundRobin")
        .Field<&WeaponsVendorOfferSlotDefinition::_FallbackReward>("_FallbackReward")
        .Field<&WeaponsVendorOfferSlotDefinition::_FallbackPrice>("_FallbackPrice");
}
int WeaponsVendorOfferSlotDefinition::CurrentIndex() const { return Data::SaveData::ItemsData().GetVendorOfferSlotLevel(SaveID()); }
void WeaponsVendorOfferSlotDefinition::SetCurrentIndex(int index) const {
    Data::SaveData::ItemsData().SetVendorOfferSlotLevel(SaveID(), index);
}
const WeaponsVendorOfferGroupDefinition* WeaponsVendorOfferSlotDefinition::GetGroupByIndex(int index) const {
    const auto groupIndex = static_cast<std::size_t>(std::max(index, 0));
    if (groupIndex < _Onboarding.size()) return _Onboarding[groupIndex].Get();
    const std::size_t roundRobinIndex = (groupIndex - _Onboarding.size()) % _RoundRobin.size();
    return _RoundRobin[roundRobinIndex].Get();
}
const WeaponsVendorOfferGroupDefinition* WeaponsVendorOfferSlotDefinition::TakeNextGroup() const {
    const WeaponsVendorOfferGroupDefinition* group = GetGroupByIndex(CurrentIndex());
    SetCurrentIndex(CurrentIndex() + 1);
    return group;
}
WeaponsVendorOffer WeaponsVendorOfferSlotDefinition::GenerateOffer(WeaponsVendorPool& pool) const {
    // Try each remaining entry of _Onboarding and each entry of _RoundRobin once.
    const int remainingOnboardingCount = std::max(static_cast<int>(_Onboarding.size()) - CurrentIndex(), 0);
    const int maxTries = remainingOnboardingCount + static_cast<int>(_RoundRobin.size());
    for (int i = 0; i < maxTries; ++i) {
        const WeaponsVendorOfferGroupDefinition* group = TakeNextGroup();  // the next visit continues after this group
        WeaponsVendorOffer offer;
        if (group && group->TryGenerateOffer(pool, offer)) return offer;
    }
    return CreateFallbackOffer();
}
WeaponsVendorOffer WeaponsVendorOfferSlotDefinition::CreateFallbackOffer() const {
    if (!_FallbackReward || !_FallbackPrice) {
        const std::string missingField = _FallbackReward ? "_FallbackPrice" : "_FallbackReward";
        Log::Error("The dealer's slot '" + Name() + "' has no " + missingField, this);
        return {};
    }
    return {_FallbackReward->CreateReward(), _FallbackPrice};
}

void WeaponsVendorManager::Describe(TypeBuilder<WeaponsVendorManager>& type) {
    type.Base<AServiceManager>()
        .Field<&WeaponsVendorManager::_OfferSlots>("_OfferSlots")
        .Field<&WeaponsVendorManager::_WeaponsVendorWindowDefinition>("_WeaponsVendorWindowDefinition");
}
// Returns true if the player would pay for nothing: the reward is empty, or another offer already has the same item.
static bool IsEmptyOrDuplicate(const IRewardInstance& reward, const std::vector<WeaponsVendorOffer>& otherOffers) {
    if (dynamic_cast<const Orvik::Rewards::EmptyRewardInstance*>(&reward)) return true;

    const bool isItemReward = dynamic_cast<const Items::_Common::IItemRewardInstance*>(&reward);
    const auto hasSameReward = [&](const WeaponsVendorOffer& offer) {
        return Orvik::Rewards::Comparing::RewardComparer::Equals(offer.Reward.get(), &reward);
    };
    return isItemReward && std::ranges::any_of(otherOffers, hasSameReward);
}
std::shared_ptr<WeaponsVendorContext> WeaponsVendorManager::TryGenerateOffers() const {
    if (_OfferSlots.empty()) return nullptr;

    // All slots take their weapons from the same pool, so that no weapon is offered twice.
    const auto context = std::make_shared<WeaponsVendorContext>();
    WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
    for (const auto& slot : _OfferSlots) {
        WeaponsVendorOffer offer = slot->GenerateOffer(pool);
        if (!offer.Reward || IsEmptyOrDuplicate(*offer.Reward, context->Offers)) continue;
        context->Offers.push_back(std::move(offer));
    }
    return context->Offers.empty() ? nullptr : context;
}
// If the player cannot pay one of the dealer's prices, tries to start a limited offer of currency and to open its window. Returns true if
// the window has opened.
static bool TryOpenLimitedOffer(const std::vector<WeaponsVendorOffer>& offers, const Callback<void()>& onClosed) {
    std::vector<ICurrencyAmount::Ptr> prices;
    for (const WeaponsVendorOffer& offer : offers) {
        const auto* currencyPrice = dynamic_cast<const APurchasePriceVirtualCurrency*>(offer.Price.get());
        if (currencyPrice) prices.push_back(currencyPrice->Price());
    }
    auto* limitedOfferManager = AGame::Service<Entities::LimitedOffers::LimitedOfferManager>();
    const bool hasNewOffer = limitedOfferManager && limitedOfferManager->TryCreateOffer(prices, /*openWindow=*/false);
    return hasNewOffer && limitedOfferManager->TryOpenOfferWindow([onClosed](auto&&...) { onClosed(); });
}

bool WeaponsVendorManager::TryOpenWeaponsVendorWindow(Callback<void()> onClosed) {
    const auto context = TryGenerateOffers();
    const bool isLevelPlaying = Gameplay::GameState::Current() == &Gameplay::GameState::Playing();
    const bool canOpenWindow = context && KelmarGame::WindowMgr() && isLevelPlaying;
    if (!canOpenWindow) {
        if (onClosed) onClosed();
        return false;
    }

    // Open the dealer's window now, or when the window of a new limited offer has closed.
    const Callback<void()> openVendorWindow(this, [this, context, onClosed] { OpenWindow(context, onClosed); });
    if (!TryOpenLimitedOffer(context->Offers, openVendorWindow)) openVendorWindow();
    return true;
}
static void ReportOfferedRewards(const WeaponsVendorContext& context) {
    const auto* gameplayManager = AGame::Service<Gameplay::GameplayManager>();
    if (!gameplayManager || !gameplayManager->CurrentRun()) return;
    Events::EventVendorWeaponsDealer event{.RunData = gameplayManager->CurrentRun()};
    for (const WeaponsVendorOffer& offer : context.Offers) event.Rewards.push_back(offer.Reward);
    KelmarGame::EventAggregator().Trigger(event);
}

void WeaponsVendorManager::OpenWindow(const std::shared_ptr<WeaponsVendorContext>& context, const Callback<void()>& onClosed) {
    const auto window =
        KelmarGame::WindowMgr()->OpenWindowOnRoot(_WeaponsVendorWindowDefinition, Value(context), [onClosed](auto&&...) { onClosed(); });
    if (window)
        ReportOfferedRewards(*context);
    else
        onClosed();  // the caller is waiting for the window to close
}

void WeaponsVendorOfferDisplay::Describe(TypeBuilder<WeaponsVendorOfferDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&WeaponsVendorOfferDisplay::_RewardDisplay>("_RewardDisplay")
        .Field<&WeaponsVendorOfferDisplay::purchaseButton>("purchaseButton")
        .Field<&WeaponsVendorOfferDisplay::rarityDisplay>("rarityDisplay");
}
// Rewards without a rarity are shown as common.
static Items::_Common::RewardRarity GetRarity(const IRewardInstance& reward) {
    const auto* rewardWithRarity = dynamic_cast<const Items::_Common::ARewardInstanceWithRarity*>(&reward);
    return rewardWithRarity ? rewardWithRarity->Rarity() : Items::_Common::RewardRarity::Common;
}
void WeaponsVendorOfferDisplay::LinkOffer(const WeaponsVendorOffer& offer, std::shared_ptr<WeaponsVendorContext> context) {
    _linkedOffer = offer;
    _linkedContext = std::move(context);
    GetSceneObject().SetActive(static_cast<bool>(offer.Reward));
    if (!offer.Reward) return;

    _RewardDisplay->CleanDisplay();
    _RewardDisplay->SetRewardInstance(offer.Reward.get());
    purchaseButton->SetPrice(offer.Price);
    purchaseButton->SetInteractable(!offer.Reward->IsClaimed());
    if (rarityDisplay) rarityDisplay->ApplyState(GetRarity(*offer.Reward));
}
void WeaponsVendorOfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    purchaseButton->SignalSuccess.AddListener({this, &WeaponsVendorOfferDisplay::OnSuccess});
}
void WeaponsVendorOfferDisplay::OnSuccess() {
    const auto& reward = _linkedOffer.Reward;
    if (!reward) return;
    auto& rewardClaimer = AGame::RequiredService<IGlobalRewardClaimer>();
    const int pickOrder = _linkedContext->PickOrder++;
    rewardClaimer.TryClaim(reward.get(), RewardSource::VendorWeaponsDealer, purchaseButton->ShownPrice(), pickOrder);
    purchaseButton->SetInteractable(!reward->IsClaimed());  // a claimed reward cannot be bought again

    // Show a new weapon or outfit in its own window.
    const bool isItemReward = dynamic_cast<const Items::_Common::IItemRewardInstance*>(reward.get()) != nullptr;
    auto* offerManager = AGame::Service<Orvik::Offers::IOfferManager>();
    if (offerManager && isItemReward && reward->IsClaimed()) offerManager->ShowClaimWindow(reward);
}

void WeaponsVendorDisplay::Describe(TypeBuilder<WeaponsVendorDisplay>& type) {
    type.Base<AModularViewBehaviourOf>().Field<&WeaponsVendorDisplay::offerViews>("offerViews");
}
void WeaponsVendorDisplay::InitializeWithContext(const ContextPtr& context) {
    for (std::size_t i = 0; i < offerViews.size(); ++i) {
        const bool hasOffer = i < context->Offers.size();
        offerViews[i]->LinkOffer(hasOffer ? context->Offers[i] : WeaponsVendorOffer(), context);
    }
}

}  // namespace Kelmar::Rewards::WeaponsVendor
