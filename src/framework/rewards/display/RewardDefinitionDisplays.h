#pragma once
#include "framework/rewards/display/MinMaxDisplay.h"
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::Rewards::Displays {

class RandomRewardDefinitionDisplay : public ABaseRewardDefinitionDisplay {  // shows the probability of the reward
public:
    static void Describe(Engine::TypeBuilder<RandomRewardDefinitionDisplay>& type);
    static std::string PercentageText(float normalizedProbability);  // returns a text such as "12.5 %" for 0.125

    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;
    float NormalizedProbability() const { return _normalizedProbability; }  // 0 to 1
    void SetNormalizedProbability(float probability) {
        _normalizedProbability = probability;
        DispatchDisplayChanged();
    }

    bool IsRandomTurnedOff = false;  // true for RandomMode::WithoutRandom

private:
    Engine::Ref<Engine::RichTextLabel> ProbabilityText;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ProbabilityToggle;  // off for RandomMode::WithoutRandom
    float _normalizedProbability = 1;
};

class RandomAmountRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {  // shows the probability and the amount
public:
    static void Describe(Engine::TypeBuilder<RandomAmountRewardDefinitionDisplay>& type);
    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;

private:
    FloatMinMaxDisplay Display;
};

class IRewardDefinitionDisplayContainer {  // a display of a multi reward, which creates displays of the rewards inside
public:
    virtual ~IRewardDefinitionDisplayContainer() = default;
    // If this function returns false, the rewards inside are displayed directly below the parent, without this display.
    virtual bool ShouldCreateInstance() const = 0;
    virtual void DisplayDefinition(const IRewardDefinition& rewardDefinition, Engine::Ref<Engine::Transform> parentTransform,
                                   const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) = 0;
};

// Displays a multi reward and the rewards inside. The weighted rewards (RandomMode::WeightedChance) are displayed last.
class MultiRewardDefinitionDisplay : public RandomAmountRewardDefinitionDisplay, public virtual IRewardDefinitionDisplayContainer {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinitionDisplay>& type);

    // Shows a reward of any kind with the first preset that supports it. Returns false if the reward is null or no preset supports the
    // reward.
    static bool DisplayRewardDefinition(const IRewardDefinition* rewardDefinition, Engine::Ref<Engine::Transform> parentContainer,
                                        const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight);

    using RandomAmountRewardDefinitionDisplay::DisplayRewardDefinition;
    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    using RandomAmountRewardDefinitionDisplay::ReleaseToPool;
    void ReleaseToPool() override;
    bool ShouldCreateInstance() const override { return CustomMainTransform || CustomWeightedTransform; }
    void DisplayDefinition(const IRewardDefinition& rewardDefinition, Engine::Ref<Engine::Transform> parentTransform,
                           const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) override;

private:
    void AddDivider(Engine::Ref<Engine::Transform> parentContainer);

    // Weighted rewards are displayed below CustomWeightedTransform, all others below CustomMainTransform. A transform that is null is
    // replaced by the parent of this display.
    Engine::Ref<Engine::RectTransform> CustomMainTransform, CustomWeightedTransform;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> WeightedContainerToggle;  // on if weighted rewards are displayed
    // For a multi reward that is itself a weighted reward of another multi reward: if true, the displayed probabilities of its weighted
    // rewards are multiplied by its own probability.
    bool UseNestedWeights = false;
    Engine::Ref<Engine::SceneObject> WeightedDivider;
    std::vector<Engine::Ref<Engine::SceneObject>> _dividers;
};

}  // namespace Orvik::Rewards::Displays
