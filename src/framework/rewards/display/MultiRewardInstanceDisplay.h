#pragma once
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::Rewards::Displays {

class IRewardInstanceDisplayContainer {  // a display of a multi reward, which creates displays of the rewards inside
public:
    virtual ~IRewardInstanceDisplayContainer() = default;
    // If this function returns false, the rewards inside are displayed directly below the parent, without this display.
    virtual bool ShouldCreateInstance() const = 0;
    virtual void DisplayInstance(IRewardInstance& rewardInstance, Engine::Ref<Engine::Transform> parentTransform,
                                 const RewardInstanceDisplayPreset::List& availableDisplays) = 0;
};

class MultiRewardInstanceDisplay : public ABaseRewardInstanceDisplay, public virtual IRewardInstanceDisplayContainer {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardInstanceDisplay>& type);

    // Shows a reward of any kind with the first preset that supports it. Returns false if the reward is null or no preset supports the
    // reward.
    static bool DisplayRewardInstance(IRewardInstance* rewardInstance, Engine::Ref<Engine::Transform> parentContainer,
                                      const RewardInstanceDisplayPreset::List& availableDisplays);

    bool CanDisplay(IRewardInstance& rewardInstance) const override;
    void DisplayRewardInstance(IRewardInstance&) override {}  // DisplayInstance() shows the rewards inside
    using ABaseRewardInstanceDisplay::ReleaseToPool;
    void ReleaseToPool() override;
    bool ShouldCreateInstance() const override { return static_cast<bool>(CustomParentTransform); }
    void DisplayInstance(IRewardInstance& rewardInstance, Engine::Ref<Engine::Transform> parentTransform,
                         const RewardInstanceDisplayPreset::List& availableDisplays) override;

private:
    Engine::Ref<Engine::RectTransform> CustomParentTransform;  // parent of the displays of the rewards inside; may be null
};

}  // namespace Orvik::Rewards::Displays
