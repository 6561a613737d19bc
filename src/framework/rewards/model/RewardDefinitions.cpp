#include "framework/rewards/model/RewardDefinitions.h"

#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "framework/data/RandomHelper.h"

using namespace Engine;

namespace Orvik::Rewards {

using Interface::IRandomRewardDefinition;

IRewardInstance::Ptr ARewardDefinition::CreateReward(bool noConditionalCheck) {
    IRewardInstance::Ptr reward = noConditionalCheck ? GetRewardInstance() : TryCreateReward();
    return reward ? reward : std::make_shared<EmptyRewardInstance>();
}

void ARandomRewardDefinition::Describe(TypeBuilder<ARandomRewardDefinition>& type) {
    type.Base<ARewardDefinition>()
        .Field<&ARandomRewardDefinition::_randomMode>("_randomMode")
        .Field<&ARandomRewardDefinition::_probability>("_probability")
        .Json<&ARandomRewardDefinition::_randomMode>("RM")
        .Json<&ARandomRewardDefinition::_probability>("Prob");
}
static bool RollChance(float probability, float maxProbability) {
    if (probability >= maxProbability) return true;
    return Utils::RandomHelper::GlobalRng().NextFloat(0, maxProbability) < probability;
}
bool ARandomRewardDefinition::ShouldPass() {
    switch (_randomMode) {
        case RandomMode::WithoutRandom:
            return true;
        case RandomMode::WeightedChance:
            return false;  // the multi reward that contains this definition chooses one of the weighted rewards
        case RandomMode::PercentChance:
            return RollChance(_probability, /*maxProbability=*/100);
        case RandomMode::ZeroToOneChance:
            return RollChance(_probability, /*maxProbability=*/1);
    }
    throw ArgumentRangeError("RandomMode", static_cast<int>(_randomMode));
}

void ABaseRandomAmountRewardDefinition::Describe(TypeBuilder<ABaseRandomAmountRewardDefinition>& type) {
    type.Base<ARandomRewardDefinition>()
        .Field<&ABaseRandomAmountRewardDefinition::RandomAmountMode>("RandomAmountMode")
        .Field<&ABaseRandomAmountRewardDefinition::Min>("Min")
        .Field<&ABaseRandomAmountRewardDefinition::Max>("Max")
        .Json<&ABaseRandomAmountRewardDefinition::RandomAmountMode>("RndAmMode")
        .Json<&ABaseRandomAmountRewardDefinition::Min>("Min")
        .Json<&ABaseRandomAmountRewardDefinition::Max>("Max");
}
// Returns the distance from the mean to Min and Max, in standard deviations (sigmas). The modes from Normal_60 to Normal_999 are normal
// distributions; Normal_60 means that 60 % of the values are between Min and Max.
static float GetSigmasToBounds(RandomAmountMode mode) {
    constexpr float sigmasToBounds[] = {0.8416212f, 1.2815516f, 1.6448536f, 1.959964f, 2.3263478f, 2.5758293f, 3.0902324f, 3.2905266f};
    const int modeIndex = static_cast<int>(mode) - static_cast<int>(RandomAmountMode::Normal_60);
    if (modeIndex < 0 || modeIndex >= static_cast<int>(std::size(sigmasToBounds)))
        throw ArgumentRangeError("RandomAmountMode", static_cast<int>(mode));
    return sigmasToBounds[modeIndex];
}
static int SampleNormalDistribution(float min, float max, float sigmasToBounds) {
    const float mean = (min + max) * 0.5f;
    const float standardDeviation = (max - min) * 0.5f / sigmasToBounds;

    // Draw until the amount is between min and max.
    Utils::EngineRandom random;
    float amount;
    do {
        amount = Utils::RandomHelper::NextGaussian(random, mean, standardDeviation);
    } while (amount < min || amount > max);
    return static_cast<int>(std::nearbyint(amount));
}
int ABaseRandomAmountRewardDefinition::GetAmount() {
    using enum Rewards::RandomAmountMode;
    if (RandomAmountMode == One) return 1;
    if (Min == Max) return Min;
    if (RandomAmountMode == Linear) return Utils::RandomHelper::RandomRangeInclusive(Min, Max);

    const auto min = static_cast<float>(std::min(Min, Max));
    const auto max = static_cast<float>(std::max(Min, Max));
    return SampleNormalDistribution(min, max, GetSigmasToBounds(RandomAmountMode));
}

IRewardInstance::Ptr ARandomAmountRewardDefinition::GetRewardInstance() {
    std::vector<IRewardInstance::Ptr> rewards;
    const int amount = GetAmount();
    for (int i = 0; i < amount; ++i)
        if (IRewardInstance::Ptr reward = GetSingleRewardInstance()) rewards.push_back(std::move(reward));
    if (rewards.size() > 1) return std::make_shared<MultiRewardInstance>(std::move(rewards));
    return rewards.empty() ? nullptr : rewards.front();
}

void MultiRewardDefinition::Describe(TypeBuilder<MultiRewardDefinition>& type) {
    type.Base<ARandomAmountRewardDefinition>()
        .JsonName("MultiRewDef")
        .Field<&MultiRewardDefinition::RewardDefinitions>("RewardDefinitions")
        .Json<&MultiRewardDefinition::RewardDefinitions>("Rews");
}
// Chooses one of the definitions at random, in proportion to their probabilities. The list must not be empty.
static IRandomRewardDefinition& ChooseByWeight(const std::vector<IRandomRewardDefinition*>& definitions) {
    if (definitions.size() == 1) return *definitions.front();
    float totalWeight = 0;
    for (auto* definition : definitions) totalWeight += definition->Probability();

    const float threshold = Utils::RandomHelper::GlobalRng().NextFloat(0, totalWeight);
    float accumulatedWeight = 0;
    for (auto* definition : definitions) {
        accumulatedWeight += definition->Probability();
        if (accumulatedWeight >= threshold) return *definition;
    }
    return *definitions.back();
}
static std::vector<IRandomRewardDefinition*> FindWeightedDefinitions(const std::vector<IRewardDefinition::Ptr>& definitions) {
    std::vector<IRandomRewardDefinition*> weightedDefinitions;
    for (const IRewardDefinition::Ptr& definition : definitions) {
        auto* randomDefinition = dynamic_cast<IRandomRewardDefinition*>(definition.get());
        const bool isWeighted = randomDefinition && randomDefinition->RandomMode() == RandomMode::WeightedChance;
        if (isWeighted && randomDefinition->Probability() > 0) weightedDefinitions.push_back(randomDefinition);
    }
    return weightedDefinitions;
}
IRewardInstance::Ptr MultiRewardDefinition::GetSingleRewardInstance() {
    // Create the rewards that are independent of each other. This skips the weighted definitions.
    std::vector<IRewardInstance::Ptr> rewards = RewardDefinitionUtils::ToRewardInstanceList(RewardDefinitions);

    // Add exactly one of the weighted rewards.
    const std::vector<IRandomRewardDefinition*> weightedDefinitions = FindWeightedDefinitions(RewardDefinitions);
    if (!weightedDefinitions.empty()) {
        const bool skipConditions = true;
        rewards.push_back(ChooseByWeight(weightedDefinitions).CreateReward(skipConditions));
    }

    if (rewards.empty()) return nullptr;
    const auto multiReward = GetNewMultiRewardInstance();
    for (IRewardInstance::Ptr& reward : rewards) multiReward->AddReward(std::move(reward));
    return multiReward;
}

std::vector<IRewardInstance::Ptr> RewardDefinitionUtils::ToRewardInstanceList(const std::vector<IRewardDefinition::Ptr>& definitions) {
    std::vector<IRewardInstance::Ptr> rewards;
    for (const auto& definition : definitions) {
        if (!definition) continue;
        if (IRewardInstance::Ptr reward = definition->TryCreateReward()) rewards.push_back(std::move(reward));
    }
    return rewards;
}
IRewardInstance::Ptr RewardDefinitionUtils::ToRewardInstance(const std::vector<IRewardDefinition::Ptr>& definitions,
                                                             bool returnNullIfNoneGenerated, MultiRewardInstanceFactory factory) {
    if (definitions.empty()) return nullptr;
    std::vector<IRewardInstance::Ptr> rewards = ToRewardInstanceList(definitions);
    if (rewards.empty()) return returnNullIfNoneGenerated ? nullptr : std::make_shared<EmptyRewardInstance>();
    if (definitions.size() == 1) return rewards.front();

    const auto multiReward = factory();
    for (IRewardInstance::Ptr& reward : rewards) multiReward->AddReward(std::move(reward));
    return multiReward;
}

}  // namespace Orvik::Rewards
