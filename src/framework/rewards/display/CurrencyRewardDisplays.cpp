#include "framework/rewards/display/CurrencyRewardDisplays.h"

#include <climits>

#include "engine/scene/Transform.h"
#include "framework/currency/view/CurrencyDisplay.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {
using namespace CurrencyRewards;

void CurrencyRewardDefinitionDisplay::Describe(TypeBuilder<CurrencyRewardDefinitionDisplay>& type) {
    type.Base<RandomRewardDefinitionDisplay>()
        .Field<&CurrencyRewardDefinitionDisplay::CurrencyDisplay>("CurrencyDisplay")
        .Field<&CurrencyRewardDefinitionDisplay::CurrencyValueDisplay>("CurrencyValueDisplay")
        .Field<&CurrencyRewardDefinitionDisplay::RandomAmountDisplay>("RandomAmountDisplay");
}
bool CurrencyRewardDefinitionDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const ACurrencyRewardDefinition*>(&rewardDefinition);
}
void CurrencyRewardDefinitionDisplay::DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) {
    if (const auto* currencyDefinition = dynamic_cast<const ACurrencyRewardDefinition*>(&rewardDefinition))
        DisplayAmount(*currencyDefinition);
    RandomRewardDefinitionDisplay::DisplayRewardDefinition(rewardDefinition, totalWeight);
}
void CurrencyRewardDefinitionDisplay::DisplayAmount(const ACurrencyRewardDefinition& rewardDefinition) {
    if (!CurrencyDisplay) return;

    const ICurrencyAmount::Ptr amount = rewardDefinition.CompareCurrencyAmount();
    if (CurrencyValueDisplay) CurrencyValueDisplay->SetAmount(*amount);
    CurrencyDisplay->SetAmount(*amount);
    DisplayAmountRange(rewardDefinition);
}
void CurrencyRewardDefinitionDisplay::DisplayAmountRange(const ACurrencyRewardDefinition& rewardDefinition) {
    if (const auto* fixedInt = dynamic_cast<const CurrencyIntRewardDefinition*>(&rewardDefinition))
        RandomAmountDisplay.UpdateDisplay(fixedInt->Value());
    else if (const auto* fixedDouble = dynamic_cast<const CurrencyDoubleRewardDefinition*>(&rewardDefinition))
        RandomAmountDisplay.UpdateDisplay(fixedDouble->Value());
    else if (const auto* randomDouble = dynamic_cast<const RandomCurrencyDoubleRewardDefinition*>(&rewardDefinition))
        RandomAmountDisplay.UpdateDisplay(randomDouble->GetMin(), randomDouble->GetMax());
    else if (const auto* randomInt = dynamic_cast<const RandomCurrencyIntRewardDefinition*>(&rewardDefinition))
        RandomAmountDisplay.UpdateDisplay(randomInt->GetMin(), randomInt->GetMax());
    else
        throw ArgumentRangeError("rewardDefinition", "unsupported type of currency reward");
}

void CurrencyRewardDefinitionDisplayPreset::Describe(TypeBuilder<CurrencyRewardDefinitionDisplayPreset>& type) {
    type.Base<RewardDefinitionDisplayPreset>()
        .Field<&CurrencyRewardDefinitionDisplayPreset::FilterMode>("FilterMode")
        .Field<&CurrencyRewardDefinitionDisplayPreset::Currencies>("Currencies");
}
bool CurrencyRewardDefinitionDisplayPreset::CanDisplayRewardDefinition(const IRewardDefinition& rewardDefinition) const {
    const auto* currencyReward = dynamic_cast<const ACurrencyRewardDefinition*>(&rewardDefinition);
    const bool isListed = currencyReward && std::ranges::find(Currencies, currencyReward->CurrencyDefinition()) != Currencies.end();
    if (FilterMode == CurrencyFilterMode::Whitelist && !isListed) return false;
    if (FilterMode == CurrencyFilterMode::Blacklist && isListed) return false;
    return RewardDefinitionDisplayPreset::CanDisplayRewardDefinition(rewardDefinition);
}
bool RandomMultiCurrencyRewDefDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const RandomMultiCurrencyRewardDefinition*>(&rewardDefinition);
}

