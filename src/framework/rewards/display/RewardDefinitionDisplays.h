#pragma once
#include "framework/rewards/display/MinMaxDisplay.h"
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::Rewards::Displays {

class RandomRewardDefinitionDisplay : public ABaseRewardDefinitionDisplay {  // the chance that the reward is given
public:
    static void Describe(Engine::TypeBuilder<RandomRewardDefinitionDisplay>& type);
    static std::string PercentageText(float normalizedProbability);  // "12.5 %"

    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;  // tells before the texts change
    float NormalizedProbability() const { return _normalizedProbability; }                                // 0 to 1
    void SetNormalizedProbability(float probability) {
        _normalizedProbability = probability;
        DispatchDisplayChanged();
    }

    bool IsRandomTurnedOff = false;  // it is always given

private:
    Engine::Ref<Engine::RichTextLabel> ProbabilityText;
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> ProbabilityToggle;  // on: it takes luck
    float _normalizedProbability = 1;
};

class RandomAmountRewardDefinitionDisplay : public RandomRewardDefinitionDisplay {  // and how many
public:
    static void Describe(Engine::TypeBuilder<RandomAmountRewardDefinitionDisplay>& type);
    bool CanDisplay(const IRewardDefinition& rewardDefinition) const override;
    void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) override;

private:
    FloatMinMaxDisplay Display;
};

class IRewardDefinitionDisplayContainer {  // lays out the parts of a reward
public:
    virtual ~IRewardDefinitionDisplayContainer() = default;
    virtual bool ShouldCreateInstance() const = 0;  // false: its template only says how; the parts stand in the parent
    virtual void DisplayDefinition(const IRewardDefinition& rewardDefinition, Engine::Ref<Engine::Transform> parentTransform,
                                   const RewardDefinitionDisplayPreset::List& availableDisplays, float totalWeight) = 0;
};

// First the parts that are drawn for themselves, then those of which one is drawn by weight, with dividers in between.
class MultiRewardDefinitionDisplay : public RandomAmountRewardDefinitionDisplay, public virtual IRewardDefinitionDisplayContainer {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardDefinitionDisplay>& type);

    // With the first preset that fits, a multi reward part by part; false: there is none.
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
    Engine::Ref<StateControls::Toggle::AToggleableBehaviour> WeightedContainerToggle;  // on: there are some with weights
    bool UseNestedWeights = false;  // chances inside are shown as parts of its own chance
    Engine::Ref<Engine::SceneObject> WeightedDivider;
    std::vector<Engine::Ref<Engine::SceneObject>> _dividers;
};

}  // namespace Orvik::Rewards::Displays
