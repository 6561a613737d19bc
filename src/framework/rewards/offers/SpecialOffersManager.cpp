#include "framework/rewards/offers/SpecialOffersManager.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "framework/data/RandomHelper.h"

using namespace Engine;
using Orvik::Saving::Dirty::DirtyFlag;
using Orvik::Timer::TimerState;

namespace Orvik::SpecialOffers::Core {

constexpr double SecondsPerHour = 3600;

static TimeSpan Hours(double hours) {
    return {static_cast<std::int64_t>(hours * SecondsPerHour * static_cast<double>(Timer::TicksPerSecond))};
}

static void Expire(const Ref<Timer::BaseTimerController>& timer) {
    const bool unpause = true, expireImmediately = false;
    timer->ExpireTimer(unpause, expireImmediately);
}

void ThrowIfInvalidTimerState(TimerState newState) {
    if (newState < TimerState::Undefined || newState > TimerState::Expired)
        throw ArgumentRangeError("newState", static_cast<int>(newState));
}

void ASpecialOffersManager::Describe(TypeBuilder<ASpecialOffersManager>& type) {
    type.Base<AServiceManager>()
        .Field<&ASpecialOffersManager::SpecialOfferWindow>("SpecialOfferWindow")
        .Field<&ASpecialOffersManager::ClaimRewardWindow>("ClaimRewardWindow")
        .Field<&ASpecialOffersManager::_specialOfferTimer>("_specialOfferTimer")
        .Field<&ASpecialOffersManager::_specialOfferCooldownTimer>("_specialOfferCooldownTimer");
}
void ASpecialOffersManager::OnEnable() {
    _specialOfferTimer->SignalOnTimerStateChange.AddListener({this, &ASpecialOffersManager::OnOfferTimerStateChange});
    OnOfferTimerStateChange(_specialOfferTimer->State());
}
void ASpecialOffersManager::OnDisable() {
    if (_specialOfferTimer)
        _specialOfferTimer->SignalOnTimerStateChange.RemoveListener({this, &ASpecialOffersManager::OnOfferTimerStateChange});
}
void ASpecialOffersManager::OnOfferTimerStateChange(TimerState newState) {
    if (newState != _specialOfferTimer->State()) return;  // the signal was delayed, and the state has changed again

    ThrowIfInvalidTimerState(newState);
    if (newState == TimerState::Running) OnOfferStarted();
    if (newState == TimerState::Expired) OnOfferEnded();
}
void ASpecialOffersManager::OnOfferStarted() {
    if (!_specialOfferCooldownTimer->IsRunning()) return;
    Expire(_specialOfferCooldownTimer);  // the cooldown is the wait for an offer, which is now over
    RootSaveObject().SetDirty(DirtyFlag::OnEndOfFrame);
}
void ASpecialOffersManager::OnOfferEnded() {
    // OnSpecialOfferBought() removes the active offer. So an offer that is still active has expired.
    const OfferPtr expiredOffer = GetActiveOffer();
    if (expiredOffer) SpecialOffersSO().RegisterSpecialOfferExpired(expiredOffer->OfferID());

    SpecialOffersSO().SetActiveRewardPack(nullptr);
    StartCooldown();
    RootSaveObject().SetDirty(DirtyFlag::OnEndOfFrame);
}

ISpecialOfferDefinition::Ptr ASpecialOffersManager::TryGetOfferByID(const std::string& id) const {
    for (auto& definition : SpecialOfferGenerators())
        if (definition->OfferID() == id) return definition;
    return nullptr;
}
void ASpecialOffersManager::ClearPauseData() {
    if (_specialOfferTimer->IsPaused()) _specialOfferTimer->RemoveActiveTimer();
}

DateTime ASpecialOffersManager::NextStartTime() const {
    const auto lastShown = SpecialOffersSO().LastShownSpecialOfferTime();
    const bool isPlausible = lastShown && *lastShown <= LocalNow();  // lastShown is in the future if the clock was set back
    return isPlausible ? *lastShown + Hours(MinDelayHours()) : DateTime();
}
ASpecialOffersManager::Window ASpecialOffersManager::TryStartOffer() {
    if (!IsGlobalConditionMet() || IsOfferTimerRunning()) return nullptr;
    if (LocalNow() < NextStartTime()) return nullptr;

    const OfferPtr offer = ChooseNewActiveOffer();
    if (!offer) return nullptr;
    _specialOfferTimer->StartTimer(offer->HourDuration() * SecondsPerHour, offer->OfferID());
    return DisplayOffer(offer);
}
ASpecialOffersManager::Window ASpecialOffersManager::TryStartOrShowOffer() {
    if (!IsOfferTimerRunning()) return TryStartOffer();

    // If the offer no longer exists, stop its timer. Then a later call can start a new offer.
    const OfferPtr offer = GetActiveOffer();
    if (!offer) {
        Expire(_specialOfferTimer);
        return nullptr;
    }

    // Do not show the same offer too often.
    const auto lastShownTime = SpecialOffersSO().TryGetSpecialOfferLastShownTime(offer->OfferID());
    const bool isRecentlyShown = IsRecent(lastShownTime, Hours(MinShowDelayHours()));
    if (isRecentlyShown) return nullptr;
    return ShowActiveOffer();
}

// Returns bought / (bought + expired), or 1 for an offer that has never expired.
static double GetSuccessRate(const ISpecialOffersSO& saveObject, const std::string& offerID) {
    const double boughtCount = saveObject.GetNumTimesSpecialOfferBought(offerID);
    const double expiredCount = saveObject.GetNumTimesSpecialOfferExpired(offerID);
    return expiredCount > 0 ? boughtCount / (boughtCount + expiredCount) : 1;
}
static std::vector<double> GetSuccessRates(const ISpecialOffersSO& saveObject, const ASpecialOffersManager::DefinitionList& definitions) {
    std::vector<double> successRates;
    for (const auto& definition : definitions) successRates.push_back(GetSuccessRate(saveObject, definition->OfferID()));
    return successRates;
}
// Offers become available in the order of the list. Returns the highest index at which an offer can start: one more than the highest index
// of an offer that has been shown, or of an offer that has been bought, whichever is lower.
static std::size_t GetMaxStartIndex(const ISpecialOffersSO& saveObject, const ASpecialOffersManager::DefinitionList& definitions) {
    std::size_t indexAfterLastShown = 0;
    std::size_t indexAfterLastBought = 0;
    for (std::size_t i = 0; i < definitions.size(); ++i) {
        const std::string& offerID = definitions[i]->OfferID();
        if (saveObject.TryGetSpecialOfferLastShownTime(offerID)) indexAfterLastShown = i + 1;
        if (saveObject.TryGetSpecialOfferLastBoughtTime(offerID)) indexAfterLastBought = i + 1;
    }
    return std::min(indexAfterLastShown, indexAfterLastBought);
}
static float GetOfferWeight(const ISpecialOffersSO& saveObject, const std::string& offerID, std::size_t index, double successRate) {
    if (successRate > 0) return static_cast<float>(static_cast<double>(index + 1) * successRate);
    // An offer that has expired but was never bought gets a weight that decreases each time the offer expires.
    const int expiredCount = saveObject.GetNumTimesSpecialOfferExpired(offerID);
    return 2.f / static_cast<float>(expiredCount + 2);
}
std::vector<float> ASpecialOffersManager::GetOfferWeights(const DefinitionList& definitions) {
    const ISpecialOffersSO& saveObject = SpecialOffersSO();
    const std::size_t maxStartIndex = GetMaxStartIndex(saveObject, definitions);
    const std::vector<double> successRates = GetSuccessRates(saveObject, definitions);

    // Prefer later offers: run backwards, and skip each offer whose success rate is not higher than `bestLaterRate`.
    std::vector<float> weights(definitions.size(), 0.f);
    double bestLaterRate = -1;  // the highest success rate above 0 of the later offers that can start; -1 if there is none
    bool canAnyOfferStart = false;
    for (std::size_t i = definitions.size(); i-- > 0;) {
        const bool canStart = definitions[i]->IsAvailable() && i <= maxStartIndex;
        if (!canStart) continue;
        const double successRate = successRates[i];
        if (successRate <= bestLaterRate) continue;

        canAnyOfferStart = true;
        weights[i] = GetOfferWeight(saveObject, definitions[i]->OfferID(), i, successRate);
        if (successRate > 0) bestLaterRate = successRate;
    }
    LogSpecialOffersData(weights, successRates);
    return canAnyOfferStart ? weights : std::vector<float>();
}
ASpecialOffersManager::OfferPtr ASpecialOffersManager::ChooseNewActiveOffer() {
    const DefinitionList definitions = SpecialOfferGenerators();
    const std::vector<float> weights = GetOfferWeights(definitions);
    if (weights.empty()) return nullptr;
    const int index = Utils::RandomHelper::RandomWeighted(weights);
    const auto& definition = definitions[static_cast<std::size_t>(index)];
    SpecialOffersSO().SetActiveRewardPack(definition->CreateSpecialOfferPack());
    RegisterSpecialOfferShown(definition->OfferID());
    return GetActiveOffer();
}
void ASpecialOffersManager::StartCooldown() {
    const TimeSpan remainingTime = NextStartTime() - LocalNow();
    if (remainingTime.Ticks <= 0) return;
    const double remainingSeconds = static_cast<double>(remainingTime.Ticks) / static_cast<double>(Timer::TicksPerSecond);
    _specialOfferCooldownTimer->StartTimer(remainingSeconds);
}

static ASpecialOffersManager::Window OpenWindow(const Ref<View::Window::WindowDefinition>& definition, const Value& context) {
    auto* windowManager = Orvik::Core::AGame::Service<View::Window::WindowManager>();
    return windowManager && definition ? windowManager->OpenWindowOnRoot(definition, context) : nullptr;
}
ASpecialOffersManager::Window ASpecialOffersManager::DisplayOffer(const OfferPtr& offer) {
    return OpenWindow(SpecialOfferWindow, Value(offer));
}
ASpecialOffersManager::Window ASpecialOffersManager::ShowClaimRewardWindow(const Value& content) {
    return OpenWindow(ClaimRewardWindow, content);
}

bool ASpecialOffersManager::GrantActiveOfferRewards() {
    const OfferPtr offer = GetActiveOffer();
    const bool isClaimed = offer && offer->GrantContent();
    if (!isClaimed) return false;
    Expire(_specialOfferTimer);
    return true;
}
void ASpecialOffersManager::OnSpecialOfferBought(const OfferPtr& offer) {
    SpecialOffersSO().SetActiveRewardPack(nullptr);
    ClearPauseData();
    RegisterSpecialOfferShown(offer->OfferID());
    RegisterSpecialOfferBought(offer->OfferID());
    StartCooldown();
}
void ASpecialOffersManager::RegisterSpecialOfferShown(const std::string& id) {
    SpecialOffersSO().RegisterSpecialOfferShown(id);
    RootSaveObject().SetDirty(DirtyFlag::OnEndOfFrame);
}
void ASpecialOffersManager::RegisterSpecialOfferBought(const std::string& id) {
    SpecialOffersSO().RegisterSpecialOfferBought(id);
    RootSaveObject().SetDirty(DirtyFlag::OnEndOfFrame);
}
void ASpecialOffersManager::ResetAll() {
    SpecialOffersSO().WipeData();
    RootSaveObject().SetDirty(DirtyFlag::Immediate);
    Expire(_specialOfferTimer);
    Expire(_specialOfferCooldownTimer);
}

}  // namespace Orvik::SpecialOffers::Core