void CurrencyRewardInstanceDisplay::Describe(TypeBuilder<CurrencyRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>()
        .Field<&CurrencyRewardInstanceDisplay::CurrencyDefinitionDisplay>("CurrencyDefinitionDisplay")
        .Field<&CurrencyRewardInstanceDisplay::CurrencyDisplay>("CurrencyDisplay");
}
bool CurrencyRewardInstanceDisplay::CanDisplay(IRewardInstance& rewardInstance) const {
    return dynamic_cast<ACurrencyRewardInstance*>(&rewardInstance);
}
void CurrencyRewardInstanceDisplay::DisplayRewardInstance(IRewardInstance& rewardInstance) {
    const auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(&rewardInstance);
    if (!currencyReward) return;
    const ICurrencyAmount::Ptr amount = currencyReward->CurrencyAmount();
    if (CurrencyDefinitionDisplay) CurrencyDefinitionDisplay->SetCurrencyDefinition(amount->CurrencyDefinition());
    if (CurrencyDisplay) CurrencyDisplay->SetAmount(*amount);
}

// ---- CurrencyRIDisplayController

void CurrencyRIDisplayController::CurrencyRewardInstanceDisplays::Describe(TypeBuilder<CurrencyRewardInstanceDisplays>& type) {
    type.Field<&CurrencyRewardInstanceDisplays::RootTransform>("RootTransform")
        .Field<&CurrencyRewardInstanceDisplays::CurrencyDisplay>("CurrencyDisplay")
        .Field<&CurrencyRewardInstanceDisplays::CurrencyDefinitionDisplay>("CurrencyDefinitionDisplay")
        .Field<&CurrencyRewardInstanceDisplays::CurrencyValueDisplay>("CurrencyValueDisplay")
        .Field<&CurrencyRewardInstanceDisplays::VisibilityToggle>("VisibilityToggle");
}
void CurrencyRIDisplayController::CurrencyRewardInstanceDisplays::SetVisibility(bool visible) const {
    if (VisibilityToggle) VisibilityToggle->SetState(visible);
}
void CurrencyRIDisplayController::CurrencyRewardInstanceDisplays::SetCurrencyAmount(const ICurrencyAmount& currencyAmount) const {
    for (const auto& display : {CurrencyDisplay, CurrencyDefinitionDisplay, CurrencyValueDisplay})
        if (display) display->SetAmount(currencyAmount);
}
void CurrencyRIDisplayController::CurrencyRewardInstanceDisplays::SetAsLastSibling() const {
    if (RootTransform) RootTransform->SetSiblingIndex(INT_MAX);
}

void CurrencyRIDisplayController::Describe(TypeBuilder<CurrencyRIDisplayController>& type) {
    type.Base<AListRewardInstanceDisplayController>().Field<&CurrencyRIDisplayController::RewardDisplays>("RewardDisplays");
}
void CurrencyRIDisplayController::SetRewardInstance(IRewardInstance* rewardInstance) {
    GetSceneObject().SetActive(true);
    CurrencyDisplayIndex = 0;
    TryDisplayReward(rewardInstance);
    for (std::size_t i = CurrencyDisplayIndex; i < RewardDisplays.size(); ++i) RewardDisplays[i].SetVisibility(false);
}
void CurrencyRIDisplayController::Hide() { GetSceneObject().SetActive(false); }
bool CurrencyRIDisplayController::TryDisplayReward(IRewardInstance* rewardInstance) {
    if (const auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(rewardInstance))
        return DisplayCurrencyReward(*currencyReward->CurrencyAmount());
    return AListRewardInstanceDisplayController::TryDisplayReward(rewardInstance);
}
bool CurrencyRIDisplayController::DisplayCurrencyReward(const ICurrencyAmount& currencyAmount) {
    if (CurrencyDisplayIndex >= RewardDisplays.size()) return false;
    const CurrencyRewardInstanceDisplays& display = RewardDisplays[CurrencyDisplayIndex];
    ++CurrencyDisplayIndex;
    display.SetCurrencyAmount(currencyAmount);
    display.SetVisibility(true);
    display.SetAsLastSibling();
    return true;
}

}  // namespace Orvik::Rewards::Displays
