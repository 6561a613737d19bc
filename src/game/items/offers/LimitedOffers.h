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

// An amount of currency that is offered for a limited time.
class LimitedOfferDefinition : public Orvik::Offers::Definitions::PackOfferDefinition {
public:
    using Ptr = std::shared_ptr<LimitedOfferDefinition>;
    static void Describe(Engine::TypeBuilder<LimitedOfferDefinition>& type);
    using PackOfferDefinition::PackOfferDefinition;
    std::string_view GetOfferType() const override { return "LimitedOffer"; }
    float Priority() const { return _Priority; }
    int VisualMultiplierValue() const { return _VisualMultiplierValue; }

private:
    float _Priority = 2;             // among offers in different currencies, the lowest value is preferred
    int _VisualMultiplierValue = 2;  // the number in the subtitle of the window: "2 times as much as usual!"
};

// Lists all limited offers. A list from the remote values replaces the list in the game's files.
class LimitedOfferGenerator : public Orvik::Offers::Generators::APackOfferGenerator {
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

// Manages limited offers. At most one offer runs at a time. The player can take it once before its time is over.
class LimitedOfferManager : public Orvik::Core::ALoadableServiceManager<LimitedOfferManager> {
public:
    using WindowDetail = Orvik::View::Window::WindowDetail;
    using WindowManager = Orvik::View::Window::WindowManager;
    static void Describe(Engine::TypeBuilder<LimitedOfferManager>& type);

    LimitedOfferDefinition::Ptr CurrentLimitedOffer();  // null if no offer is running
    bool HasCurrentOffer() { return CurrentLimitedOffer() != nullptr; }
    // Returns true if no offer is running and the cooldown is over. TryCreateOffer() does not wait for the cooldown.
    bool CanCreateOffer() { return !HasCurrentOffer() && !_CooldownTimer.IsRunning(); }
    static LimitedOfferDefinition::Ptr GetOfferByID(const std::string& id);
    static std::vector<LimitedOfferDefinition::Ptr> GetAllOffers();

    const std::string& DurationTimerID() const { return _ExpirationTimer.TimerID(); }
    Engine::TimeSpan OfferDuration() const { return _OfferDuration; }
    Engine::TimeSpan OfferCooldownDuration() const { return _CooldownDuration; }
    double GetExpirationSecondsRemaining() const { return _ExpirationTimer.GetRemainingTime(); }

    // Returns an offer that gives more than requiredAmount, but at most _MaxOfferMultiplierCondition times as much.
    // Returns null if no such offer exists.
    LimitedOfferDefinition::Ptr TryGetSuitableOffer(const ICurrencyAmount& requiredAmount) const;
    // If the player cannot pay one of the prices, starts an offer that gives him more than the missing amount. Returns false if he can
    // pay all prices, if an offer is already running, or if no offer suits.
    bool TryCreateOffer(const std::vector<ICurrencyAmount::Ptr>& prices, bool openWindow);
    bool TryCreateOffer(ICurrencyAmount::Ptr price, bool openWindow) { return TryCreateOffer(std::vector{std::move(price)}, openWindow); }
    bool IsCurrentOfferTaken() const;
    // Gives the player the reward of the offer. Coins and gems fly from animationOrigin to the currency bar.
    bool TryTakeCurrentOffer(const Engine::Component& animationOrigin);
    void ClearCurrentOffer();

    WindowManager::WindowPtr OpenOfferWindow(WindowDetail::ClosedCallback onClosed = {}, WindowManager::OpenedCallback onOpened = {});
    WindowManager::WindowPtr TryOpenOfferWindow(WindowDetail::ClosedCallback onClosed = {}, WindowManager::OpenedCallback onOpened = {});

    Engine::Signal<bool> OfferStateChangedSignal;  // true: an offer has started; false: it has ended
    Engine::Signal<> OfferTakenSignal;

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    // Returns null if the player can afford the price, or if there is no pocket for its currency.
    ICurrencyAmount::Ptr GetMissingAmount(const ICurrencyAmount& price) const;
    // Returns null if the player can afford all prices, or if no offer suits the missing amounts.
    LimitedOfferDefinition::Ptr FindBestOffer(const std::vector<ICurrencyAmount::Ptr>& prices) const;
    void SetCurrentLimitedOffer(LimitedOfferDefinition::Ptr offer);
    void StartTimers();
    void OnExpirationTimerChanged(Orvik::Timer::TimerState state);
    void EndOffer();

    float _MaxOfferMultiplierCondition = 3;  // an offer gives at most this many times the missing amount
    Engine::Ref<Orvik::View::Window::WindowDefinition> _LimitedOfferWindow;
    Orvik::DataStructures::UTimeSpan _OfferDuration{4, 0, 0}, _CooldownDuration{20, 0, 0};
    Orvik::Timer::TimerListener _ExpirationTimer, _CooldownTimer;
    LimitedOfferDefinition::Ptr _currentLimitedOffer;
    Engine::Ref<Orvik::Timer::ITimerManager> _timerManager;
    Engine::Ref<Orvik::CurrencySystem::Global::ICurrencyManager> _currencyManager;
};

}  // namespace Kelmar::Entities::LimitedOffers
