#pragma once
#include "framework/rewards/display/RewardDisplayPreset.h"
#include "framework/ui/states/StatePreset.h"

namespace Engine {
class RectTransform;
}

// What screens hold to show a reward: CleanDisplay or Hide first, then the reward, and Hide when it is no longer to be seen.
namespace Orvik::Rewards::Displays {

class ARewardDefinitionDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ARewardDefinitionDisplayController>& type) { type.Base<Component>(); }
    virtual void SetRewardDefinition(const IRewardDefinition* rewardDefinition) = 0;
    virtual void Hide() = 0;
    virtual void CleanDisplay() = 0;  // takes away everything, also what is no display
};
class RewardDefinitionDisplayController : public ARewardDefinitionDisplayController {  // with the first preset that fits
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayController>& type);
    void SetRewardDefinition(const IRewardDefinition* rewardDefinition) override;
    void Hide() override;
    void CleanDisplay() override;

private:
    Engine::Ref<AvailableRewardDefinitionDisplays> _availableDisplays;
    Engine::Ref<Engine::RectTransform> parentTransform;
};
class SingleRDDisplayController : public ARewardDefinitionDisplayController {  // always in the same display
public:
    static void Describe(Engine::TypeBuilder<SingleRDDisplayController>& type);
    void SetRewardDefinition(const IRewardDefinition* rewardDefinition) override;
    void Hide() override;
    void CleanDisplay() override {}

private:
    Engine::Ref<ABaseRewardDefinitionDisplay> RewardDefinitionDisplay;
};

class ARewardInstanceDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ARewardInstanceDisplayController>& type) { type.Base<Component>(); }
    virtual void SetRewardInstance(IRewardInstance* rewardInstance) = 0;
    virtual void Hide() = 0;
    virtual void CleanDisplay() = 0;
};
class RewardInstanceDisplayController : public ARewardInstanceDisplayController {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayController>& type);
    void SetRewardInstance(IRewardInstance* rewardInstance) override;
    void Hide() override;
    void CleanDisplay() override;

private:
    Engine::Ref<AvailableRewardInstanceDisplays> AvailableDisplays;
    Engine::Ref<Engine::RectTransform> parentTransform;
};
class AListRewardInstanceDisplayController : public ARewardInstanceDisplayController {  // in places of its own; false: not all found one
public:
    static void Describe(Engine::TypeBuilder<AListRewardInstanceDisplayController>& type) { type.Base<ARewardInstanceDisplayController>(); }
    void SetRewardInstance(IRewardInstance* rewardInstance) override { TryDisplayReward(rewardInstance); }
    virtual bool TryDisplayReward(IRewardInstance* rewardInstance);
    virtual bool TryDisplayMultiReward(Interface::IMultiRewardInstance& multiReward);
};

// Applies a look whenever the display on its object shows something new.
class RewardDisplayUpdatedAction : public Engine::Component {
public:
    enum class TargetDisplayType : int { RewardDefinition = 0, RewardInstance = 1, Both = 2 };
    friend std::array<Engine::EnumName, 3> EnumNames(TargetDisplayType) {
        return {{{"RewardDefinition", 0}, {"RewardInstance", 1}, {"Both", 2}}};
    }
    static void Describe(Engine::TypeBuilder<RewardDisplayUpdatedAction>& type);

protected:
    void OnWake() override;

private:
    void OnDisplayChanged(ARewardDisplay&) { StatePreset.Apply(); }
    TargetDisplayType TargetDisplay = TargetDisplayType::RewardDefinition;
    StateControls::StateChange::BaseStatePreset StatePreset;
};

// Show authored rewards in the controller on their object, for whoever works on displays.
class RewardDefinitionDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayTester>& type);
    void TestReward(int index);

private:
    std::vector<IRewardDefinition::Ptr> rewardDefinitions;
};
class RewardInstanceDisplayTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayTester>& type);
    void TestReward(int index);
    void TestRewardFromDefinition(int index);

private:
    std::vector<IRewardInstance::Ptr> rewardInstances;
    std::vector<IRewardDefinition::Ptr> rewardDefinitions;
};

}  // namespace Orvik::Rewards::Displays
