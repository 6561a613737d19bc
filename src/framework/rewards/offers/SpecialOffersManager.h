#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/rewards/offers/SpecialOffers.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/sequencing/timers/TimerListener.h"
#include "framework/view/window/WindowManager.h"

namespace Orvik::SpecialOffers::Core {

// Starts special offers, shows them in windows and gives the player their rewards. Derived classes return the list of offers. An offer must
// wait until the previous offer in the list, or a later one, has been bought.
//
//     AGame::Service<ASpecialOffersManager>()->TryStartOrShowOffer();
class ASpecialOffersManager : public Orvik::Core::AServiceManager<ASpecialOffersManager> {
public:
    using Window = View::Window::WindowManager::WindowPtr;
    using OfferPtr = ISpecialOfferRewardPack::Ptr;
    using DefinitionList = std::vector<ISpecialOfferDefinition::Ptr>;
    static void Describe(Engine::TypeBuilder<ASpecialOffersManager>& type);

    virtual DefinitionList SpecialOfferGenerators() const = 0;
    virtual double MinDelayHours() const = 0;      // minimum time between showing an offer and starting the next offer
    virtual double MinShowDelayHours() const = 0;  // minimum time before TryStartOrShowOffer() shows the active offer again
    virtual ISpecialOffersSO& SpecialOffersSO() const = 0;
    virtual Saving::Dirty::IDirtyFlag& RootSaveObject() const = 0;  // marked as dirty when this class changes SpecialOffersSO()

    Timer::BaseTimerController* SpecialOfferTimer() const { return _specialOfferTimer.Get(); }
    Timer::BaseTimerController* SpecialOfferCooldownTimer() const { return _specialOfferCooldownTimer.Get(); }
    bool IsOfferTimerRunning() const { return _specialOfferTimer->IsRunning(); }
    OfferPtr GetActiveOffer() const { return SpecialOffersSO().ActiveRewardPack(); }
    bool IsOfferActive() const { return GetActiveOffer() != nullptr; }
    ISpecialOfferDefinition::Ptr TryGetOfferByID(const std::string& id) const;
    void PauseTimer() { _specialOfferTimer->PauseIfRunning(); }
    void ResumeTimer() { _specialOfferTimer->Unpause(); }
    void ClearPauseData();

    // The next four functions return the opened window, or null if no window was opened.
    virtual Window TryStartOrShowOffer();
    Window TryStartOffer();
    Window ShowActiveOffer() { return IsOfferActive() ? DisplayOffer(GetActiveOffer()) : nullptr; }
    virtual Window DisplayOffer(const OfferPtr& offer);

    // When the player buys the active offer, call this function and immediately after it OnSpecialOfferBought(). Otherwise, the offer may
    // count as expired.
    virtual bool GrantActiveOfferRewards();
    virtual void OnSpecialOfferBought(const OfferPtr& offer);
    void RegisterSpecialOfferShown(const std::string& id);
    void RegisterSpecialOfferBought(const std::string& id);
    ISpecialOffersSO::OptionalDateTime TryGetSpecialOfferLastBoughtTime(const std::string& id) const {
        return SpecialOffersSO().TryGetSpecialOfferLastBoughtTime(id);
    }
    ISpecialOffersSO::OptionalDateTime TryGetSpecialOfferLastShownTime(const std::string& id) const {
        return SpecialOffersSO().TryGetSpecialOfferLastShownTime(id);
    }
    int GetNumTimesSpecialOfferBought(const std::string& id) const { return SpecialOffersSO().GetNumTimesSpecialOfferBought(id); }
    int GetTotalTimesSpecialOfferBought() const { return SpecialOffersSO().GetTotalTimesSpecialOfferBought(); }
    bool IsClaimRewardWindowAvailable() const { return static_cast<bool>(ClaimRewardWindow); }
    // `content` is the data for the window: GrantContent() passes IGlobalCurrencyClaimer::DisplayUpdates. Returns null if no window opens.
    Window ShowClaimRewardWindow(const Engine::Value& content);
    void ResetAll();

protected:
    virtual bool IsGlobalConditionMet() const { return true; }
    virtual void LogSpecialOffersData(const std::vector<float>& /*weights*/, const std::vector<double>& /*successRates*/) {}
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::DateTime NextStartTime() const;
    // Returns the probability weight of each offer, or an empty list if no offer can start.
    std::vector<float> GetOfferWeights(const DefinitionList& definitions);
    OfferPtr ChooseNewActiveOffer();
    void StartCooldown();
    void OnOfferTimerStateChange(Timer::TimerState newState);
    void OnOfferStarted();
    void OnOfferEnded();  // called when the offer's timer has run out, but also after a purchase

    Engine::Ref<View::Window::WindowDefinition> SpecialOfferWindow, ClaimRewardWindow;  // both may be null
    Engine::Ref<Timer::BaseTimerController> _specialOfferTimer, _specialOfferCooldownTimer;
};

void ThrowIfInvalidTimerState(Timer::TimerState newState);  // throws ArgumentRangeError if the enum has no such value

}  // namespace Orvik::SpecialOffers::Core
