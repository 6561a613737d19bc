#include "framework/rewards/model/RewardClaimer.h"

#include <algorithm>

namespace Orvik::Rewards {

using Interface::IMultiRewardInstance;
using Interface::IRewardInstanceHolder;

bool MultiRewardClaimer::IsFullyClaimable(IRewardInstance* reward) {
    if (!reward) return false;
    if (dynamic_cast<EmptyRewardInstance*>(reward)) return true;
    for (const Ptr& claimer : RewardClaimers)
        if (claimer->IsFullyClaimable(reward)) return true;
    if (auto* multi = dynamic_cast<IMultiRewardInstance*>(reward))
        return std::all_of(multi->Rewards().begin(), multi->Rewards().end(),
                           [&](const auto& child) { return IsFullyClaimable(child.get()); });
    const auto* holder = dynamic_cast<IRewardInstanceHolder*>(reward);
    return holder && IsFullyClaimable(holder->RewardInstance().get());
}
bool MultiRewardClaimer::TryClaim(IRewardInstance* reward) {
    if (!reward) return false;
    if (dynamic_cast<EmptyRewardInstance*>(reward)) {
        reward->SetIsClaimed(true);
        return true;
    }
    for (const Ptr& claimer : RewardClaimers)
        if (claimer->TryClaim(reward)) return true;
    if (auto* multi = dynamic_cast<IMultiRewardInstance*>(reward)) {
        bool isEverythingClaimed = true;
        for (const auto& child : multi->Rewards())
            if (child && !child->IsClaimed()) isEverythingClaimed = TryClaim(child.get()) && isEverythingClaimed;
        reward->SetIsClaimed(isEverythingClaimed);
        return isEverythingClaimed;
    }
    const auto* holder = dynamic_cast<IRewardInstanceHolder*>(reward);
    if (!holder || !TryClaim(holder->RewardInstance().get())) return false;
    reward->SetIsClaimed(true);
    return true;
}

}  // namespace Orvik::Rewards
