#include "framework/rewards/display/RewardDisplayControllers.h"

#include "engine/scene/RectTransform.h"
#include "framework/core/SceneExtensions.h"
#include "framework/rewards/display/MultiRewardInstanceDisplay.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {
namespace {

void RemoveChildren(const Ref<RectTransform>& parent) {
    ARewardDisplay::ReleaseToPool(parent);
    if (parent) Core::ExtensionMethods::TransformExtensions::DestroyChildren(*parent);
}
template <class T> T* ItemOrNull(const std::vector<std::shared_ptr<T>>& list, int index) {
    const bool isValidIndex = index >= 0 && index < static_cast<int>(list.size());
    return isValidIndex ? list[static_cast<std::size_t>(index)].get() : nullptr;
}

}  // namespace

void RewardDefinitionDisplayController::Describe(TypeBuilder<RewardDefinitionDisplayController>& type) {
    type.Base<ARewardDefinitionDisplayController>()
        .Field<&RewardDefinitionDisplayController::_availableDisplays>("_availableDisplays")
        .Field<&RewardDefinitionDisplayController::parentTransform>("parentTransform");
}
void RewardDefinitionDisplayController::SetRewardDefinition(const IRewardDefinition* rewardDefinition) {
    MultiRewardDefinitionDisplay::DisplayRewardDefinition(rewardDefinition, parentTransform, _availableDisplays->Displays, NoTotalWeight);
}
void RewardDefinitionDisplayController::Hide() { ARewardDisplay::ReleaseToPool(parentTransform); }
void RewardDefinitionDisplayController::CleanDisplay() { RemoveChildren(parentTransform); }

void SingleRDDisplayController::Describe(TypeBuilder<SingleRDDisplayController>& type) {
    type.Base<ARewardDefinitionDisplayController>().Field<&SingleRDDisplayController::RewardDefinitionDisplay>("RewardDefinitionDisplay");
}
void SingleRDDisplayController::SetRewardDefinition(const IRewardDefinition* rewardDefinition) {
    if (!rewardDefinition || !RewardDefinitionDisplay) return;
    if (!RewardDefinitionDisplay->CanDisplay(*rewardDefinition)) return;
    RewardDefinitionDisplay->SetRewardDefinition(*rewardDefinition, NoTotalWeight);
    RewardDefinitionDisplay->GetSceneObject().SetActive(true);
}
void SingleRDDisplayController::Hide() {
    if (RewardDefinitionDisplay) RewardDefinitionDisplay->GetSceneObject().SetActive(false);
}

void RewardInstanceDisplayController::Describe(TypeBuilder<RewardInstanceDisplayController>& type) {
    type.Base<ARewardInstanceDisplayController>()
        .Field<&RewardInstanceDisplayController::AvailableDisplays>("AvailableDisplays")
        .Field<&RewardInstanceDisplayController::parentTransform>("parentTransform");
}
void RewardInstanceDisplayController::SetRewardInstance(IRewardInstance* rewardInstance) {
    MultiRewardInstanceDisplay::DisplayRewardInstance(rewardInstance, parentTransform, AvailableDisplays->Displays);
}
void RewardInstanceDisplayController::Hide() { ARewardDisplay::ReleaseToPool(parentTransform); }
void RewardInstanceDisplayController::CleanDisplay() { RemoveChildren(parentTransform); }

bool AListRewardInstanceDisplayController::TryDisplayReward(IRewardInstance* rewardInstance) {
    auto* multiReward = dynamic_cast<Interface::IMultiRewardInstance*>(rewardInstance);
    return multiReward && TryDisplayMultiReward(*multiReward);
}
bool AListRewardInstanceDisplayController::TryDisplayMultiReward(Interface::IMultiRewardInstance& multiReward) {
    bool areAllShown = true;
    for (const auto& child : multiReward.Rewards())
        if (!TryDisplayReward(child.get())) areAllShown = false;
    return areAllShown;
}

void RewardDisplayUpdatedAction::Describe(TypeBuilder<RewardDisplayUpdatedAction>& type) {
    type.Base<Component>()
        .Field<&RewardDisplayUpdatedAction::TargetDisplay>("TargetDisplay")
        .Field<&RewardDisplayUpdatedAction::StatePreset>("StatePreset");
}
void RewardDisplayUpdatedAction::OnWake() {
    if (TargetDisplay != TargetDisplayType::RewardDefinition) {
        const Ref<ABaseRewardInstanceDisplay> instanceDisplay = Get<ABaseRewardInstanceDisplay>();
        instanceDisplay->OnDisplayChanged.Add({this, &RewardDisplayUpdatedAction::OnDisplayChanged});
    }
    if (TargetDisplay != TargetDisplayType::RewardInstance) {
        const Ref<ABaseRewardDefinitionDisplay> definitionDisplay = Get<ABaseRewardDefinitionDisplay>();
        definitionDisplay->OnDisplayChanged.Add({this, &RewardDisplayUpdatedAction::OnDisplayChanged});
    }
}

void RewardDefinitionDisplayTester::Describe(TypeBuilder<RewardDefinitionDisplayTester>& type) {
    type.Base<Component>()
        .Field<&RewardDefinitionDisplayTester::rewardDefinitions>("rewardDefinitions")
        .Callable<&RewardDefinitionDisplayTester::TestReward>("TestReward");
}
void RewardDefinitionDisplayTester::TestReward(int index) {
    const auto* definition = ItemOrNull(rewardDefinitions, index);
    if (!definition) return;
    const Ref<RewardDefinitionDisplayController> controller = Get<RewardDefinitionDisplayController>();
    controller->SetRewardDefinition(definition);
}
void RewardInstanceDisplayTester::Describe(TypeBuilder<RewardInstanceDisplayTester>& type) {
    type.Base<Component>()
        .Field<&RewardInstanceDisplayTester::rewardInstances>("rewardInstances")
        .Field<&RewardInstanceDisplayTester::rewardDefinitions>("rewardDefinitions")
        .Callable<&RewardInstanceDisplayTester::TestReward>("TestReward")
        .Callable<&RewardInstanceDisplayTester::TestRewardFromDefinition>("TestRewardFromDefinition");
}
void RewardInstanceDisplayTester::TestReward(int index) {
    auto* reward = ItemOrNull(rewardInstances, index);
    if (!reward) return;
    const Ref<RewardInstanceDisplayController> controller = Get<RewardInstanceDisplayController>();
    controller->SetRewardInstance(reward);
}
void RewardInstanceDisplayTester::TestRewardFromDefinition(int index) {
    auto* definition = ItemOrNull(rewardDefinitions, index);
    if (!definition) return;
    const Ref<RewardInstanceDisplayController> controller = Get<RewardInstanceDisplayController>();
    controller->SetRewardInstance(definition->CreateReward().get());
}

}  // namespace Orvik::Rewards::Displays
