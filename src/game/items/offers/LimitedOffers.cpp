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

static constexpr std::string_view TakenParam = "taken";  // set on the expiration timer once the offer has been taken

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
    co_await WaitForService<IOfferManager>();
    co_await WaitForService<ICurrencyManager>();
    _timerManager = AGame::Service<ITimerManager>();
    _currencyManager = AGame::Service<ICurrencyManager>();
    _ExpirationTimer.Enable();
    if (!_ExpirationTimer.IsRunning()) SetCurrentLimitedOffer(nullptr);  // the offer expired while the game was closed
    _ExpirationTimer.SignalOnTimerStateChange.AddListener({this, &LimitedOfferManager::OnExpirationTimerChanged});
    _CooldownTimer.Enable();
}

LimitedOfferDefinition::Ptr LimitedOfferManager::CurrentLimitedOffer() {
    if (!SaveData::IsLoaded()) return nullptr;
    if (!_currentLimitedOffer) _currentLimitedOffer = GetOfferByID(SaveData::AppData().CurrentLimitedOfferID().value_or(""));
    return _currentLimitedOffer;
}
void LimitedOfferManager::SetCurrentLimitedOffer(LimitedOfferDefinition::Ptr offer) {
    _currentLimitedOffer = std::move(offer);
    SaveData::AppData().SetCurrentLimitedOfferID(_currentLimitedOffer ? std::optional(_currentLimitedOffer->OfferID()) : std::nullopt);
}
static const LimitedOfferGenerator* Generator() {
    const auto* offers = AGame::Service<IOfferManager>();
    return offers ? offers->GetOfferGenerator<LimitedOfferGenerator>() : nullptr;
}
LimitedOfferDefinition::Ptr LimitedOfferManager::GetOfferByID(const std::string& id) {
    const LimitedOfferGenerator* generator = Generator();
    return generator ? std::dynamic_pointer_cast<LimitedOfferDefinition>(generator->GetOffer(id)) : nullptr;
}
std::vector<LimitedOfferDefinition::Ptr> LimitedOfferManager::GetAllOffers() {
    const LimitedOfferGenerator* generator = Generator();
    return generator ? generator->Offers() : LimitedOfferGenerator::OfferList();
}

LimitedOfferDefinition::Ptr LimitedOfferManager::TryGetSuitableOffer(const ICurrencyAmount& requiredAmount) const {
    using Orvik::Rewards::CurrencyRewards::CurrencyIntRewardDefinition;
    const ICurrencyAmount::Ptr maximum = requiredAmount.Multiply(_MaxOfferMultiplierCondition);
    for (const LimitedOfferDefinition::Ptr& offer : GetAllOffers()) {
        const auto* money = dynamic_cast<const CurrencyIntRewardDefinition*>(offer->RewardDefinition().get());
        if (!money || money->CurrencyDefinition() != requiredAmount.CurrencyDefinition()) continue;
        const ICurrencyAmount::Ptr amount = money->CompareCurrencyAmount();
        if (amount->CompareTo(requiredAmount) > 0 && amount->CompareTo(*maximum) <= 0) return offer;
    }
    return nullptr;
}
bool LimitedOfferManager::TryCreateOffer(const std::vector<ICurrencyAmount::Ptr>& prices, bool openWindow) {
    if (HasCurrentOffer()) return false;

    OrderedMap<Ref<Orvik::CurrencySystem::Definitions::ABaseCurrencyDefinition>, ICurrencyAmount::Ptr> highestPrices;
    for (const ICurrencyAmount::Ptr& price : prices) {
        ICurrencyAmount::Ptr& highest = highestPrices[price->CurrencyDefinition()];
        if (!highest || price->CompareTo(*highest) > 0) highest = price;
    }

    LimitedOfferDefinition::Ptr chosen;
    for (const auto& [currency, price] : highestPrices) {
        const auto* pocket = _currencyManager->GetCurrencyPocket(currency);
        if (!pocket || _currencyManager->HasEnoughCurrency(*price)) continue;
        const ICurrencyAmount::Ptr missingAmount = price->Subtract(*pocket->CurrencyAmount());
        const auto offer = TryGetSuitableOffer(*missingAmount);
        if (offer && (!chosen || offer->Priority() < chosen->Priority())) chosen = offer;
    }
    if (!chosen) return false;

    SetCurrentLimitedOffer(std::move(chosen));
    _timerManager->CreateTimer(_ExpirationTimer.TimerID(), _OfferDuration);
    _timerManager->CreateTimer(_CooldownTimer.TimerID(), TimeSpan{_CooldownDuration.timeSpan.Ticks + _OfferDuration.timeSpan.Ticks});
    // A failing listener must not prevent the caller or this function from opening the next window.
    TryOrLog([&] { OfferStateChangedSignal.Dispatch(true); }, this);
    if (openWindow) OpenOfferWindow();
    return true;
}

bool LimitedOfferManager::IsCurrentOfferTaken() const { return _ExpirationTimer.TimerParam() == TakenParam; }
bool LimitedOfferManager::TryTakeCurrentOffer(const Component& from) {
    const LimitedOfferDefinition::Ptr offer = CurrentLimitedOffer();
    if (!offer || IsCurrentOfferTaken() || !Offers::TryClaimPack(*offer, from)) return false;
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
    _timerManager->ExpireActiveTimer(_ExpirationTimer.TimerID(), true, true);
    _timerManager->ExpireActiveTimer(_CooldownTimer.TimerID(), true, true);
    EndOffer();
}

LimitedOfferManager::WindowManager::WindowPtr LimitedOfferManager::OpenOfferWindow(WindowDetail::ClosedCallback onClosed,
                                                                                   WindowManager::OpenedCallback onOpened) {
    auto* windows = AGame::Service<WindowManager>();
    return windows ? windows->OpenWindowOnRoot(_LimitedOfferWindow, {}, std::move(onClosed), std::move(onOpened)) : nullptr;
}
LimitedOfferManager::WindowManager::WindowPtr LimitedOfferManager::TryOpenOfferWindow(WindowDetail::ClosedCallback onClosed,
                                                                                      WindowManager::OpenedCallback onOpened) {
    return HasCurrentOffer() ? OpenOfferWindow(std::move(onClosed), std::move(onOpened)) : nullptr;
}

}  // namespace Kelmar::Entities::LimitedOffers
