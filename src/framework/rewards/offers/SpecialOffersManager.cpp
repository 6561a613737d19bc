#include "framework/rewards/offers/SpecialOffersManager.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "framework/data/RandomHelper.h"

using namespace Engine;
using Orvik::Saving::Dirty::DirtyFlag;
using Orvik::Timer::TimerState;

namespace Orvik::SpecialOffers::Core {

static TimeSpan Hours(double hours) { return {static_cast<std::int64_t>(hours * 3600 * static_cast<double>(Timer::TicksPerSecond))}; }

static void Expire(const Ref<Timer::BaseTimerController>& timer) {
    const bool unpause = true, expireImmediately = false;
    timer->ExpireTimer(unpause, expireImmediately);
}

void ValidateTimerState(TimerState newState) {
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
    if (newState != _specialOfferTimer->State()) return;  // the signal was delayed, and another offer has started since
    ValidateTimerState(newState);
    if (newState == TimerState::Running && _specialOfferCooldownTimer->IsRunning()) {
        Expire(_specialOfferCooldownTimer);
        RootSaveObject().SetDirty(DirtyFlag::OnEndOfFrame);
    } else if (newState == TimerState::Expired) {
        if (const Pack pack = GetActiveOffer()) SpecialOffersSO().RegisterSpecialOfferExpired(pack->OfferID());
        SpecialOffersSO().SetActiveRewardPack(nullptr);
        StartCooldown();
        RootSaveObject().SetDirty(DirtyFlag::OnEndOfFrame);
    }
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
    const bool isPlausible = lastShown && *lastShown <= LocalNow();  // a time in the future was saved while the clock was wrong
    return isPlausible ? *lastShown + Hours(MinDelayHours()) : DateTime();
}
ASpecialOffersManager::Window ASpecialOffersManager::TryStartOffer() {
    if (!IsGlobalConditionMet() || IsOfferTimerRunning() || LocalNow() < NextStartTime()) return nullptr;
    const Pack pack = ChooseNewActiveOffer();
    if (!pack) return nullptr;
    _specialOfferTimer->StartTimer(pack->HourDuration() * 3600, pack->OfferID());
    return DisplayOffer(pack);
}
ASpecialOffersManager::Window ASpecialOffersManager::TryStartOrShowOffer() {
    if (!IsOfferTimerRunning()) return TryStartOffer();
    const Pack pack = GetActiveOffer();
    if (!pack) {
        Expire(_specialOfferTimer);
        return nullptr;
    }
    const auto lastShown = SpecialOffersSO().TryGetSpecialOfferLastShownTime(pack->OfferID());
    const bool isJustShown = lastShown && *lastShown <= LocalNow() && LocalNow() < *lastShown + Hours(MinShowDelayHours());
    return isJustShown ? nullptr : ShowActiveOffer();
}

std::vector<float> ASpecialOffersManager::GetOfferWeights(const DefinitionList& definitions) {
    const ISpecialOffersSO& record = SpecialOffersSO();
    int lastShown = -1, lastBought = -1;
    std::vector<double> successRates;
    for (int i = 0; i < static_cast<int>(definitions.size()); ++i) {
        const std::string& id = definitions[static_cast<std::size_t>(i)]->OfferID();
        if (record.TryGetSpecialOfferLastShownTime(id)) lastShown = i;
        if (record.TryGetSpecialOfferLastBoughtTime(id)) lastBought = i;
        const double bought = record.GetNumTimesSpecialOfferBought(id), expired = record.GetNumTimesSpecialOfferExpired(id);
        successRates.push_back(expired > 0 ? bought / (bought + expired) : 1);
    }
    std::vector<float> weights(definitions.size(), 0.f);
    // From the last offer to the first: an offer gets a weight if its success rate is higher than those of all later ones. Offers with a
    // rate of 0 get a small weight, as long as no later offer has a higher rate.
    double bestRate = -1;
    bool isAnyAvailable = false;
    for (int i = static_cast<int>(definitions.size()) - 1; i >= 0; --i) {
        const auto index = static_cast<std::size_t>(i);
        const double rate = successRates[index];
        const bool canStart = definitions[index]->IsAvailable() && i <= lastShown + 1 && i <= lastBought + 1;
        if (!canStart || rate <= bestRate) continue;
        isAnyAvailable = true;
        if (rate > 0) {
            weights[index] = static_cast<float>((i + 1) * rate);
            bestRate = rate;
        } else {
            weights[index] = 2.f / static_cast<float>(record.GetNumTimesSpecialOfferExpired(definitions[index]->OfferID()) + 2);
        }
    }
    LogSpecialOffersData(weights, successRates);
    return isAnyAvailable ? weights : std::vector<float>();
}
ASpecialOffersManager::Pack ASpecialOffersManager::ChooseNewActiveOffer() {
    const DefinitionList definitions = SpecialOfferGenerators();
    const std::vector<float> weights = GetOfferWeights(definitions);
    if (weights.empty()) return nullptr;
    const auto& chosen = definitions[static_cast<std::size_t>(Utils::RandomHelper::RandomWeighted(weights))];
    SpecialOffersSO().SetActiveRewardPack(chosen->CreateSpecialOfferPack());
    RegisterSpecialOfferShown(chosen->OfferID());
    return GetActiveOffer();
}
void ASpecialOffersManager::StartCooldown() {
    const TimeSpan remaining = NextStartTime() - LocalNow();
    if (remaining.Ticks > 0)
        _specialOfferCooldownTimer->StartTimer(static_cast<double>(remaining.Ticks) / static_cast<double>(Timer::TicksPerSecond));
}

static ASpecialOffersManager::Window Open(const Ref<View::Window::WindowDefinition>& definition, const Value& context) {
    auto* windows = Orvik::Core::AGame::Service<View::Window::WindowManager>();
    return windows && definition ? windows->OpenWindowOnRoot(definition, context) : nullptr;
}
ASpecialOffersManager::Window ASpecialOffersManager::DisplayOffer(const Pack& pack) { return Open(SpecialOfferWindow, Value(pack)); }
ASpecialOffersManager::Window ASpecialOffersManager::ShowClaimRewardWindow(const Value& content) {
    return Open(ClaimRewardWindow, content);
}

bool ASpecialOffersManager::GrantActiveOfferRewards() {
    const Pack pack = GetActiveOffer();
    if (!pack || !pack->GrantContent()) return false;  // an offer that could not be claimed stays active
    Expire(_specialOfferTimer);
    return true;
}
void ASpecialOffersManager::OnSpecialOfferBought(const Pack& pack) {
    SpecialOffersSO().SetActiveRewardPack(nullptr);
    ClearPauseData();
    RegisterSpecialOfferShown(pack->OfferID());
    RegisterSpecialOfferBought(pack->OfferID());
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
