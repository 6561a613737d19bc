#include "framework/rewards/model/RewardDefinitions.h"

#include <cmath>

#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "framework/data/RandomHelper.h"

using namespace Engine;

namespace Orvik::Rewards {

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
bool ARandomRewardDefinition::ShouldPass() {
    switch (_randomMode) {
        case RandomMode::WithoutRandom:
            return true;
        case RandomMode::WeightedChance:
            return false;
        case RandomMode::PercentChance:
        case RandomMode::ZeroToOneChance: {
            const float limit = _randomMode == RandomMode::PercentChance ? 100.f : 1.f;
            return _probability >= limit || Utils::RandomHelper::GlobalRng().NextFloat(0, limit) < _probability;
        }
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
int ABaseRandomAmountRewardDefinition::GetAmount() {
    using enum Rewards::RandomAmountMode;
    if (RandomAmountMode == One) return 1;
    if (Min == Max) return Min;
    if (RandomAmountMode == Linear) return Utils::RandomHelper::RandomRangeInclusive(Min, Max);
    // Distance from the mean to Min or Max in standard deviations, for Normal_60 to Normal_999.
    constexpr float boundDeviations[] = {0.8416212f, 1.2815516f, 1.6448536f, 1.959964f, 2.3263478f, 2.5758293f, 3.0902324f, 3.2905266f};
    const int curve = static_cast<int>(RandomAmountMode) - static_cast<int>(Normal_60);
    if (curve < 0 || curve >= static_cast<int>(std::size(boundDeviations)))
        throw ArgumentRangeError("RandomAmountMode", static_cast<int>(RandomAmountMode));
    const float low = static_cast<float>(std::min(Min, Max)), high = static_cast<float>(std::max(Min, Max));
    Utils::EngineRandom random;
    float amount;
    do {
        amount = Utils::RandomHelper::NextGaussian(random, (low + high) * 0.5f, (high - low) * 0.5f / boundDeviations[curve]);
    } while (amount < low || amount > high);
    return static_cast<int>(std::nearbyint(amount));
}

IRewardInstance::Ptr ARandomAmountRewardDefinition::GetRewardInstance() {
    std::vector<IRewardInstance::Ptr> rewards;
    for (int amount = GetAmount(); amount > 0; --amount)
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
IRewardInstance::Ptr MultiRewardDefinition::GetSingleRewardInstance() {
    std::vector<IRewardInstance::Ptr> rewards;
    std::vector<Interface::IRandomRewardDefinition*> weighted;
    float totalWeight = 0;
    for (const Ptr& definition : RewardDefinitions) {
        if (!definition) continue;
        if (IRewardInstance::Ptr reward = definition->TryCreateReward()) {
            rewards.push_back(std::move(reward));
            continue;
        }
        auto* random = dynamic_cast<Interface::IRandomRewardDefinition*>(definition.get());
        if (!random || random->RandomMode() != RandomMode::WeightedChance || random->Probability() <= 0) continue;
        weighted.push_back(random);
        totalWeight += random->Probability();
    }
    if (!weighted.empty()) {
        const float drawnWeight = weighted.size() > 1 ? Utils::RandomHelper::GlobalRng().NextFloat(0, totalWeight) : 0;
        float cumulativeWeight = 0;
        for (auto* candidate : weighted) {
            cumulativeWeight += candidate->Probability();
            if (cumulativeWeight < drawnWeight && candidate != weighted.back()) continue;
            const bool noConditionalCheck = true;
            rewards.push_back(candidate->CreateReward(noConditionalCheck));
            break;
        }
    }
    if (rewards.empty()) return nullptr;
    const auto multi = GetNewMultiRewardInstance();
    for (IRewardInstance::Ptr& reward : rewards) multi->AddReward(std::move(reward));
    return multi;
}

std::vector<IRewardInstance::Ptr> RewardDefinitionUtils::ToRewardInstanceList(const std::vector<IRewardDefinition::Ptr>& definitions) {
    std::vector<IRewardInstance::Ptr> rewards;
    for (const auto& definition : definitions)
        if (IRewardInstance::Ptr reward = definition ? definition->TryCreateReward() : nullptr) rewards.push_back(std::move(reward));
    return rewards;
}
IRewardInstance::Ptr RewardDefinitionUtils::ToRewardInstance(const std::vector<IRewardDefinition::Ptr>& definitions,
                                                             bool returnNullIfNoneGenerated, MultiRewardInstanceFactory factory) {
    if (definitions.empty()) return nullptr;
    std::vector<IRewardInstance::Ptr> rewards = ToRewardInstanceList(definitions);
    if (rewards.empty()) return returnNullIfNoneGenerated ? nullptr : std::make_shared<EmptyRewardInstance>();
    if (definitions.size() == 1) return rewards.front();
    const auto multi = factory();
    for (IRewardInstance::Ptr& reward : rewards) multi->AddReward(std::move(reward));
    return multi;
}

}  // namespace Orvik::Rewards
