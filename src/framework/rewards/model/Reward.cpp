#include "framework/rewards/model/Reward.h"

using namespace Engine;

namespace Orvik::Rewards {

using Interface::IMultiRewardInstance;
using Interface::IRewardInstanceHolder;

bool Comparing::RewardComparer::Equals(const IRewardInstance* a, const IRewardInstance* b) {
    const auto* comparableA = dynamic_cast<const IRewardComparable*>(a);
    const auto* comparableB = dynamic_cast<const IRewardComparable*>(b);
    return comparableA && comparableB ? comparableA->RewardEquals(*comparableB) : a == b;
}

void ARewardInstance::Describe(TypeBuilder<ARewardInstance>& type) {
    type.Base<IRewardInstance>().Field<&ARewardInstance::_isClaimed>("_isClaimed").Json<&ARewardInstance::_isClaimed>("clmd");
}
void MultiRewardInstance::Describe(TypeBuilder<MultiRewardInstance>& type) {
    type.Base<ARewardInstance>()
        .JsonName("multiRew")
        .Field<&MultiRewardInstance::_rewards>("_rewards")
        .Json<&MultiRewardInstance::_rewards>("rews");
}
IRewardInstance::Ptr MultiRewardInstance::GetCopy() const {
    auto copy = std::make_shared<MultiRewardInstance>(GetFlattenCopy());
    copy->SetIsClaimed(IsClaimed());
    return copy;
}
std::vector<IRewardInstance::Ptr> MultiRewardInstance::GetFlattenCopy() const { return RewardUtils::GetRewardsCopy(_rewards); }
void EmptyRewardInstance::Describe(TypeBuilder<EmptyRewardInstance>& type) { type.Base<ARewardInstance>().JsonName("EmptyRew"); }

std::vector<IRewardInstance::Ptr> RewardUtils::GetRewardsCopy(const std::vector<IRewardInstance::Ptr>& source) {
    std::vector<IRewardInstance::Ptr> copies;
    for (const auto& reward : source) copies.push_back(reward->GetCopy());
    return copies;
}
void RewardUtils::ResetClaimedState(IRewardInstance& reward) {
    if (auto* multiReward = dynamic_cast<IMultiRewardInstance*>(&reward))
        for (const auto& child : multiReward->Rewards()) ResetClaimedState(*child);
    reward.SetIsClaimed(false);
}
std::vector<IRewardInstance::Ptr> RewardUtils::FlattenRewardInstanceToList(const IRewardInstance::Ptr& reward) {
    if (!reward) return {};

    // Replace an offer by the reward that it holds.
    if (const auto* holder = dynamic_cast<const IRewardInstanceHolder*>(reward.get()))
        return FlattenRewardInstanceToList(holder->RewardInstance());

    auto* multiReward = dynamic_cast<IMultiRewardInstance*>(reward.get());
    if (!multiReward) return {reward};

    // Replace a multi reward by the rewards inside, which may be multi rewards as well.
    std::vector<IRewardInstance::Ptr> flatRewards;
    for (const auto& child : multiReward->Rewards())
        for (auto& flatReward : FlattenRewardInstanceToList(child)) flatRewards.push_back(std::move(flatReward));
    return flatRewards;
}
IRewardInstance::Ptr RewardUtils::FlattenRewardInstance(const IRewardInstance::Ptr& reward) {
    std::vector<IRewardInstance::Ptr> flatRewards = FlattenRewardInstanceToList(reward);
    if (flatRewards.empty()) return std::make_shared<EmptyRewardInstance>();
    if (flatRewards.size() == 1) return flatRewards.front();
    return std::make_shared<MultiRewardInstance>(std::move(flatRewards));
}

}  // namespace Orvik::Rewards
