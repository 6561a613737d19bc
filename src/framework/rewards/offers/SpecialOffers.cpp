#include "framework/rewards/offers/SpecialOffers.h"

#include <numeric>

#include "framework/rewards/offers/SpecialOffersManager.h"

using namespace Engine;

namespace Orvik::SpecialOffers {

DateTime LocalNow() {
    const auto* timers = Orvik::Core::AGame::Service<Timer::ITimerManager>();
    return timers ? timers->GetCurrentLocalDateTime() : DateTime::Now();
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
bool SpecialOfferRewardPack::GrantContent() {
    using Rewards::CurrencyRewards::IGlobalCurrencyClaimer;
    auto* claimer = Orvik::Core::AGame::Service<IGlobalCurrencyClaimer>();
    IGlobalCurrencyClaimer::DisplayUpdates updates;
    const bool claimAllCondition = true;
    if (!claimer || !claimer->CanBeFullyClaimed(_rewardInstance.get())) return false;
    if (!claimer->TryClaimSilently(_rewardInstance.get(), claimAllCondition, updates)) return false;
    auto* manager = Orvik::Core::AGame::Service<Core::ASpecialOffersManager>();
    if (!manager || !manager->ShowClaimRewardWindow(Value(updates)))  // the window would have updated the displayed balances
        for (const auto& update : updates) update->ApplyToDisplayValue();
    return true;
}
int SpecialOfferRewardPack::GetNumTimesBought() const {
    const auto* manager = Orvik::Core::AGame::Service<Core::ASpecialOffersManager>();
    if (!manager) return 0;
    const int count = manager->GetNumTimesSpecialOfferBought(_offerID);
    const auto lastBought = manager->TryGetSpecialOfferLastBoughtTime(_offerID);
    const bool isJustBought = lastBought && *lastBought <= LocalNow() && (LocalNow() - *lastBought).Ticks < 90 * Timer::TicksPerSecond;
    return isJustBought && count > 0 ? count - 1 : count;
}

void SpecialOffersSO::Describe(TypeBuilder<SpecialOffersSO>& type) {
    type.Json<&SpecialOffersSO::_activeRewardPack>("actRew")
        .Json<&SpecialOffersSO::_boughtSpecialOfferTimeStamps>("boughtSpOfTS")
        .Json<&SpecialOffersSO::_specialOfferBoughtCounts>("spOfBoughtCount")
        .Json<&SpecialOffersSO::_specialOfferExpiredCounts>("spOfExpCount")
        .Json<&SpecialOffersSO::_shownSpecialOfferTimeStamps>("shownSpOfTS")
        .Json<&SpecialOffersSO::_lastShownSpecialOfferTime>("lastShownSpOfT");
}
static std::optional<DateTime> Find(const std::map<std::string, DataStructures::UDateTime>& times, const std::string& offerID) {
    const auto found = times.find(offerID);
    return found == times.end() ? std::nullopt : std::optional<DateTime>(found->second);
}
static int Count(const std::map<std::string, int>& counts, const std::string& offerID) {
    const auto found = counts.find(offerID);
    return found == counts.end() ? 0 : found->second;
}
SpecialOffersSO::OptionalDateTime SpecialOffersSO::TryGetSpecialOfferLastShownTime(const std::string& offerID) const {
    return Find(_shownSpecialOfferTimeStamps, offerID);
}
SpecialOffersSO::OptionalDateTime SpecialOffersSO::TryGetSpecialOfferLastBoughtTime(const std::string& offerID) const {
    return Find(_boughtSpecialOfferTimeStamps, offerID);
}
void SpecialOffersSO::RegisterSpecialOfferShown(const std::string& offerID) {
    _lastShownSpecialOfferTime = _shownSpecialOfferTimeStamps[offerID] = LocalNow();
}
void SpecialOffersSO::RegisterSpecialOfferBought(const std::string& offerID) {
    _boughtSpecialOfferTimeStamps[offerID] = LocalNow();
    ++_specialOfferBoughtCounts[offerID];
}
int SpecialOffersSO::GetNumTimesSpecialOfferBought(const std::string& offerID) const { return Count(_specialOfferBoughtCounts, offerID); }
int SpecialOffersSO::GetNumTimesSpecialOfferExpired(const std::string& offerID) const { return Count(_specialOfferExpiredCounts, offerID); }
int SpecialOffersSO::GetTotalTimesSpecialOfferBought() const {
    return std::accumulate(_specialOfferBoughtCounts.begin(), _specialOfferBoughtCounts.end(), 0,
                           [](int sum, const auto& entry) { return sum + entry.second; });
}

void SpecialOffersConfig::SharedParams::Describe(TypeBuilder<SharedParams>& type) {
    type.Json<&SharedParams::MinDelayHours>("min_delay_hrs").Json<&SharedParams::MinShowDelayHours>("min_show_delay_hrs");
}
void SpecialOffersConfig::Describe(TypeBuilder<SpecialOffersConfig>& type) {
    type.Json<&SpecialOffersConfig::SharedParameters>("shared").Json<&SpecialOffersConfig::SpecialOffersGenerators>("offerGens");
}

}  // namespace Impl
}  // namespace Orvik::SpecialOffers
