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
#include "game/flow/time/PauseSemaphore.h"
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
    for (WeaponItem* weapon : ItemsCache<WeaponItem>::GetAllItems())
        if (!weapon->IsOwned()) pool._availableWeaponsByCategory[weapon->Definition().Category()].push_back(weapon);
    return pool;
}
WeaponItem* WeaponsVendorPool::TryTakeRandomWeaponByCategory(const Items::_Common::ItemCategory* category) {
    const auto found = _availableWeaponsByCategory.find(category);
    if (!category || found == _availableWeaponsByCategory.end() || found->second.empty()) return nullptr;
    WeaponItem* weapon = RandomHelper::RandomItem(found->second);
    std::erase(found->second, weapon);
    return weapon;
}

void WeaponsVendorOfferGroupDefinition::Describe(TypeBuilder<WeaponsVendorOfferGroupDefinition>& type) {
    type.Base<DataAsset>()
        .Field<&WeaponsVendorOfferGroupDefinition::_WeaponCategories>("_WeaponCategories")
        .Field<&WeaponsVendorOfferGroupDefinition::_Price>("_Price");
}
bool WeaponsVendorOfferGroupDefinition::TryGenerateOffer(WeaponsVendorPool& pool, WeaponsVendorOffer& result) const {
    const auto count = static_cast<int>(_WeaponCategories.size());
    if (count == 0 || !_Price) return false;
    const int start = Orvik::Utils::RandomHelper::GlobalRng().NextInt(0, count);
    for (int i = 0; i < count; ++i) {
        const auto& category = _WeaponCategories[static_cast<std::size_t>((start + i) % count)];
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
    const auto group = static_cast<std::size_t>(std::max(index, 0));
    if (group < _Onboarding.size()) return _Onboarding[group].Get();
    return _RoundRobin[(group - _Onboarding.size()) % _RoundRobin.size()].Get();
}
WeaponsVendorOffer WeaponsVendorOfferSlotDefinition::GenerateOffer(WeaponsVendorPool& pool) const {
    WeaponsVendorOffer offer;
    const int onboardingLeft = std::max(static_cast<int>(_Onboarding.size()) - CurrentIndex(), 0);
    for (int tries = onboardingLeft + static_cast<int>(_RoundRobin.size()); tries > 0; --tries) {
        const WeaponsVendorOfferGroupDefinition* group = GetGroupByIndex(CurrentIndex());
        SetCurrentIndex(CurrentIndex() + 1);
        if (group && group->TryGenerateOffer(pool, offer)) return offer;
    }
    if (!_FallbackReward || !_FallbackPrice) {
        Log::Error("The dealer's slot '" + Name() + "' has no " + (_FallbackReward ? "_FallbackPrice" : "_FallbackReward"), this);
        return offer;
    }
    return {_FallbackReward->CreateReward(), _FallbackPrice};
}

void WeaponsVendorManager::Describe(TypeBuilder<WeaponsVendorManager>& type) {
    type.Base<AServiceManager>()
        .Field<&WeaponsVendorManager::_OfferSlots>("_OfferSlots")
        .Field<&WeaponsVendorManager::_WeaponsVendorWindowDefinition>("_WeaponsVendorWindowDefinition");
}
// Returns true if the player would pay for nothing: the reward is empty, or another offer already has the same item.
static bool IsWorthless(const IRewardInstance& reward, const std::vector<WeaponsVendorOffer>& others) {
    if (dynamic_cast<const Orvik::Rewards::EmptyRewardInstance*>(&reward)) return true;
    return dynamic_cast<const Items::_Common::IItemRewardInstance*>(&reward) &&
           std::ranges::any_of(others, [&](const WeaponsVendorOffer& other) {
               return Orvik::Rewards::Comparing::RewardComparer::Equals(other.Reward.get(), &reward);
           });
}
std::shared_ptr<WeaponsVendorContext> WeaponsVendorManager::TryGenerateOffers() const {
    if (_OfferSlots.empty()) return nullptr;
    const auto context = std::make_shared<WeaponsVendorContext>();
    WeaponsVendorPool pool = WeaponsVendorPool::CreateCandidatePool();
    for (const auto& slot : _OfferSlots) {
        WeaponsVendorOffer offer = slot->GenerateOffer(pool);
        if (!offer.Reward || IsWorthless(*offer.Reward, context->Offers)) continue;
        context->Offers.push_back(std::move(offer));
    }
    return context->Offers.empty() ? nullptr : context;
}
bool WeaponsVendorManager::TryOpenWeaponsVendorWindow(Callback<void()> callback) {
    const auto context = TryGenerateOffers();
    if (!context || !KelmarGame::WindowMgr() || Gameplay::GameState::Current() != &Gameplay::GameState::Playing()) {
        if (callback) callback();
        return false;
    }
    std::vector<ICurrencyAmount::Ptr> prices;
    for (const WeaponsVendorOffer& offer : context->Offers)
        if (const auto* money = dynamic_cast<const APurchasePriceVirtualCurrency*>(offer.Price.get())) prices.push_back(money->Price());
    auto* limited = AGame::Service<Entities::LimitedOffers::LimitedOfferManager>();
    const Callback<void()> openDealerWindow(this, [this, context, callback] { OpenWindow(context, callback); });
    if (limited && limited->TryCreateOffer(prices, false))
        StartRoutine(ShowLimitedOfferFirst(openDealerWindow));
    else
        openDealerWindow();
    return true;
}
// The window of the limited offer stops time, so it only opens after the dealer's greeting. The level must be paused here until then:
// PausePlaybackUntilLevelRegainsFocus() resumes it after half a second if no window is open.
Routine WeaponsVendorManager::ShowLimitedOfferFirst(Callback<void()> openDealerWindow) {
    constexpr double GreetingSeconds = 0.7;
    Gameplay::GameState::LevelPlaybackPauseSemaphore().Pause();
    co_await RealSeconds(GreetingSeconds);
    if (auto* gameplay = AGame::Service<Gameplay::GameplayManager>()) gameplay->PausePlaybackUntilLevelRegainsFocus();
    Gameplay::GameState::LevelPlaybackPauseSemaphore().Unpause();
    auto& limited = AGame::RequiredService<Entities::LimitedOffers::LimitedOfferManager>();
    // The dealer's window appears with a delay, so it is opened when the other one begins to close, not when it has closed.
    if (const auto offerWindow = limited.TryOpenOfferWindow())
        offerWindow->AddOnClosing([openDealerWindow](auto&&...) { openDealerWindow(); });
    else
        openDealerWindow();
}
void WeaponsVendorManager::OpenWindow(const std::shared_ptr<WeaponsVendorContext>& context, const Callback<void()>& callback) {
    const auto window =
        KelmarGame::WindowMgr()->OpenWindowOnRoot(_WeaponsVendorWindowDefinition, Value(context), [callback](auto&&...) { callback(); });
    if (!window) return callback();  // whoever waits for the window to close must go on
    if (const auto* gameplay = AGame::Service<Gameplay::GameplayManager>(); gameplay && gameplay->CurrentRun()) {
        Events::EventVendorWeaponsDealer visit{.RunData = gameplay->CurrentRun()};
        for (const WeaponsVendorOffer& offer : context->Offers) visit.Rewards.push_back(offer.Reward);
        KelmarGame::EventAggregator().Trigger(visit);
    }
}

void WeaponsVendorOfferDisplay::Describe(TypeBuilder<WeaponsVendorOfferDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&WeaponsVendorOfferDisplay::_RewardDisplay>("_RewardDisplay")
        .Field<&WeaponsVendorOfferDisplay::purchaseButton>("purchaseButton")
        .Field<&WeaponsVendorOfferDisplay::rarityDisplay>("rarityDisplay");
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
    const auto* withRarity = dynamic_cast<Items::_Common::ARewardInstanceWithRarity*>(offer.Reward.get());
    if (rarityDisplay) rarityDisplay->ApplyState(withRarity ? withRarity->Rarity() : Items::_Common::RewardRarity::Common);
}
void WeaponsVendorOfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    purchaseButton->SignalSuccess.AddListener({this, &WeaponsVendorOfferDisplay::OnSuccess});
}
void WeaponsVendorOfferDisplay::OnSuccess() {
    if (!_linkedOffer.Reward) return;
    AGame::RequiredService<IGlobalRewardClaimer>().TryClaim(_linkedOffer.Reward.get(), RewardSource::VendorWeaponsDealer,
                                                            purchaseButton->ShownPrice(), _linkedContext->PickOrder++);
    purchaseButton->SetInteractable(!_linkedOffer.Reward->IsClaimed());  // so that it cannot be bought twice
    const bool isWeapon = dynamic_cast<const Items::_Common::IItemRewardInstance*>(_linkedOffer.Reward.get());
    auto* offers = AGame::Service<Orvik::Offers::IOfferManager>();
    if (offers && isWeapon && _linkedOffer.Reward->IsClaimed()) offers->ShowClaimWindow(_linkedOffer.Reward);
}

void WeaponsVendorDisplay::Describe(TypeBuilder<WeaponsVendorDisplay>& type) {
    type.Base<AModularViewBehaviourOf>().Field<&WeaponsVendorDisplay::offerViews>("offerViews");
}
void WeaponsVendorDisplay::InitializeWithContext(const ContextPtr& context) {
    for (std::size_t i = 0; i < offerViews.size(); ++i)
        offerViews[i]->LinkOffer(i < context->Offers.size() ? context->Offers[i] : WeaponsVendorOffer(), context);
}

}  // namespace Kelmar::Rewards::WeaponsVendor
