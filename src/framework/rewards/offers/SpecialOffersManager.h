#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/rewards/offers/SpecialOffers.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/sequencing/timers/TimerListener.h"
#include "framework/view/window/WindowManager.h"

namespace Orvik::SpecialOffers::Core {

// Starts the special offers of a game and lets the player buy them. A game derives its own manager, which returns the list of offers.
// An offer can only start once the one before it in the list has been shown and bought. It stays active for HourDuration(); then there is
// a cooldown.
//
//     AGame::Service<ASpecialOffersManager>()->TryStartOrShowOffer();
class ASpecialOffersManager : public Orvik::Core::AServiceManager<ASpecialOffersManager> {
public:
    using Window = View::Window::WindowManager::WindowPtr;
    using Pack = ISpecialOfferRewardPack::Ptr;
    using DefinitionList = std::vector<ISpecialOfferDefinition::Ptr>;
    static void Describe(Engine::TypeBuilder<ASpecialOffersManager>& type);

    virtual DefinitionList SpecialOfferGenerators() const = 0;
    virtual double MinDelayHours() const = 0;      // from the last time an offer was shown to the start of the next one
    virtual double MinShowDelayHours() const = 0;  // until the active offer is shown again
    virtual ISpecialOffersSO& SpecialOffersSO() const = 0;
    virtual Saving::Dirty::IDirtyFlag& RootSaveObject() const = 0;  // marked as changed whenever SpecialOffersSO() changes

    Timer::BaseTimerController* SpecialOfferTimer() const { return _specialOfferTimer.Get(); }
    Timer::BaseTimerController* SpecialOfferCooldownTimer() const { return _specialOfferCooldownTimer.Get(); }
    bool IsOfferTimerRunning() const { return _specialOfferTimer->IsRunning(); }
    Pack GetActiveOffer() const { return SpecialOffersSO().ActiveRewardPack(); }
    bool IsOfferActive() const { return GetActiveOffer() != nullptr; }
    ISpecialOfferDefinition::Ptr TryGetOfferByID(const std::string& id) const;
    void PauseTimer() { _specialOfferTimer->PauseIfRunning(); }
    void ResumeTimer() { _specialOfferTimer->Unpause(); }
    void ClearPauseData();

    // These four return the opened window, or null.
    virtual Window TryStartOrShowOffer();
    Window TryStartOffer();
    Window ShowActiveOffer() { return IsOfferActive() ? DisplayOffer(GetActiveOffer()) : nullptr; }
    virtual Window DisplayOffer(const Pack& pack);

    // To buy the active offer, call these two in the same frame: otherwise the offer counts as expired.
    virtual bool GrantActiveOfferRewards();
    virtual void OnSpecialOfferBought(const Pack& pack);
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
    Window ShowClaimRewardWindow(const Engine::Value& content);  // a reward instance, or IGlobalCurrencyClaimer::Updates
    void ResetAll();

protected:
    virtual bool IsGlobalConditionMet() const { return true; }
    virtual void LogSpecialOffersData(const std::vector<float>& /*weights*/, const std::vector<double>& /*successRates*/) {}
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::DateTime NextStartTime() const;
    std::vector<float> GetOfferWeights(const DefinitionList& definitions);  // returns an empty list if no offer can start
    Pack ChooseNewActiveOffer();
    void StartCooldown();
    void OnOfferTimerStateChange(Timer::TimerState newState);

    Engine::Ref<View::Window::WindowDefinition> SpecialOfferWindow, ClaimRewardWindow;  // ClaimRewardWindow may be null
    Engine::Ref<Timer::BaseTimerController> _specialOfferTimer, _specialOfferCooldownTimer;
};

void ValidateTimerState(Timer::TimerState newState);  // throws ArgumentRangeError if the enum has no such value

}  // namespace Orvik::SpecialOffers::Core
