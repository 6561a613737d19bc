#pragma once
#include "framework/rewards/display/RewardDisplayPreset.h"
#include "framework/ui/states/StatePreset.h"

namespace Engine {
class RectTransform;
}

// Components that display a reward. Call CleanDisplay() or Hide() before you set another reward. Otherwise, some controllers display both.
namespace Orvik::Rewards::Displays {

class ARewardDefinitionDisplayController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ARewardDefinitionDisplayController>& type) { type.Base<Component>(); }
    virtual void SetRewardDefinition(const IRewardDefinition* rewardDefinition) = 0;
    virtual void Hide() = 0;
    virtual void CleanDisplay() = 0;
};
// Shows a reward with the first display preset that supports it.
class RewardDefinitionDisplayController : public ARewardDefinitionDisplayController {
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayController>& type);
    void SetRewardDefinition(const IRewardDefinition* rewardDefinition) override;
    void Hide() override;
    void CleanDisplay() override;  // removes all children of parentTransform, even if they are not displays

private:
    Engine::Ref<AvailableRewardDefinitionDisplays> _availableDisplays;
    Engine::Ref<Engine::RectTransform> parentTransform;
};
// Always uses the same display, and ignores rewards that this display does not support.
class SingleRDDisplayController : public ARewardDefinitionDisplayController {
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
// Shows each reward inside a multi reward separately. Derived classes override TryDisplayReward() to show a single reward. The Try
// functions return false if a reward cannot be shown.
class AListRewardInstanceDisplayController : public ARewardInstanceDisplayController {
public:
    static void Describe(Engine::TypeBuilder<AListRewardInstanceDisplayController>& type) { type.Base<ARewardInstanceDisplayController>(); }
    void SetRewardInstance(IRewardInstance* rewardInstance) override { TryDisplayReward(rewardInstance); }
    virtual bool TryDisplayReward(IRewardInstance* rewardInstance);
    virtual bool TryDisplayMultiReward(Interface::IMultiRewardInstance& multiReward);
};

// Applies a state preset when a reward display on the same object reports a change.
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

// For testing displays: TestReward(index) shows a reward from the component's list with the controller on the same object.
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
