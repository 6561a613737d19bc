#include "framework/rewards/model/RewardClaimer.h"

#include <algorithm>

namespace Orvik::Rewards {

using Interface::IMultiRewardInstance;
using Interface::IRewardInstanceHolder;

bool MultiRewardClaimer::IsFullyClaimable(IRewardInstance* reward) {
    if (!reward) return false;
    if (dynamic_cast<EmptyRewardInstance*>(reward)) return true;

    // Check whether a single claimer accepts the whole reward.
    for (const Ptr& claimer : RewardClaimers)
        if (claimer->IsFullyClaimable(reward)) return true;

    // Otherwise, everything inside a multi reward has to be claimable.
    if (auto* multiReward = dynamic_cast<IMultiRewardInstance*>(reward))
        return std::ranges::all_of(multiReward->Rewards(), [&](const auto& child) { return IsFullyClaimable(child.get()); });

    // An offer, which contains one reward, can be claimed if the reward inside can be claimed.
    const auto* rewardHolder = dynamic_cast<IRewardInstanceHolder*>(reward);
    return rewardHolder && IsFullyClaimable(rewardHolder->RewardInstance().get());
}
// Claims the rewards inside a multi reward one by one. Rewards that fail stay unclaimed, and can be claimed by a later call.
bool MultiRewardClaimer::TryClaimChildren(IMultiRewardInstance& multiReward) {
    bool areAllClaimed = true;
    for (const auto& child : multiReward.Rewards()) {
        if (!child || child->IsClaimed()) continue;
        if (!TryClaim(child.get())) areAllClaimed = false;
    }
    return areAllClaimed;
}
bool MultiRewardClaimer::TryClaim(IRewardInstance* reward) {
    if (!reward) return false;
    if (dynamic_cast<EmptyRewardInstance*>(reward)) {
        reward->SetIsClaimed(true);
        return true;
    }

    for (const Ptr& claimer : RewardClaimers)
        if (claimer->TryClaim(reward)) return true;
    return TryClaimContents(*reward);
}
bool MultiRewardClaimer::TryClaimContents(IRewardInstance& reward) {
    if (auto* multiReward = dynamic_cast<IMultiRewardInstance*>(&reward)) {
        const bool areAllClaimed = TryClaimChildren(*multiReward);
        reward.SetIsClaimed(areAllClaimed);
        return areAllClaimed;
    }

    if (const auto* rewardHolder = dynamic_cast<IRewardInstanceHolder*>(&reward)) {  // for example, an offer
        const bool isClaimed = TryClaim(rewardHolder->RewardInstance().get());
        if (isClaimed) reward.SetIsClaimed(true);
        return isClaimed;
    }
    return false;
}

}  // namespace Orvik::Rewards
