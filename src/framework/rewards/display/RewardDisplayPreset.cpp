#include "framework/rewards/display/RewardDisplayPreset.h"

#include "engine/scene/Instantiate.h"
#include "framework/rewards/display/RewardDisplaysPool.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

// ---- Displays

void ARewardDisplay::ReleaseToPool() {
    if (auto* pool = Core::AGame::Service<RewardDisplaysPool>())
        pool->ReleaseDisplay(*this);
    else
        Destroy(&GetSceneObject());
}
void ARewardDisplay::ReleaseToPool(Ref<Transform> parentTransform) {
    if (!parentTransform) return;
    for (int i = parentTransform->ChildCount() - 1; i >= 0; --i)
        if (auto* display = parentTransform->Child(i).Get<ARewardDisplay>()) display->ReleaseToPool();
}

// ---- Presets

void ARewardDisplayPreset::Describe(TypeBuilder<ARewardDisplayPreset>& type) {
    type.Base<DataAsset>()
        .Field<&ARewardDisplayPreset::_displayTemplate>("_displayTemplate")
        .Field<&ARewardDisplayPreset::DisplayListModification>("DisplayListModification")
        .Field<&ARewardDisplayPreset::Pooled>("Pooled")
        .Field<&ARewardDisplayPreset::InitInstances>("InitInstances")
        .Field<&ARewardDisplayPreset::MaxPoolSize>("MaxPoolSize");
}
ARewardDisplay* ARewardDisplayPreset::GetDisplayInTemplate() const {
    return _displayTemplate ? _displayTemplate->Get<ARewardDisplay>() : nullptr;
}
ARewardDisplay& ARewardDisplayPreset::GetDisplay(Ref<Transform> parentTransform, bool worldPositionStays) {
    auto* pool = Pooled ? Core::AGame::Service<RewardDisplaysPool>() : nullptr;
    if (!pool) return InstantiateDisplay(parentTransform, worldPositionStays);
    return pool->GetDisplay(*this, parentTransform, worldPositionStays);
}
ARewardDisplay& ARewardDisplayPreset::InstantiateDisplay(Ref<Transform> parentTransform, bool worldPositionStays) {
    const SceneObject* displayObject = Instantiate(_displayTemplate, parentTransform, worldPositionStays);
    const Ref<ARewardDisplay> display = displayObject->Get<ARewardDisplay>();
    display->Preset = this;
    return *display;
}

bool RewardDefinitionDisplayPreset::CanDisplayRewardDefinition(const IRewardDefinition& rewardDefinition) const {
    const auto* display = Cast<ABaseRewardDefinitionDisplay>(GetDisplayInTemplate());
    return display && display->CanDisplay(rewardDefinition);
}
RewardDefinitionDisplayPreset* RewardDefinitionDisplayPreset::GetDisplayPresetForDefinition(const List& displayPresets,
                                                                                            const IRewardDefinition& rewardDefinition) {
    for (const auto& preset : displayPresets)
        if (preset && preset->CanDisplayRewardDefinition(rewardDefinition)) return preset.Get();
    return nullptr;
}
bool RewardInstanceDisplayPreset::CanDisplayRewardInstance(IRewardInstance& rewardInstance) const {
    const auto* display = Cast<ABaseRewardInstanceDisplay>(GetDisplayInTemplate());
    return display && display->CanDisplay(rewardInstance);
}
RewardInstanceDisplayPreset* RewardInstanceDisplayPreset::GetDisplayPresetForInstance(const List& displayPresets,
                                                                                      IRewardInstance& rewardInstance) {
    for (const auto& preset : displayPresets)
        if (preset && preset->CanDisplayRewardInstance(rewardInstance)) return preset.Get();
    return nullptr;
}

// ---- Lists

void AvailableRewardDefinitionDisplays::Describe(TypeBuilder<AvailableRewardDefinitionDisplays>& type) {
    type.Base<DataAsset>().Field<&AvailableRewardDefinitionDisplays::Displays>("Displays");
}
RewardDefinitionDisplayPreset* AvailableRewardDefinitionDisplays::GetDisplayPresetForDefinition(
    const IRewardDefinition& rewardDefinition) const {
    return RewardDefinitionDisplayPreset::GetDisplayPresetForDefinition(Displays, rewardDefinition);
}
ABaseRewardDefinitionDisplay* AvailableRewardDefinitionDisplays::GetDisplayForDefinition(const IRewardDefinition& rewardDefinition) const {
    auto* preset = GetDisplayPresetForDefinition(rewardDefinition);
    return preset ? Cast<ABaseRewardDefinitionDisplay>(&preset->GetDisplay({})) : nullptr;
}
void AvailableRewardInstanceDisplays::Describe(TypeBuilder<AvailableRewardInstanceDisplays>& type) {
    type.Base<DataAsset>().Field<&AvailableRewardInstanceDisplays::Displays>("Displays");
}
RewardInstanceDisplayPreset* AvailableRewardInstanceDisplays::GetDisplayPresetForInstance(IRewardInstance& rewardInstance) const {
    return RewardInstanceDisplayPreset::GetDisplayPresetForInstance(Displays, rewardInstance);
}
ABaseRewardInstanceDisplay* AvailableRewardInstanceDisplays::GetDisplayForInstance(IRewardInstance& rewardInstance) const {
    auto* preset = GetDisplayPresetForInstance(rewardInstance);
    return preset ? Cast<ABaseRewardInstanceDisplay>(&preset->GetDisplay({})) : nullptr;
}

}  // namespace Orvik::Rewards::Displays
