#include "framework/rewards/display/RewardDefinitionDisplays.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Localization.h"
#include "framework/data/NumberText.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

// Converts a probability to the range from 0 to 1.
static float Normalize(float probability, RandomMode randomMode, float totalWeight) {
    switch (randomMode) {
        case RandomMode::WithoutRandom:
            return 1;
        case RandomMode::PercentChance:
            return probability / 100;
        case RandomMode::ZeroToOneChance:
            return probability;
        case RandomMode::WeightedChance:
            return totalWeight > 0 ? probability / totalWeight : 1;  // without a group there are no other weights
    }
    throw ArgumentRangeError("RandomMode", static_cast<int>(randomMode));
}

void RandomRewardDefinitionDisplay::Describe(TypeBuilder<RandomRewardDefinitionDisplay>& type) {
    type.Base<ABaseRewardDefinitionDisplay>()
        .Field<&RandomRewardDefinitionDisplay::ProbabilityText>("ProbabilityText")
        .Field<&RandomRewardDefinitionDisplay::ProbabilityToggle>("ProbabilityToggle");
}
std::string RandomRewardDefinitionDisplay::PercentageText(float normalizedProbability) {
    const double hundredths = std::round(normalizedProbability * 1e4 + 1e-3);  // 1e-3: a half rounds up even if the float is slightly below
    return Utils::FormatHelper::FormatLargeNumber(hundredths / 100) + " %";
}
bool RandomRewardDefinitionDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const ARandomRewardDefinition*>(&rewardDefinition);
}
void RandomRewardDefinitionDisplay::DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) {
    const auto* random = dynamic_cast<const ARandomRewardDefinition*>(&rewardDefinition);
    if (!random) return;
    const float normalized = Normalize(random->Probability(), random->RandomMode(), totalWeight);
    IsRandomTurnedOff = random->RandomMode() == RandomMode::WithoutRandom;
    SetNormalizedProbability(normalized);
    if (ProbabilityToggle) ProbabilityToggle->SetState(!IsRandomTurnedOff);
    if (!ProbabilityText) return;
    std::string text = IsRandomTurnedOff ? "" : PercentageText(normalized);
    std::ranges::replace(text, '.', Localization::DecimalMark());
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
    const auto* amount = dynamic_cast<const ABaseRandomAmountRewardDefinition*>(&rewardDefinition);
    if (!amount) return;
    if (amount->RandomAmountMode == RandomAmountMode::One)
        Display.UpdateDisplay(1);
    else
        Display.UpdateDisplay(static_cast<float>(amount->Min), static_cast<float>(amount->Max));
}

// ---- Several together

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
    return ShowReward<IRewardDefinitionDisplayContainer>(
        preset, parentContainer,
        [&](auto& container) {
            container.DisplayDefinition(*rewardDefinition, parentContainer, preset->GetDisplayPresetsForNestedDisplays(availableDisplays),
                                        totalWeight);
        },
        [&](ARewardDisplay& display) {
            Cast<ABaseRewardDefinitionDisplay>(&display)->SetRewardDefinition(*rewardDefinition, totalWeight);
        });
}

bool MultiRewardDefinitionDisplay::CanDisplay(const IRewardDefinition& rewardDefinition) const {
    return dynamic_cast<const MultiRewardDefinition*>(&rewardDefinition);
}
void MultiRewardDefinitionDisplay::DisplayDefinition(const IRewardDefinition& rewardDefinition, Ref<Transform> parentTransform,
                                                     const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) {
    const auto* multi = dynamic_cast<const MultiRewardDefinition*>(&rewardDefinition);
    if (!multi) return;

    // Show the rewards with a probability of their own and collect the weighted ones.
    const Ref<Transform> mainParent = CustomMainTransform ? Ref<Transform>(CustomMainTransform) : parentTransform;
    std::vector<const IRewardDefinition*> weighted;
    float weightSum = 0;
    for (const auto& part : multi->RewardDefinitions) {
        const auto* random = dynamic_cast<const Interface::IRandomRewardDefinition*>(part.get());
        if (!random || random->RandomMode() != RandomMode::WeightedChance) {
            DisplayRewardDefinition(part.get(), mainParent, availableDisplays, 0);
        } else if (random->Probability() > 0) {
            weighted.push_back(part.get());
            weightSum += random->Probability();
        }
    }
    if (WeightedContainerToggle && !IsTemplate()) WeightedContainerToggle->SetState(!weighted.empty());

    // A larger sum of weights makes the shown probabilities smaller.
    const bool isInWeightedGroup = multi->RandomMode() == RandomMode::WeightedChance && totalWeight > 0 && multi->Probability() > 0;
    if (UseNestedWeights && isInWeightedGroup) weightSum *= totalWeight / multi->Probability();
    const Ref<Transform> weightedParent = CustomWeightedTransform ? Ref<Transform>(CustomWeightedTransform) : parentTransform;
    for (const IRewardDefinition* part : weighted) {
        if (part != weighted.front()) AddDivider(weightedParent);
        DisplayRewardDefinition(part, weightedParent, availableDisplays, weightSum);
    }
}
void MultiRewardDefinitionDisplay::AddDivider(Ref<Transform> parentContainer) {
    if (!WeightedDivider) return;
    SceneObject* divider = Instantiate(WeightedDivider, parentContainer);
    if (!IsTemplate()) _dividers.push_back(divider);  // a template keeps no state: the owner of the container removes the divider
}
void MultiRewardDefinitionDisplay::ReleaseToPool() {
    for (const auto& divider : std::exchange(_dividers, {})) Destroy(divider);
    ReleaseToPool(CustomMainTransform);
    ReleaseToPool(CustomWeightedTransform);
    RandomAmountRewardDefinitionDisplay::ReleaseToPool();
}

}  // namespace Orvik::Rewards::Displays
