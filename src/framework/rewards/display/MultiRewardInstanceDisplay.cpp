#include "framework/rewards/display/MultiRewardInstanceDisplay.h"

#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

void MultiRewardInstanceDisplay::Describe(TypeBuilder<MultiRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>().Field<&MultiRewardInstanceDisplay::CustomParentTransform>("CustomParentTransform");
}
bool MultiRewardInstanceDisplay::DisplayRewardInstance(IRewardInstance* rewardInstance, Ref<Transform> parentContainer,
                                                       const RewardInstanceDisplayPreset::List& availableDisplays) {
    if (!rewardInstance) return false;
    auto* preset = RewardInstanceDisplayPreset::GetDisplayPresetForInstance(availableDisplays, *rewardInstance);
    const auto showContents = [&](IRewardInstanceDisplayContainer& container) {
        container.DisplayInstance(*rewardInstance, parentContainer, preset->GetDisplayPresetsForNestedDisplays(availableDisplays));
    };
    const auto setReward = [&](ARewardDisplay& display) { Cast<ABaseRewardInstanceDisplay>(&display)->SetRewardInstance(*rewardInstance); };
    return ShowReward<IRewardInstanceDisplayContainer>(preset, parentContainer, showContents, setReward);
}

bool MultiRewardInstanceDisplay::CanDisplay(IRewardInstance& rewardInstance) const {
    return dynamic_cast<MultiRewardInstance*>(&rewardInstance);
}
void MultiRewardInstanceDisplay::DisplayInstance(IRewardInstance& rewardInstance, Ref<Transform> parentTransform,
                                                 const RewardInstanceDisplayPreset::List& availableDisplays) {
    auto* multiReward = dynamic_cast<MultiRewardInstance*>(&rewardInstance);
    if (!multiReward) return;
    const Ref<Transform> parent = CustomParentTransform ? Ref<Transform>(CustomParentTransform) : parentTransform;
    for (const auto& child : multiReward->Rewards()) DisplayRewardInstance(child.get(), parent, availableDisplays);
}
void MultiRewardInstanceDisplay::ReleaseToPool() {
    ReleaseToPool(CustomParentTransform);
    ABaseRewardInstanceDisplay::ReleaseToPool();
}

}  // namespace Orvik::Rewards::Displays
