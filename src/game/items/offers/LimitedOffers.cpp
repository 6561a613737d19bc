#include "game/items/offers/LimitedOffers.h"

#include <algorithm>

#include "engine/core/OrderedMap.h"
#include "engine/core/TryOrLog.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "game/items/offers/PackOffers.h"

using namespace Engine;
using Kelmar::Data::SaveData;
using Orvik::Core::AGame;
using Orvik::Core::WaitForService;
using Orvik::CurrencySystem::Global::ICurrencyManager;
using Orvik::Offers::IOfferManager;
using Orvik::Timer::ITimerManager;
using Orvik::Timer::TimerState;

namespace Kelmar::Entities::LimitedOffers {

static constexpr std::string_view TakenParam = "taken";  // marks the timer of an offer that the player has taken

void LimitedOfferDefinition::Describe(TypeBuilder<LimitedOfferDefinition>& type) {
    type.Base<PackOfferDefinition>()
        .Field<&LimitedOfferDefinition::_Priority>("_Priority")
        .Field<&LimitedOfferDefinition::_VisualMultiplierValue>("_VisualMultiplierValue");
}

void LimitedOfferGenerator::Describe(TypeBuilder<LimitedOfferGenerator>& type) {
    type.Base<APackOfferGenerator>().Field<&LimitedOfferGenerator::_Offers>("_Offers").Field<&LimitedOfferGenerator::_OffersRemoteUpdater>(
        "_OffersRemoteUpdater");
}
std::vector<Orvik::Offers::Definitions::PackOfferDefinition::Ptr> LimitedOfferGenerator::RealCurrencyOffers() const {
    return {_Offers.begin(), _Offers.end()};
}
void LimitedOfferGenerator::UpdateOffers() { _OffersRemoteUpdater.UpdateValue<OfferList>({this, &LimitedOfferGenerator::OnRemoteOffers}); }
void LimitedOfferGenerator::OnRemoteOffers(const OfferList& offers, Orvik::RemoteData::RemoteUpdateResolveResult result) {
    if (result != Orvik::RemoteData::RemoteUpdateResolveResult::Success) return;
    _Offers = offers;
    std::erase_if(_Offers, [](const auto& offer) { return !offer || offer->OfferID().empty(); });
}

void LimitedOfferManager::Describe(TypeBuilder<LimitedOfferManager>& type) {
    type.Base<ALoadableServiceManager>()
        .Field<&LimitedOfferManager::_MaxOfferMultiplierCondition>("_MaxOfferMultiplierCondition")
        .Field<&LimitedOfferManager::_LimitedOfferWindow>("_LimitedOfferWindow")
        .Field<&LimitedOfferManager::_OfferDuration>("_OfferDuration")
        .Field<&LimitedOfferManager::_ExpirationTimer>("_ExpirationTimer")
        .Field<&LimitedOfferManager::_CooldownDuration>("_CooldownDuration")
        .Field<&LimitedOfferManager::_CooldownTimer>("_CooldownTimer");
}
Routine LimitedOfferManager::ServiceLoadingRoutine() {
    while (!SaveData::IsLoaded()) co_await NextFrame();
    co_await WaitForService<ITimerManager>();
    co_await WaitForService<IOfferManager>();  // GetOfferByID() needs this service
    co_await WaitForService<ICurrencyManager>();
    _timerManager = AGame::Service<ITimerManager>();
    _currencyManager = AGame::Service<ICurrencyManager>();

    _ExpirationTimer.Enable();
    if (!_ExpirationTimer.IsRunning()) SetCurrentLimitedOffer(nullptr);  // the saved offer may have expired while the game was closed
    _ExpirationTimer.SignalOnTimerStateChange.AddListener({this, &LimitedOfferManager::OnExpirationTimerChanged});
    _CooldownTimer.Enable();
}

LimitedOfferDefinition::Ptr LimitedOfferManager::CurrentLimitedOffer() {
    if (!SaveData::IsLoaded()) return nullptr;
    if (!_currentLimitedOffer) {
        const std::string savedID = SaveData::AppData().CurrentLimitedOfferID().value_or("");
        _currentLimitedOffer = GetOfferByID(savedID);
    }
    return _currentLimitedOffer;
}
void LimitedOfferManager::SetCurrentLimitedOffer(LimitedOfferDefinition::Ptr offer) {
    _currentLimitedOffer = std::move(offer);
    const auto offerID = _currentLimitedOffer ? std::optional(_currentLimitedOffer->OfferID()) : std::nullopt;
    SaveData::AppData().SetCurrentLimitedOfferID(offerID);
}
static const LimitedOfferGenerator* FindGenerator() {
    const auto* offerManager = AGame::Service<IOfferManager>();
    return offerManager ? offerManager->GetOfferGenerator<LimitedOfferGenerator>() : nullptr;
}
LimitedOfferDefinition::Ptr LimitedOfferManager::GetOfferByID(const std::string& id) {
    const LimitedOfferGenerator* generator = FindGenerator();
    return generator ? std::dynamic_pointer_cast<LimitedOfferDefinition>(generator->GetOffer(id)) : nullptr;
}
std::vector<LimitedOfferDefinition::Ptr> LimitedOfferManager::GetAllOffers() {
    const LimitedOfferGenerator* generator = FindGenerator();
    return generator ? generator->Offers() : LimitedOfferGenerator::OfferList();
}

LimitedOfferDefinition::Ptr LimitedOfferManager::TryGetSuitableOffer(const ICurrencyAmount& requiredAmount) const {
    using Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition;

    // Find an offer that covers the required amount but is not much larger.
    const ICurrencyAmount::Ptr maxAmount = requiredAmount.Multiply(_MaxOfferMultiplierCondition);
    for (const LimitedOfferDefinition::Ptr& offer : GetAllOffers()) {
        const auto* currencyReward = dynamic_cast<const CurrencyIntRewardDefinition*>(offer->RewardDefinition().get());
        if (!currencyReward || currencyReward->CurrencyDefinition() != requiredAmount.CurrencyDefinition()) continue;

        const ICurrencyAmount::Ptr offeredAmount = currencyReward->CompareCurrencyAmount();
        const bool isEnough = offeredAmount->CompareTo(requiredAmount) > 0;
        const bool isTooLarge = offeredAmount->CompareTo(*maxAmount) > 0;
        if (isEnough && !isTooLarge) return offer;
    }
    return nullptr;
}
using PricesByCurrency = OrderedMap<Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>, ICurrencyAmount::Ptr>;

static PricesByCurrency FindHighestPrices(const std::vector<ICurrencyAmount::Ptr>& prices) {
    PricesByCurrency highestPrices;
    for (const ICurrencyAmount::Ptr& price : prices) {
        ICurrencyAmount::Ptr& highest = highestPrices[price->CurrencyDefinition()];
        if (!highest || price->CompareTo(*highest) > 0) highest = price;
    }
    return highestPrices;
}

ICurrencyAmount::Ptr LimitedOfferManager::GetMissingAmount(const ICurrencyAmount& price) const {
    const auto* pocket = _currencyManager->GetCurrencyPocket(price.CurrencyDefinition());
    if (!pocket || _currencyManager->HasEnoughCurrency(price)) return nullptr;
    return price.Subtract(*pocket->CurrencyAmount());
}
LimitedOfferDefinition::Ptr LimitedOfferManager::FindBestOffer(const std::vector<ICurrencyAmount::Ptr>& prices) const {
    // Find one offer for each missing amount, and choose the one with the lowest priority value.
    LimitedOfferDefinition::Ptr bestOffer;
    const PricesByCurrency highestPrices = FindHighestPrices(prices);
    for (const auto& [currency, price] : highestPrices) {
        const ICurrencyAmount::Ptr missingAmount = GetMissingAmount(*price);
        const auto offer = missingAmount ? TryGetSuitableOffer(*missingAmount) : nullptr;
        if (!offer) continue;
        const bool isBetter = !bestOffer || offer->Priority() < bestOffer->Priority();
        if (isBetter) bestOffer = offer;
    }
    return bestOffer;
}
bool LimitedOfferManager::TryCreateOffer(const std::vector<ICurrencyAmount::Ptr>& prices, bool openWindow) {
    if (HasCurrentOffer()) return false;
    LimitedOfferDefinition::Ptr bestOffer = FindBestOffer(prices);
    if (!bestOffer) return false;

    SetCurrentLimitedOffer(std::move(bestOffer));
    StartTimers();

    // If a listener fails, log the error and continue.
    TryOrLog([&] { OfferStateChangedSignal.Dispatch(true); }, this);
    if (openWindow) OpenOfferWindow();
    return true;
}
void LimitedOfferManager::StartTimers() {
    // The cooldown begins when the offer ends. Its timer starts now, so add the duration of the offer.
    const TimeSpan timeUntilCooldownEnds{_OfferDuration.timeSpan.Ticks + _CooldownDuration.timeSpan.Ticks};
    _timerManager->CreateTimer(_ExpirationTimer.TimerID(), _OfferDuration);
    _timerManager->CreateTimer(_CooldownTimer.TimerID(), timeUntilCooldownEnds);
}

bool LimitedOfferManager::IsCurrentOfferTaken() const { return _ExpirationTimer.TimerParam() == TakenParam; }
bool LimitedOfferManager::TryTakeCurrentOffer(const Component& animationOrigin) {
    const LimitedOfferDefinition::Ptr offer = CurrentLimitedOffer();
    if (!offer || IsCurrentOfferTaken()) return false;
    if (!Offers::TryClaimPack(*offer, animationOrigin)) return false;

    // Mark the offer as taken. The offer keeps running until its time is over.
    _timerManager->ChangeActiveTimerParam(_ExpirationTimer.TimerID(), std::string(TakenParam));
    OfferTakenSignal.Dispatch();
    return true;
}

void LimitedOfferManager::OnExpirationTimerChanged(TimerState state) {
    if (state == TimerState::Expired) EndOffer();
}
void LimitedOfferManager::EndOffer() {
    SetCurrentLimitedOffer(nullptr);
    OfferStateChangedSignal.Dispatch(false);
}
void LimitedOfferManager::ClearCurrentOffer() {
    constexpr bool unpause = true, expireImmediately = true;
    _timerManager->ExpireActiveTimer(_ExpirationTimer.TimerID(), unpause, expireImmediately);
    _timerManager->ExpireActiveTimer(_CooldownTimer.TimerID(), unpause, expireImmediately);
    EndOffer();
}

LimitedOfferManager::WindowManager::WindowPtr LimitedOfferManager::OpenOfferWindow(WindowDetail::ClosedCallback onClosed,
                                                                                   WindowManager::OpenedCallback onOpened) {
    auto* windowManager = AGame::Service<WindowManager>();
    if (!windowManager) return nullptr;
    return windowManager->OpenWindowOnRoot(_LimitedOfferWindow, {}, std::move(onClosed), std::move(onOpened));
}
LimitedOfferManager::WindowManager::WindowPtr LimitedOfferManager::TryOpenOfferWindow(WindowDetail::ClosedCallback onClosed,
                                                                                      WindowManager::OpenedCallback onOpened) {
    return HasCurrentOffer() ? OpenOfferWindow(std::move(onClosed), std::move(onOpened)) : nullptr;
}

}  // namespace Kelmar::Entities::LimitedOffers
