#pragma once
#include <unordered_map>

#include "framework/core/ServiceBases.h"
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Orvik::Rewards::Displays {

// Displays that wait for their next reward, asleep below it; a bounded number of each preset. Without it every display is made anew.
class RewardDisplaysPool : public Core::AServiceManager<RewardDisplaysPool> {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplaysPool>& type);
    ARewardDisplay& GetDisplay(ARewardDisplayPreset& preset, Engine::Ref<Engine::Transform> parentTransform,
                               bool worldPositionStays = false);
    void ReleaseDisplay(ARewardDisplay& display);  // one too many is destroyed

protected:
    void OnStart() override;

private:
    std::vector<Engine::Ref<ARewardDisplayPreset>> RewardDisplayPresets;  // filled when it starts
    std::unordered_map<Engine::Ref<ARewardDisplayPreset>, std::vector<Engine::Ref<ARewardDisplay>>> _pools;
};

}  // namespace Orvik::Rewards::Displays
