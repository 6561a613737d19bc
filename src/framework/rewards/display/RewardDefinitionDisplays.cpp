#include "framework/rewards/display/RewardDefinitionDisplays.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Localization.h"
#include "framework/data/NumberText.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

using Interface::IRandomRewardDefinition;

static float NormalizeProbability(float probability, RandomMode randomMode, float totalWeight) {
    switch (randomMode) {
        case RandomMode::WithoutRandom:
            return 1;
        case RandomMode::PercentChance:
            return probability / 100;
        case RandomMode::ZeroToOneChance:
            return probability;
        case RandomMode::WeightedChance:
            return totalWeight > 0 ? probability / totalWeight : 1;  // totalWeight is 0 outside a multi reward
    }
    throw ArgumentRangeError("RandomMode", static_cast<int>(randomMode));
}

void RandomRewardDefinitionDisplay::Describe(TypeBuilder<RandomRewardDefinitionDisplay>& type) {
    type.Base<ABaseRewardDefinitionDisplay>()
        .Field<&RandomRewardDefinitionDisplay::ProbabilityText>("ProbabilityText")
        .Field<&RandomRewardDefinitionDisplay::ProbabilityToggle>("ProbabilityToggle");
}
std::string RandomRewardDefinitionDisplay::PercentageText(float normalizedProbability) {
    // The tolerance compensates for rounding errors: 0.00125f is slightly smaller than 0.00125, but must still become 0.13 %.
    constexpr double tolerance = 1e-3;
    const double hundredthsOfPercent = std::round(normalizedProbability * 1e4 + tolerance);
    return Utils::FormatHelper::FormatLargeNumber(hundredthsOfPercent / 100) + " %";
}
static std::string LocalizedPercentageText(float normalizedProbability) {
    std::string text = RandomRewardDefinitionDisplay::PercentageText(normalizedProbability);
    std::ranges::replace(text, '.', Localization::DecimalMark());  // some languages use a comma
    return text;
}
bool RandomRewardDefinitionDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const ARandomRewardDefinition*>(&rewardDefinition);
}
void RandomRewardDefinitionDisplay::DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) {
    const auto* randomDefinition = dynamic_cast<const ARandomRewardDefinition*>(&rewardDefinition);
    if (!randomDefinition) return;

    const float normalizedProbability = NormalizeProbability(randomDefinition->Probability(), randomDefinition->RandomMode(), totalWeight);
    IsRandomTurnedOff = randomDefinition->RandomMode() == RandomMode::WithoutRandom;
    SetNormalizedProbability(normalizedProbability);

    // Hide the probability if the random mode is WithoutRandom.
    if (ProbabilityToggle) ProbabilityToggle->SetState(!IsRandomTurnedOff);
    if (ProbabilityText) ProbabilityText->SetText(IsRandomTurnedOff ? "" : LocalizedPercentageText(normalizedProbability));
}

void RandomAmountRewardDefinitionDisplay::Describe(TypeBuilder<RandomAmountRewardDefinitionDisplay>& type) {
    type.Base<RandomRewardDefinitionDisplay>().Field<&RandomAmountRewardDefinitionDisplay::Display>("Display");
}
bool RandomAmountRewardDefinitionDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const ARandomAmountRewardDefinition*>(&rewardDefinition);
}
void RandomAmountRewardDefinitionDisplay::DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) {
    RandomRewardDefinitionDisplay::DisplayRewardDefinition(rewardDefinition, totalWeight);
    const auto* amountDefinition = dynamic_cast<const ABaseRandomAmountRewardDefinition*>(&rewardDefinition);
    if (!amountDefinition) return;
    if (amountDefinition->RandomAmountMode == RandomAmountMode::One)
        Display.UpdateDisplay(1);
    else
        Display.UpdateDisplay(static_cast<float>(amountDefinition->Min), static_cast<float>(amountDefinition->Max));
}

// ---- Multi rewards

