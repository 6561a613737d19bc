#include "framework/rewards/display/RewardDefinitionDisplays.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Localization.h"
#include "framework/data/NumberText.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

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
    if (!ProbabilityText) return;
    std::string text = IsRandomTurnedOff ? "" : PercentageText(normalizedProbability);
    std::ranges::replace(text, '.', Localization::DecimalMark());  // some languages use a comma
    ProbabilityText->SetText(text);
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
void MultiRewardDefinitionDisplay::DisplayDefinition(const IRewardDefinition& rewardDefinition, Ref<Transform> parentTransform,
                                                     const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) {
    const auto* multiDefinition = dynamic_cast<const MultiRewardDefinition*>(&rewardDefinition);
    if (!multiDefinition) return;

    // Show the rewards that are not weighted.
    const Ref<Transform> mainParent = CustomMainTransform ? Ref<Transform>(CustomMainTransform) : parentTransform;
    std::vector<const IRewardDefinition*> weightedDefinitions;
    float weightSum = 0;
    for (const auto& child : multiDefinition->RewardDefinitions) {
        const auto* randomDefinition = dynamic_cast<const Interface::IRandomRewardDefinition*>(child.get());
        const bool isWeighted = randomDefinition && randomDefinition->RandomMode() == RandomMode::WeightedChance;
        if (!isWeighted) {
            DisplayRewardDefinition(child.get(), mainParent, availableDisplays, NoTotalWeight);
        } else if (randomDefinition->Probability() > 0) {
            weightedDefinitions.push_back(child.get());
            weightSum += randomDefinition->Probability();
        }
    }
    if (WeightedContainerToggle && !IsTemplate()) WeightedContainerToggle->SetState(!weightedDefinitions.empty());

    // The displays show the probability weight / weightSum. To include the probability of this multi reward itself, increase weightSum.
    const float ownWeight = multiDefinition->Probability();
    const bool isWeightedItself = multiDefinition->RandomMode() == RandomMode::WeightedChance && totalWeight > 0 && ownWeight > 0;
    if (UseNestedWeights && isWeightedItself) weightSum *= totalWeight / ownWeight;

    const Ref<Transform> weightedParent = CustomWeightedTransform ? Ref<Transform>(CustomWeightedTransform) : parentTransform;
    for (const IRewardDefinition* definition : weightedDefinitions) {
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
