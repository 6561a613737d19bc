#pragma once
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/view/ParentViewBehaviour.h"

// How rewards get onto the screen. A display shows one kind of reward and stands on the root of a template; presets
// (RewardDisplayPreset.h) name the templates, and the first of a list that fits shows the reward:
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
    virtual void ReleaseToPool();                                               // or it is destroyed
    static void ReleaseToPool(Engine::Ref<Engine::Transform> parentTransform);  // all that stand right below it
    void DispatchDisplayChanged() { OnDisplayChanged(*this); }

    Engine::CallbackList<ARewardDisplay&> OnDisplayChanged;
    Engine::Ref<ARewardDisplayPreset> Preset;  // which made it; none: placed by hand
};

class ABaseRewardDefinitionDisplay : public ARewardDisplay {
public:
    static void Describe(Engine::TypeBuilder<ABaseRewardDefinitionDisplay>& type) { type.Base<ARewardDisplay>(); }
    virtual bool CanDisplay(const IRewardDefinition& rewardDefinition) const = 0;
    // The weights of the group that the definition is one of, together; 0 outside such a group.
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
