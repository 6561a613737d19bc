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
    static std::string PercentageText(float normalizedProbability);  // "12.5 %"

    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    // Calls OnDisplayChanged before the texts change.
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;
    float NormalizedProbability() const { return _normalizedProbability; }  // 0 to 1
    void SetNormalizedProbability(float probability) {
        _normalizedProbability = probability;
        DispatchDisplayChanged();
    }

    bool IsRandomTurnedOff = false;  // the reward is always given

private:
    Engine::Ref<Engine::RichTextLabel> ProbabilityText;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ProbabilityToggle;  // on if chance decides whether the reward is given
    float _normalizedProbability = 1;
};

class RandomAmountRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {  // also shows the amount
public:
    static void Describe(Engine::TypeBuilder<RandomAmountRewardDefinitionDisplay>& type);
    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;

private:
    FloatMinMaxDisplay Display;
};

class IRewardDefinitionDisplayContainer {  // a display that arranges the contents of a multi reward
public:
    virtual ~IRewardDefinitionDisplayContainer() = default;
    virtual bool ShouldCreateInstance() const = 0;  // if false, the contents are placed directly in the parent
    virtual void DisplayDefinition(const IRewardDefinition& rewardDefinition, Engine::Ref<Engine::Transform> parentTransform,
                                   const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) = 0;
};

// Shows the contents of a multi reward: first the rewards with a probability of their own, then the weighted ones, separated by dividers.
class MultiRewardDefinitionDisplay : public RandomAmountRewardDefinitionDisplay, public virtual IRewardDefinitionDisplayContainer {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinitionDisplay>& type);

    // Shows any reward with the first preset that supports it. Returns false if there is none.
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

    Engine::Ref<Engine::RectTransform> CustomMainTransform, CustomWeightedTransform;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> WeightedContainerToggle;  // on if there are weighted rewards
    bool UseNestedWeights = false;  // multiplies the shown probabilities of the weighted rewards by its own
    Engine::Ref<Engine::SceneObject> WeightedDivider;
    std::vector<Engine::Ref<Engine::SceneObject>> _dividers;
};

}  // namespace Orvik::Rewards::Displays
