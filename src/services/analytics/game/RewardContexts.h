#pragma once
#include <memory>
#include <optional>
#include <string_view>

namespace Orvik::Rewards::CurrencyRewards {
class ACurrencyRewardInstance;
}
namespace Kelmar::Items::_Common {
class IItemRewardInstance;
}
namespace Kelmar::Rewards {
class PurchasePrice;
}
namespace Kelmar::Run {
class RunData;
}

namespace Kelmar::Analytics {

class RewardSource {  // where a reward comes from, for analytics events
public:
    static const RewardSource Level, LevelOptionalReward, LevelCollectedBonus, DailyMission, VendorWeaponsDealer, VendorLuckyDraw,
        VendorLuckyWheel, NewOutfitWindow, Offer;
    std::string_view ToText() const { return _name; }

private:
    constexpr explicit RewardSource(std::string_view name) : _name(name) {}
    std::string_view _name;
};
inline constexpr RewardSource RewardSource::Level{"level"}, RewardSource::LevelOptionalReward{"level_optional_reward"},
    RewardSource::LevelCollectedBonus{"level_collected_bonus"}, RewardSource::DailyMission{"daily_mission"},
    RewardSource::VendorWeaponsDealer{"vendor_weapons_dealer"}, RewardSource::VendorLuckyDraw{"vendor_lucky_draw"},
    RewardSource::VendorLuckyWheel{"vendor_lucky_wheel"}, RewardSource::NewOutfitWindow{"new_outfit"}, RewardSource::Offer{"offer"};

struct GainedContext {
    std::shared_ptr<Run::RunData> RunData;  // may be null
    RewardSource Source;
    std::shared_ptr<Rewards::PurchasePrice> PurchasePrice;  // may be null
    std::optional<int> PickOrder;                           // number of earlier rewards in the same visit to a vendor
};
struct CurrencyGainedContext : GainedContext {
    const Orvik::Rewards::CurrencyRewards::ACurrencyRewardInstance& CurrencyReward;
};
struct ItemGainedContext : GainedContext {
    const Items::_Common::IItemRewardInstance& ItemReward;
};

}  // namespace Kelmar::Analytics
