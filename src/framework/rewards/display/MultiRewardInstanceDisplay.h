#pragma once
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Engine {
class RectTransform;
}
namespace Orvik::Rewards::Displays {

class IRewardInstanceDisplayContainer {  // lays out the parts of a reward
public:
    virtual ~IRewardInstanceDisplayContainer() = default;
    virtual bool ShouldCreateInstance() const = 0;  // false: its template only says how; the parts stand in the parent
    virtual void DisplayInstance(IRewardInstance& rewardInstance, Engine::Ref<Engine::Transform> parentTransform,
                                 const RewardInstanceDisplayPreset::List& availableDisplays) = 0;
};

class MultiRewardInstanceDisplay : public ABaseRewardInstanceDisplay, public virtual IRewardInstanceDisplayContainer {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardInstanceDisplay>& type);

    // With the first preset that fits, a multi reward part by part; false: there is none.
    static bool DisplayRewardInstance(IRewardInstance* rewardInstance, Engine::Ref<Engine::Transform> parentContainer,
                                      const RewardInstanceDisplayPreset::List& availableDisplays);

    bool CanDisplay(IRewardInstance& rewardInstance) const override;
    void DisplayRewardInstance(IRewardInstance&) override {}  // the template shows that there are several
    using ABaseRewardInstanceDisplay::ReleaseToPool;
    void ReleaseToPool() override;
    bool ShouldCreateInstance() const override { return static_cast<bool>(CustomParentTransform); }
    void DisplayInstance(IRewardInstance& rewardInstance, Engine::Ref<Engine::Transform> parentTransform,
                         const RewardInstanceDisplayPreset::List& availableDisplays) override;

private:
    Engine::Ref<Engine::RectTransform> CustomParentTransform;
};

}  // namespace Orvik::Rewards::Displays
