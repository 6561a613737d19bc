#include "framework/rewards/offers/SpecialOffers.h"

#include "framework/rewards/offers/SpecialOffersManager.h"

using namespace Engine;

namespace Orvik::SpecialOffers {

DateTime LocalNow() {
    const auto* timers = Orvik::Core::AGame::Service<Timer::ITimerManager>();
    return timers ? timers->GetCurrentLocalDateTime() : DateTime::Now();
}
bool IsRecent(const std::optional<DateTime>& time, TimeSpan period) {
    const DateTime now = LocalNow();
    return time && *time <= now && now < *time + period;
}

namespace Impl {

void SpecialOfferDefinition::Describe(TypeBuilder<SpecialOfferDefinition>& type) {
    type.Base<ARewardDefinition>()
        .Base<ISpecialOfferDefinition>()
        .Field<&SpecialOfferDefinition::_offerID>("_offerID")
        .Field<&SpecialOfferDefinition::_offerName>("_offerName")
        .Field<&SpecialOfferDefinition::_hourDuration>("_hourDuration")
        .Field<&SpecialOfferDefinition::_percentDiscount>("_percentDiscount")
        .Field<&SpecialOfferDefinition::RewardDefinition>("RewardDefinition")
        .Json<&SpecialOfferDefinition::_offerID>("ID")
        .Json<&SpecialOfferDefinition::_offerName>("LocString")
        .Json<&SpecialOfferDefinition::_hourDuration>("duration")
        .Json<&SpecialOfferDefinition::_percentDiscount>("discount");
}

void SpecialOfferRewardPack::Describe(TypeBuilder<SpecialOfferRewardPack>& type) {
    type.Base<ISpecialOfferRewardPack>()
        .JsonName("SpOfRewPack")
        .Json<&SpecialOfferRewardPack::_offerID>("ID")
        .Json<&SpecialOfferRewardPack::_offerName>("LocString")
        .Json<&SpecialOfferRewardPack::_hourDuration>("duration")
        .Json<&SpecialOfferRewardPack::_percentDiscount>("discount")
        .Json<&SpecialOfferRewardPack::_rewardInstance>("rew");
}
// Opens a window that updates the balances on the screen. Returns false if the window cannot be opened.
static bool OpenClaimWindow(const Rewards::CurrencyRewards::IGlobalCurrencyClaimer::DisplayUpdates& displayUpdates) {
    auto* manager = Orvik::Core::AGame::Service<Core::ASpecialOffersManager>();
    return manager && manager->ShowClaimRewardWindow(Value(displayUpdates));
}
bool SpecialOfferRewardPack::GrantContent() {
    using Rewards::CurrencyRewards::IGlobalCurrencyClaimer;
    auto* claimer = Orvik::Core::AGame::Service<IGlobalCurrencyClaimer>();
    if (!claimer || !claimer->CanBeFullyClaimed(_rewardInstance.get())) return false;

    // Add the currencies to the balances of the player. The balances on the screen do not change yet.
    const bool mustClaimAll = true;
    IGlobalCurrencyClaimer::DisplayUpdates displayUpdates;
    const bool isClaimed = claimer->TryClaimSilently(_rewardInstance.get(), mustClaimAll, displayUpdates);
    if (!isClaimed) return false;

    // Without a claim window, update the balances on the screen immediately.
    if (!OpenClaimWindow(displayUpdates))
        for (const auto& update : displayUpdates) update->ApplyToDisplayValue();
    return true;
}
int SpecialOfferRewardPack::GetNumTimesBought() const {
    const auto* manager = Orvik::Core::AGame::Service<Core::ASpecialOffersManager>();
    if (!manager) return 0;
    const int boughtCount = manager->GetNumTimesSpecialOfferBought(_offerID);
    constexpr TimeSpan ignoredPeriod{90 * Timer::TicksPerSecond};
    const bool isJustBought = IsRecent(manager->TryGetSpecialOfferLastBoughtTime(_offerID), ignoredPeriod);
    return isJustBought && boughtCount > 0 ? boughtCount - 1 : boughtCount;
}

void SpecialOffersSO::Describe(TypeBuilder<SpecialOffersSO>& type) {
    type.Json<&SpecialOffersSO::_activeRewardPack>("actRew")
        .Json<&SpecialOffersSO::_boughtSpecialOfferTimeStamps>("boughtSpOfTS")
        .Json<&SpecialOffersSO::_specialOfferBoughtCounts>("spOfBoughtCount")
        .Json<&SpecialOffersSO::_specialOfferExpiredCounts>("spOfExpCount")
        .Json<&SpecialOffersSO::_shownSpecialOfferTimeStamps>("shownSpOfTS")
        .Json<&SpecialOffersSO::_lastShownSpecialOfferTime>("lastShownSpOfT");
}
static std::optional<DateTime> FindTime(const std::map<std::string, DataStructures::UDateTime>& times, const std::string& offerID) {
    const auto found = times.find(offerID);
    return found == times.end() ? std::nullopt : std::optional<DateTime>(found->second);
}
static int FindCount(const std::map<std::string, int>& counts, const std::string& offerID) {
    const auto found = counts.find(offerID);
    return found == counts.end() ? 0 : found->second;
}
SpecialOffersSO::OptionalDateTime SpecialOffersSO::TryGetSpecialOfferLastShownTime(const std::string& offerID) const {
    return FindTime(_shownSpecialOfferTimeStamps, offerID);
}
SpecialOffersSO::OptionalDateTime SpecialOffersSO::TryGetSpecialOfferLastBoughtTime(const std::string& offerID) const {
    return FindTime(_boughtSpecialOfferTimeStamps, offerID);
}
void SpecialOffersSO::RegisterSpecialOfferShown(const std::string& offerID) {
    const DateTime now = LocalNow();
    _shownSpecialOfferTimeStamps[offerID] = now;
    _lastShownSpecialOfferTime = now;
}
void SpecialOffersSO::RegisterSpecialOfferBought(const std::string& offerID) {
    _boughtSpecialOfferTimeStamps[offerID] = LocalNow();
    ++_specialOfferBoughtCounts[offerID];
}
int SpecialOffersSO::GetNumTimesSpecialOfferBought(const std::string& offerID) const {
    return FindCount(_specialOfferBoughtCounts, offerID);
}
int SpecialOffersSO::GetNumTimesSpecialOfferExpired(const std::string& offerID) const {
    return FindCount(_specialOfferExpiredCounts, offerID);
}
int SpecialOffersSO::GetTotalTimesSpecialOfferBought() const {
    int totalCount = 0;
    for (const auto& [offerID, boughtCount] : _specialOfferBoughtCounts) totalCount += boughtCount;
    return totalCount;
}

void SpecialOffersConfig::SharedParams::Describe(TypeBuilder<SharedParams>& type) {
    type.Json<&SharedParams::MinDelayHours>("min_delay_hrs").Json<&SharedParams::MinShowDelayHours>("min_show_delay_hrs");
}
void SpecialOffersConfig::Describe(TypeBuilder<SpecialOffersConfig>& type) {
    type.Json<&SpecialOffersConfig::SharedParameters>("shared").Json<&SpecialOffersConfig::SpecialOffersGenerators>("offerGens");
}

}  // namespace Impl
}  // namespace Orvik::SpecialOffers