void MultiRewardDefinitionDisplay::Describe(TypeBuilder<MultiRewardDefinitionDisplay>& type) {
    type.Base<RandomAmountRewardDefinitionDisplay>()
        .Field<&MultiRewardDefinitionDisplay::CustomMainTransform>("CustomMainTransform")
        .Field<&MultiRewardDefinitionDisplay::CustomWeightedTransform>("CustomWeightedTransform")
        .Field<&MultiRewardDefinitionDisplay::WeightedContainerToggle>("WeightedContainerToggle")
        .Field<&MultiRewardDefinitionDisplay::UseNestedWeights>("UseNestedWeights")
        .Field<&MultiRewardDefinitionDisplay::WeightedDivider>("WeightedDivider");
}
bool MultiRewardDefinitionDisplay::DisplayRewardDefinition(const IRewardDefinition* rewardDefinition, Ref<Transform> parentContainer,
                                                           const RewardDefinitionDisplayPreset::List& availableDisplays,
                                                           float totalWeight) {
    if (!rewardDefinition) return false;
    auto* preset = RewardDefinitionDisplayPreset::GetDisplayPresetForDefinition(availableDisplays, *rewardDefinition);
    const auto showContents = [&](IRewardDefinitionDisplayContainer& container) {
        container.DisplayDefinition(*rewardDefinition, parentContainer, preset->GetDisplayPresetsForNestedDisplays(availableDisplays),
                                    totalWeight);
    };
    const auto setReward = [&](ARewardDisplay& display) {
        Cast<ABaseRewardDefinitionDisplay>(&display)->SetRewardDefinition(*rewardDefinition, totalWeight);
    };
    return ShowReward<IRewardDefinitionDisplayContainer>(preset, parentContainer, showContents, setReward);
}

bool MultiRewardDefinitionDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const MultiRewardDefinition*>(&rewardDefinition);
}
// Returns null if the probability of the definition is not a weight.
static const IRandomRewardDefinition* CastToWeighted(const IRewardDefinition* definition) {
    const auto* randomDefinition = dynamic_cast<const IRandomRewardDefinition*>(definition);
    const bool isWeighted = randomDefinition && randomDefinition->RandomMode() == RandomMode::WeightedChance;
    return isWeighted ? randomDefinition : nullptr;
}
// The probability of a weighted multi reward is weight / totalWeight. Returns its inverse, or 1 if the multi reward is not weighted.
static float GetInverseProbability(const MultiRewardDefinition& multiDefinition, float totalWeight) {
    const float weight = multiDefinition.Probability();
    const bool isWeighted = multiDefinition.RandomMode() == RandomMode::WeightedChance && totalWeight > 0 && weight > 0;
    return isWeighted ? totalWeight / weight : 1;
}
void MultiRewardDefinitionDisplay::DisplayDefinition(const IRewardDefinition& rewardDefinition, Ref<Transform> parentTransform,
                                                     const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) {
    const auto* multiDefinition = dynamic_cast<const MultiRewardDefinition*>(&rewardDefinition);
    if (!multiDefinition) return;

    // Show the rewards that are not weighted, and collect the others.
    const Ref<Transform> mainParent = CustomMainTransform ? Ref<Transform>(CustomMainTransform) : parentTransform;
    std::vector<const IRandomRewardDefinition*> weightedDefinitions;
    for (const auto& child : multiDefinition->RewardDefinitions) {
        const IRandomRewardDefinition* weightedChild = CastToWeighted(child.get());
        if (!weightedChild)
            DisplayRewardDefinition(child.get(), mainParent, availableDisplays, NoTotalWeight);
        else if (weightedChild->Probability() > 0)
            weightedDefinitions.push_back(weightedChild);
    }
    if (WeightedContainerToggle && !IsTemplate()) WeightedContainerToggle->SetState(!weightedDefinitions.empty());

    // Each display shows the probability weight / weightSum. UseNestedWeights multiplies it by the probability of the multi reward.
    float weightSum = 0;
    for (const IRandomRewardDefinition* definition : weightedDefinitions) weightSum += definition->Probability();
    if (UseNestedWeights) weightSum *= GetInverseProbability(*multiDefinition, totalWeight);

    // Show the weighted rewards, with dividers between them.
    const Ref<Transform> weightedParent = CustomWeightedTransform ? Ref<Transform>(CustomWeightedTransform) : parentTransform;
    for (const IRandomRewardDefinition* definition : weightedDefinitions) {
        if (definition != weightedDefinitions.front()) AddDivider(weightedParent);
        DisplayRewardDefinition(definition, weightedParent, availableDisplays, weightSum);
    }
}
void MultiRewardDefinitionDisplay::AddDivider(Ref<Transform> parentContainer) {
    if (!WeightedDivider) return;
    SceneObject* divider = Instantiate(WeightedDivider, parentContainer);
    // ReleaseToPool() destroys the dividers in this list. It is never called for a template, so a template must not collect them.
    if (!IsTemplate()) _dividers.push_back(divider);
}
void MultiRewardDefinitionDisplay::ReleaseToPool() {
    for (const auto& divider : _dividers) Destroy(divider);
    _dividers.clear();
    ReleaseToPool(CustomMainTransform);
    ReleaseToPool(CustomWeightedTransform);
    RandomAmountRewardDefinitionDisplay::ReleaseToPool();
}

}  // namespace Orvik::Rewards::Displays
