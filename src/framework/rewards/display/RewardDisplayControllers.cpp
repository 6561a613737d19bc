#include "framework/rewards/display/RewardDisplayControllers.h"

#include "engine/scene/RectTransform.h"
#include "framework/core/SceneExtensions.h"
#include "framework/rewards/display/MultiRewardInstanceDisplay.h"
#include "framework/rewards/display/RewardDefinitionDisplays.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {
namespace {

void Clean(const Ref<RectTransform>& parent) {
    ARewardDisplay::ReleaseToPool(parent);
    if (parent) Core::ExtensionMethods::TransformExtensions::DestroyChildren(*parent);
}
template <class T> T* ItemOrNull(const std::vector<std::shared_ptr<T>>& list, int index) {
    return index >= 0 && index < static_cast<int>(list.size()) ? list[static_cast<std::size_t>(index)].get() : nullptr;
}

}  // namespace

void RewardDefinitionDisplayController::Describe(TypeBuilder<RewardDefinitionDisplayController>& type) {
    type.Base<ARewardDefinitionDisplayController>()
        .Field<&RewardDefinitionDisplayController::_availableDisplays>("_availableDisplays")
        .Field<&RewardDefinitionDisplayController::parentTransform>("parentTransform");
}
void RewardDefinitionDisplayController::SetRewardDefinition(const IRewardDefinition* rewardDefinition) {
    MultiRewardDefinitionDisplay::DisplayRewardDefinition(rewardDefinition, parentTransform, _availableDisplays->Displays, 0);
}
void RewardDefinitionDisplayController::Hide() { ARewardDisplay::ReleaseToPool(parentTransform); }
void RewardDefinitionDisplayController::CleanDisplay() { Clean(parentTransform); }

void SingleRDDisplayController::Describe(TypeBuilder<SingleRDDisplayController>& type) {
    type.Base<ARewardDefinitionDisplayController>().Field<&SingleRDDisplayController::RewardDefinitionDisplay>("RewardDefinitionDisplay");
}
void SingleRDDisplayController::SetRewardDefinition(const IRewardDefinition* rewardDefinition) {
    if (!rewardDefinition || !RewardDefinitionDisplay || !RewardDefinitionDisplay->CanDisplay(*rewardDefinition)) return;
    RewardDefinitionDisplay->SetRewardDefinition(*rewardDefinition, 0);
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
void RewardInstanceDisplayController::CleanDisplay() { Clean(parentTransform); }

bool AListRewardInstanceDisplayController::TryDisplayReward(IRewardInstance* rewardInstance) {
    auto* multi = dynamic_cast<Interface::IMultiRewardInstance*>(rewardInstance);
    return multi && TryDisplayMultiReward(*multi);
}
bool AListRewardInstanceDisplayController::TryDisplayMultiReward(Interface::IMultiRewardInstance& multiReward) {
    bool isEverythingShown = true;
    for (const auto& part : multiReward.Rewards()) isEverythingShown &= TryDisplayReward(part.get());
    return isEverythingShown;
}

void RewardDisplayUpdatedAction::Describe(TypeBuilder<RewardDisplayUpdatedAction>& type) {
    type.Base<Component>()
        .Field<&RewardDisplayUpdatedAction::TargetDisplay>("TargetDisplay")
        .Field<&RewardDisplayUpdatedAction::StatePreset>("StatePreset");
}
void RewardDisplayUpdatedAction::OnWake() {
    if (TargetDisplay != TargetDisplayType::RewardDefinition)
        Ref(Get<ABaseRewardInstanceDisplay>())->OnDisplayChanged.Add({this, &RewardDisplayUpdatedAction::OnDisplayChanged});
    if (TargetDisplay != TargetDisplayType::RewardInstance)
        Ref(Get<ABaseRewardDefinitionDisplay>())->OnDisplayChanged.Add({this, &RewardDisplayUpdatedAction::OnDisplayChanged});
}

void RewardDefinitionDisplayTester::Describe(TypeBuilder<RewardDefinitionDisplayTester>& type) {
    type.Base<Component>()
        .Field<&RewardDefinitionDisplayTester::rewardDefinitions>("rewardDefinitions")
        .Callable<&RewardDefinitionDisplayTester::TestReward>("TestReward");
}
void RewardDefinitionDisplayTester::TestReward(int index) {
    if (const auto* reward = ItemOrNull(rewardDefinitions, index))
        Ref(Get<RewardDefinitionDisplayController>())->SetRewardDefinition(reward);
}
void RewardInstanceDisplayTester::Describe(TypeBuilder<RewardInstanceDisplayTester>& type) {
    type.Base<Component>()
        .Field<&RewardInstanceDisplayTester::rewardInstances>("rewardInstances")
        .Field<&RewardInstanceDisplayTester::rewardDefinitions>("rewardDefinitions")
        .Callable<&RewardInstanceDisplayTester::TestReward>("TestReward")
        .Callable<&RewardInstanceDisplayTester::TestRewardFromDefinition>("TestRewardFromDefinition");
}
void RewardInstanceDisplayTester::TestReward(int index) {
    if (auto* reward = ItemOrNull(rewardInstances, index)) Ref(Get<RewardInstanceDisplayController>())->SetRewardInstance(reward);
}
void RewardInstanceDisplayTester::TestRewardFromDefinition(int index) {
    if (auto* definition = ItemOrNull(rewardDefinitions, index))
        Ref(Get<RewardInstanceDisplayController>())->SetRewardInstance(definition->CreateReward().get());
}

}  // namespace Orvik::Rewards::Displays
