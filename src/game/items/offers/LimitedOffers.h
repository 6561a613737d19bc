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

class LimitedOfferDefinition : public Orvik::Offers::Definitions::PackOfferDefinition {  // a pack of one currency, for some hours
public:
    using Ptr = std::shared_ptr<LimitedOfferDefinition>;
    static void Describe(Engine::TypeBuilder<LimitedOfferDefinition>& type);
    using PackOfferDefinition::PackOfferDefinition;
    std::string_view GetOfferType() const override { return "LimitedOffer"; }
    float Priority() const { return _Priority; }
    int VisualMultiplierValue() const { return _VisualMultiplierValue; }

private:
    float _Priority = 2;             // the lowest comes first
    int _VisualMultiplierValue = 2;  // said in the window
};

class LimitedOfferGenerator : public Orvik::Offers::Generators::APackOfferGenerator {  // a remote list takes the authored one's place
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

// Starts an offer when the player lacks money for something: one at a time, and each can be taken once. It runs on while the game is
// closed.
class LimitedOfferManager : public Orvik::Core::ALoadableServiceManager<LimitedOfferManager> {
public:
    using WindowDetail = Orvik::View::Window::WindowDetail;
    using WindowManager = Orvik::View::Window::WindowManager;
    static void Describe(Engine::TypeBuilder<LimitedOfferManager>& type);

    LimitedOfferDefinition::Ptr CurrentLimitedOffer();  // none: no offer runs
    bool HasCurrentOffer() { return CurrentLimitedOffer() != nullptr; }
    bool CanCreateOffer() { return !HasCurrentOffer() && !_CooldownTimer.IsRunning(); }
    static LimitedOfferDefinition::Ptr GetOfferByID(const std::string& id);
    static std::vector<LimitedOfferDefinition::Ptr> GetAllOffers();

    const std::string& DurationTimerID() const { return _ExpirationTimer.TimerID(); }
    Engine::TimeSpan OfferDuration() const { return _OfferDuration; }
    Engine::TimeSpan OfferCooldownDuration() const { return _CooldownDuration; }
    double GetExpirationSecondsRemaining() const { return _ExpirationTimer.GetRemainingTime(); }

    LimitedOfferDefinition::Ptr TryGetSuitableOffer(const ICurrencyAmount& requiredAmount) const;  // more than that, but not too much
    bool TryCreateOffer(const std::vector<ICurrencyAmount::Ptr>& prices, bool openWindow);         // for what he cannot pay
    bool TryCreateOffer(ICurrencyAmount::Ptr price, bool openWindow) { return TryCreateOffer(std::vector{std::move(price)}, openWindow); }
    bool IsCurrentOfferTaken() const;
    bool TryTakeCurrentOffer(const Engine::Component& from);  // it runs on, but gives nothing more
    void ClearCurrentOffer();

    WindowManager::Record OpenOfferWindow(WindowDetail::ClosedCallback onClosed = {}, WindowManager::OpenedCallback onOpened = {});
    WindowManager::Record TryOpenOfferWindow(WindowDetail::ClosedCallback onClosed = {}, WindowManager::OpenedCallback onOpened = {});

    Engine::Signal<bool> OfferStateChangedSignal;  // one has begun; one has ended
    Engine::Signal<> OfferTakenSignal;

protected:
    Engine::Routine ServiceLoadingRoutine() override;

private:
    void SetCurrentLimitedOffer(LimitedOfferDefinition::Ptr offer);
    void OnExpirationTimer(Orvik::Timer::TimerState state);
    void EndOffer();

    float _MaxOfferMultiplierCondition = 3;  // times what is missing
    Engine::Ref<Orvik::View::Window::WindowDefinition> _LimitedOfferWindow;
    Orvik::DataStructures::UTimeSpan _OfferDuration{4, 0, 0}, _CooldownDuration{20, 0, 0};
    Orvik::Timer::TimerListener _ExpirationTimer, _CooldownTimer;
    LimitedOfferDefinition::Ptr _currentLimitedOffer;
    Engine::Ref<Orvik::Timer::ITimerManager> _timerManager;
    Engine::Ref<Orvik::CurrencySystem::Global::ICurrencyManager> _currencyManager;
};

}  // namespace Kelmar::Entities::LimitedOffers
