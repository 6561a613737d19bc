#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/data/SerializableTime.h"
#include "framework/rewards/offers/OfferGenerators.h"
#include "framework/saving/remote/RemoteDataValueUpdater.h"
#include "framework/sequencing/timers/TimerListener.h"
#include "framework/view/window/WindowManager.h"

namespace Orvik::CurrencySystem::Global {
class ICurrencyManager;
}

namespace Kelmar::Entities::LimitedOffers {
using Orvik::CurrencySystem::ICurrencyAmount;

class LimitedOfferDefinition : public Orvik::Offers::Definitions::PackOfferDefinition {  // money that is on offer for some hours
public:
    using Ptr = std::shared_ptr<LimitedOfferDefinition>;
    static void Describe(Engine::TypeBuilder<LimitedOfferDefinition>& type);
    using PackOfferDefinition::PackOfferDefinition;
    std::string_view GetOfferType() const override { return "LimitedOffer"; }
    float Priority() const { return _Priority; }
    int VisualMultiplierValue() const { return _VisualMultiplierValue; }

private:
    float _Priority = 2;             // the offer with the lowest value is preferred
    int _VisualMultiplierValue = 2;  // only shown in the window's subtitle
};

class LimitedOfferGenerator : public Orvik::Offers::Generators::APackOfferGenerator {  // a remote list of offers replaces the authored one
public:
    using OfferList = std::vector<LimitedOfferDefinition::Ptr>;
    static void Describe(Engine::TypeBuilder<LimitedOfferGenerator>& type);
    const OfferList& Offers() const { return _Offers; }
    std::vector<Orvik::Offers::Definitions::PackOfferDefinition::Ptr> RealCurrencyOffers() const override;
    void UpdateOffers() override;

private:
    void OnRemoteOffers(const OfferList& offers, Orvik::RemoteData::RemoteUpdateResolveResult result);

    OfferList _Offers;
    Orvik::RemoteConfig::RemoteConfigValueUpdater _OffersRemoteUpdater;
};

// Starts an offer when the player cannot afford something. Only one offer runs at a time, and it can be taken once. It also expires while
// the game is closed.
class LimitedOfferManager : public Orvik::Core::ALoadableServiceManager<LimitedOfferManager> {
public:
    using WindowDetail = Orvik::View::Window::WindowDetail;
    using WindowManager = Orvik::View::Window::WindowManager;
    static void Describe(Engine::TypeBuilder<LimitedOfferManager>& type);

    LimitedOfferDefinition::Ptr CurrentLimitedOffer();  // null if no offer is running
    bool HasCurrentOffer() { return CurrentLimitedOffer() != nullptr; }
    bool CanCreateOffer() { return !HasCurrentOffer() && !_CooldownTimer.IsRunning(); }
    static LimitedOfferDefinition::Ptr GetOfferByID(const std::string& id);
    static std::vector<LimitedOfferDefinition::Ptr> GetAllOffers();

    const std::string& DurationTimerID() const { return _ExpirationTimer.TimerID(); }
    Engine::TimeSpan OfferDuration() const { return _OfferDuration; }
    Engine::TimeSpan OfferCooldownDuration() const { return _CooldownDuration; }
    double GetExpirationSecondsRemaining() const { return _ExpirationTimer.GetRemainingTime(); }

    // An offer of more than requiredAmount, but at most _MaxOfferMultiplierCondition times as much. Null if there is none.
    LimitedOfferDefinition::Ptr TryGetSuitableOffer(const ICurrencyAmount& requiredAmount) const;
    // Starts an offer if the player cannot afford one of the prices. Returns false if no offer was started.
    bool TryCreateOffer(const std::vector<ICurrencyAmount::Ptr>& prices, bool openWindow);
    bool TryCreateOffer(ICurrencyAmount::Ptr price, bool openWindow) { return TryCreateOffer(std::vector{std::move(price)}, openWindow); }
    bool IsCurrentOfferTaken() const;
    bool TryTakeCurrentOffer(const Engine::Component& from);  // the offer keeps running, but cannot be taken again
    void ClearCurrentOffer();

    WindowManager::WindowPtr OpenOfferWindow(WindowDetail::ClosedCallback onClosed = {}, WindowManager::OpenedCallback onOpened = {});
    WindowManager::WindowPtr TryOpenOfferWindow(WindowDetail::ClosedCallback onClosed = {}, WindowManager::OpenedCallback onOpened = {});

    Engine::Signal<bool> OfferStateChangedSignal;  // true: an offer has started; false: it has ended
    Engine::Signal<> OfferTakenSignal;

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    void SetCurrentLimitedOffer(LimitedOfferDefinition::Ptr offer);
    void OnExpirationTimerChanged(Orvik::Timer::TimerState state);
    void EndOffer();

    float _MaxOfferMultiplierCondition = 3;  // see TryGetSuitableOffer()
    Engine::Ref<Orvik::View::Window::WindowDefinition> _LimitedOfferWindow;
    Orvik::DataStructures::UTimeSpan _OfferDuration{4, 0, 0}, _CooldownDuration{20, 0, 0};
    Orvik::Timer::TimerListener _ExpirationTimer, _CooldownTimer;
    LimitedOfferDefinition::Ptr _currentLimitedOffer;
    Engine::Ref<Orvik::Timer::ITimerManager> _timerManager;
    Engine::Ref<Orvik::CurrencySystem::Global::ICurrencyManager> _currencyManager;
};

}  // namespace Kelmar::Entities::LimitedOffers
