#pragma once
#include "framework/rewards/model/Reward.h"

namespace Orvik::Rewards {

namespace Interface {
class IRewardClaimer {
public:
    using Ptr = std::shared_ptr<IRewardClaimer>;
    virtual ~IRewardClaimer() = default;
    // Returns true if this claimer can give the whole reward to the player. Does not check whether the reward is already claimed.
    virtual bool IsFullyClaimable(IRewardInstance* reward) = 0;
    // Gives an unclaimed reward to the player. Returns false if the reward, or a part of it, was not claimed.
    virtual bool TryClaim(IRewardInstance* reward) = 0;
};
}  // namespace Interface
using Interface::IRewardClaimer;

// Lets several claimers try to claim a reward, one after the other. If no claimer accepts a multi reward or an offer as a whole, the
// rewards inside are claimed one by one.
class MultiRewardClaimer : public IRewardClaimer {
public:
    explicit MultiRewardClaimer(std::vector<Ptr> claimers = {}) : RewardClaimers(std::move(claimers)) {}
    bool IsFullyClaimable(IRewardInstance* reward) override;
    bool TryClaim(IRewardInstance* reward) override;

    std::vector<Ptr> RewardClaimers;

private:
    bool TryClaimContents(IRewardInstance& reward);
    bool TryClaimChildren(Interface::IMultiRewardInstance& multiReward);
};

}  // namespace Orvik::Rewards
