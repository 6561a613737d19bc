#pragma once
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/view/ParentViewBehaviour.h"

// Components that show rewards on the screen. A display shows one kind of reward and sits on the root of a template. Presets
// (RewardDisplayPreset.h) refer to the templates; a reward is shown by the first preset of a list that supports it:
//
//     controller.CleanDisplay();  // RewardDisplayControllers.h
//     controller.SetRewardInstance(reward.get());
//
// A definition display shows what may be given and how likely, an instance display what is given.
namespace Orvik::Rewards::Displays {
class ARewardDisplayPreset;

class ARewardDisplay : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ARewardDisplay>& type) { type.Base<ParentViewBehaviour>(); }
    virtual void ReleaseToPool();                                               // destroys the display if there is no pool
    static void ReleaseToPool(Engine::Ref<Engine::Transform> parentTransform);  // releases all displays among its direct children
    void DispatchDisplayChanged() { OnDisplayChanged(*this); }

    Engine::CallbackList<ARewardDisplay&> OnDisplayChanged;
    Engine::Ref<ARewardDisplayPreset> Preset;  // the preset that created this display; null if it is part of a scene
};

class ABaseRewardDefinitionDisplay : public ARewardDisplay {
public:
    static void Describe(Engine::TypeBuilder<ABaseRewardDefinitionDisplay>& type) { type.Base<ARewardDisplay>(); }
    virtual bool CanDisplay(const IRewardDefinition& rewardDefinition) const = 0;
    // `totalWeight` is the sum of all weights in the definition's group (RandomMode::WeightedChance), or 0 if there is no group.
    virtual void DisplayRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) = 0;
    void SetRewardDefinition(const IRewardDefinition& rewardDefinition, float totalWeight) {
        DisplayRewardDefinition(rewardDefinition, totalWeight);
        DispatchDisplayChanged();
    }
};

class ABaseRewardInstanceDisplay : public ARewardDisplay {
public:
    static void Describe(Engine::TypeBuilder<ABaseRewardInstanceDisplay>& type) { type.Base<ARewardDisplay>(); }
    virtual bool CanDisplay(IRewardInstance& rewardInstance) const = 0;
    virtual void DisplayRewardInstance(IRewardInstance& rewardInstance) = 0;
    void SetRewardInstance(IRewardInstance& rewardInstance) {
        DisplayRewardInstance(rewardInstance);
        DispatchDisplayChanged();
    }
};

}  // namespace Orvik::Rewards::Displays
