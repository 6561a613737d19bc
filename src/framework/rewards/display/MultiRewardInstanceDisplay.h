#pragma once
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::Rewards::Displays {

class IRewardInstanceDisplayContainer {  // a display that arranges the contents of a multi reward
public:
    virtual ~IRewardInstanceDisplayContainer() = default;
    virtual bool ShouldCreateInstance() const = 0;  // if false, the contents are placed directly in the parent
    virtual void DisplayInstance(IRewardInstance& rewardInstance, Engine::Ref<Engine::Transform> parentTransform,
                                 const RewardInstanceDisplayPreset::List& availableDisplays) = 0;
};

class MultiRewardInstanceDisplay : public ABaseRewardInstanceDisplay, public virtual IRewardInstanceDisplayContainer {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardInstanceDisplay>& type);

    // Shows any reward with the first preset that supports it. Returns false if there is none.
    static bool DisplayRewardInstance(IRewardInstance* rewardInstance, Engine::Ref<Engine::Transform> parentContainer,
                                      const RewardInstanceDisplayPreset::List& availableDisplays);

    bool CanDisplay(IRewardInstance& rewardInstance) const override;
    void DisplayRewardInstance(IRewardInstance&) override {}  // nothing to set: DisplayInstance() shows the contents
    using ABaseRewardInstanceDisplay::ReleaseToPool;
    void ReleaseToPool() override;
    bool ShouldCreateInstance() const override { return static_cast<bool>(CustomParentTransform); }
    void DisplayInstance(IRewardInstance& rewardInstance, Engine::Ref<Engine::Transform> parentTransform,
                         const RewardInstanceDisplayPreset::List& availableDisplays) override;

private:
    Engine::Ref<Engine::RectTransform> CustomParentTransform;
};

}  // namespace Orvik::Rewards::Displays
