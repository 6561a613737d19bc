#pragma once
#include "framework/rewards/model/Reward.h"

namespace Orvik::Rewards {

namespace Interface {
class IRewardClaimer {
public:
    using Ptr = std::shared_ptr<IRewardClaimer>;
    virtual ~IRewardClaimer() = default;
    virtual bool IsFullyClaimable(IRewardInstance* reward) = 0;  // whether it is one for this claimer, claimed before or not
    virtual bool TryClaim(IRewardInstance* reward) = 0;          // false: not for this claimer, or claimed before
};
}  // namespace Interface
using Interface::IRewardClaimer;

// Offers a reward to its claimers in order; the first that takes it ends the search. Takes apart what holds others: of a multi reward
// each part is claimed for itself, and one that nobody takes leaves the whole unclaimed for another try.
class MultiRewardClaimer : public IRewardClaimer {
public:
    explicit MultiRewardClaimer(std::vector<Ptr> claimers = {}) : RewardClaimers(std::move(claimers)) {}
    bool IsFullyClaimable(IRewardInstance* reward) override;
    bool TryClaim(IRewardInstance* reward) override;

    std::vector<Ptr> RewardClaimers;
};

}  // namespace Orvik::Rewards
