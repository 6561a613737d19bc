#pragma once
#include "framework/core/ServiceBases.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/rewards/offers/SpecialOffers.h"
#include "framework/saving/DirtyFlag.h"
#include "framework/sequencing/timers/TimerListener.h"
#include "framework/view/window/WindowManager.h"

namespace Orvik::SpecialOffers::Core {

// Starts the special offers of a game, which derives its own manager and says what there is. They are a ladder: the first one comes
// first, another when the one before it has been shown and taken. An offer runs for its hours; then there is a pause.
//
//     AGame::Service<ASpecialOffersManager>()->TryStartOrShowOffer();
class ASpecialOffersManager : public Orvik::Core::AServiceManager<ASpecialOffersManager> {
public:
    using Window = View::Window::WindowManager::Record;
    using Pack = ISpecialOfferRewardPack::Ptr;
    using DefinitionList = std::vector<ISpecialOfferDefinition::Ptr>;
    static void Describe(Engine::TypeBuilder<ASpecialOffersManager>& type);

    virtual DefinitionList SpecialOfferGenerators() const = 0;
    virtual double MinDelayHours() const = 0;      // between two offers
    virtual double MinShowDelayHours() const = 0;  // until a running one is shown again
    virtual ISpecialOffersSO& SpecialOffersSO() const = 0;
    virtual Saving::Dirty::IDirtyFlag& RootSaveObject() const = 0;  // that holds the record

    Timer::BaseTimerController* SpecialOfferTimer() const { return _specialOfferTimer.Get(); }
    Timer::BaseTimerController* SpecialOfferCooldownTimer() const { return _specialOfferCooldownTimer.Get(); }
    bool IsOfferTimerRunning() const { return _specialOfferTimer->IsRunning(); }
    Pack GetActiveOffer() const { return SpecialOffersSO().ActiveRewardPack(); }
    bool IsOfferActive() const { return GetActiveOffer() != nullptr; }
    ISpecialOfferDefinition::Ptr TryGetOfferByID(const std::string& id) const;
    void PauseTimer() { _specialOfferTimer->PauseIfRunning(); }
    void ResumeTimer() { _specialOfferTimer->Unpause(); }
    void ClearPauseData();

    virtual Window TryStartOrShowOffer();  // these: the opened window, or none
    Window TryStartOffer();
    Window ShowActiveOffer() { return IsOfferActive() ? DisplayOffer(GetActiveOffer()) : nullptr; }
    virtual Window DisplayOffer(const Pack& pack);

    virtual bool GrantActiveOfferRewards();  // whoever takes it calls these two, in one frame
    virtual void OnSpecialOfferBought(const Pack& pack);
    void RegisterSpecialOfferShown(const std::string& id);
    void RegisterSpecialOfferBought(const std::string& id);
    ISpecialOffersSO::Time TryGetSpecialOfferLastBoughtTime(const std::string& id) const {
        return SpecialOffersSO().TryGetSpecialOfferLastBoughtTime(id);
    }
    ISpecialOffersSO::Time TryGetSpecialOfferLastShownTime(const std::string& id) const {
        return SpecialOffersSO().TryGetSpecialOfferLastShownTime(id);
    }
    int GetNumTimesSpecialOfferBought(const std::string& id) const { return SpecialOffersSO().GetNumTimesSpecialOfferBought(id); }
    int GetTotalTimesSpecialOfferBought() const { return SpecialOffersSO().GetTotalTimesSpecialOfferBought(); }
    bool IsClaimRewardWindowAvailable() const { return static_cast<bool>(ClaimRewardWindow); }
    Window ShowClaimRewardWindow(const Engine::Value& content);  // a reward instance, or a list of updates of displayed money
    void ResetAll();

protected:
    virtual bool IsGlobalConditionMet() const { return true; }
    virtual void LogSpecialOffersData(const std::vector<float>& /*weights*/, const std::vector<double>& /*successRates*/) {}
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::DateTime NextStartTime() const;
    std::vector<float> GetOfferWeights(const DefinitionList& definitions);  // empty: none may start
    Pack ChooseNewActiveOffer();
    void StartCooldown();
    void OnOfferTimerStateChange(Timer::TimerState newState);

    Engine::Ref<View::Window::WindowDefinition> SpecialOfferWindow, ClaimRewardWindow;  // the latter may be absent
    Engine::Ref<Timer::BaseTimerController> _specialOfferTimer, _specialOfferCooldownTimer;
};

void CheckTimerState(Timer::TimerState newState);  // none that there is: ArgumentRangeError

}  // namespace Orvik::SpecialOffers::Core
