#pragma once
#include "framework/rewards/model/RewardDefinitions.h"
#include "framework/view/ParentViewBehaviour.h"

// Displays are components that show rewards on the screen. Displays can be created from templates: a preset (RewardDisplayPreset.h) refers
// to a template, whose root object has the display. A RewardInstanceDisplayController has a list of presets and shows a reward with the
// first preset that supports it:
//
//     controller.CleanDisplay();
//     controller.SetRewardInstance(reward.get());
//
// Instance displays show an IRewardInstance, and definition displays show an IRewardDefinition.
namespace Orvik::Rewards::Displays {
class ARewardDisplayPreset;

class ARewardDisplay : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ARewardDisplay>& type) { type.Base<ParentViewBehaviour>(); }
    virtual void ReleaseToPool();  // removes the display from the screen; destroys the display if no pool has room
    static void ReleaseToPool(Engine::Ref<Engine::Transform> parentTransform);  // releases all displays that are direct children
    void DispatchDisplayChanged() { OnDisplayChanged(*this); }

    Engine::CallbackList<ARewardDisplay&> OnDisplayChanged;
    Engine::Ref<ARewardDisplayPreset> Preset;  // the preset that created this display, or null
};

constexpr float NoTotalWeight = 0;  // value of `totalWeight` for a reward that is not a weighted reward inside a multi reward

class ABaseRewardDefinitionDisplay : public ARewardDisplay {
public:
    static void Describe(Engine::TypeBuilder<ABaseRewardDefinitionDisplay>& type) { type.Base<ARewardDisplay>(); }
    virtual bool CanDisplay(const IRewardDefinition& rewardDefinition) const = 0;
    // For a weighted reward (RandomMode::WeightedChance) inside a multi reward, the displayed probability is its weight divided by
    // `totalWeight`. For all other rewards, pass NoTotalWeight.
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
