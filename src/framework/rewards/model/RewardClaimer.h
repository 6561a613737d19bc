#pragma once
#include "framework/rewards/model/Reward.h"

namespace Orvik::Rewards {

namespace Interface {
class IRewardClaimer {
public:
    using Ptr = std::shared_ptr<IRewardClaimer>;
    virtual ~IRewardClaimer() = default;
    virtual bool IsFullyClaimable(IRewardInstance* reward) = 0;  // whether this claimer can give the whole reward; ignores IsClaimed()
    virtual bool TryClaim(IRewardInstance* reward) = 0;          // returns false if the reward is not supported or already claimed
};
}  // namespace Interface
using Interface::IRewardClaimer;

// Passes a reward to its claimers in order until one of them claims it. If none does, the contents of a multi reward or an offer are
// claimed one by one. A multi reward is claimed once all its contents are. A later call tries the remaining contents and returns true if
// there are none.
class MultiRewardClaimer : public IRewardClaimer {
public:
    explicit MultiRewardClaimer(std::vector<Ptr> claimers = {}) : RewardClaimers(std::move(claimers)) {}
    bool IsFullyClaimable(IRewardInstance* reward) override;
    bool TryClaim(IRewardInstance* reward) override;

    std::vector<Ptr> RewardClaimers;
};

}  // namespace Orvik::Rewards
