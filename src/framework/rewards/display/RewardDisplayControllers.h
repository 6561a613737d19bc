#pragma once
#include "framework/rewards/display/RewardDisplayPreset.h"
#include "framework/ui/states/StatePreset.h"

namespace Engine {
class RectTransform;
}

// Components through which a screen shows a reward. Call CleanDisplay() or Hide() before setting a reward, and Hide() to remove it.
namespace Orvik::Rewards::Displays {

class ARewardDefinitionDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ARewardDefinitionDisplayController>& type) { type.Base<Component>(); }
    virtual void SetRewardDefinition(const IRewardDefinition* rewardDefinition) = 0;
    virtual void Hide() = 0;
    virtual void CleanDisplay() = 0;  // removes all children, not only displays
};
class RewardDefinitionDisplayController : public ARewardDefinitionDisplayController {  // uses the first preset that supports the reward
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayController>& type);
    void SetRewardDefinition(const IRewardDefinition* rewardDefinition) override;
    void Hide() override;
    void CleanDisplay() override;

private:
    Engine::Ref<AvailableRewardDefinitionDisplays> _availableDisplays;
    Engine::Ref<Engine::RectTransform> parentTransform;
};
class SingleRDDisplayController : public ARewardDefinitionDisplayController {  // always uses the same display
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
// Shows several rewards, each in a slot of its own. The Try functions return false if not all of them could be shown.
class AListRewardInstanceDisplayController : public ARewardInstanceDisplayController {
public:
    static void Describe(Engine::TypeBuilder<AListRewardInstanceDisplayController>& type) { type.Base<ARewardInstanceDisplayController>(); }
    void SetRewardInstance(IRewardInstance* rewardInstance) override { TryDisplayReward(rewardInstance); }
    virtual bool TryDisplayReward(IRewardInstance* rewardInstance);
    virtual bool TryDisplayMultiReward(Interface::IMultiRewardInstance& multiReward);
};

// Applies a state preset whenever the display on the same object has changed.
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

// For testing displays: show authored rewards in the controller on the same object.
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
