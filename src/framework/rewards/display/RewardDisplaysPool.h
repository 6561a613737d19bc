#pragma once
#include <unordered_map>

#include "framework/core/ServiceBases.h"
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Orvik::Rewards::Displays {

// Keeps released displays as inactive children to reuse them, up to MaxPoolSize for each preset. Without this service, every display is
// instantiated anew.
class RewardDisplaysPool : public Core::AServiceManager<RewardDisplaysPool> {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplaysPool>& type);
    ARewardDisplay& GetDisplay(ARewardDisplayPreset& preset, Engine::Ref<Engine::Transform> parentTransform,
                               bool worldPositionStays = false);
    void ReleaseDisplay(ARewardDisplay& display);  // destroys the display if the pool of its preset is full

protected:
    void OnStart() override;

private:
    std::vector<Engine::Ref<ARewardDisplayPreset>> RewardDisplayPresets;  // their pools are filled when the service starts
    std::unordered_map<Engine::Ref<ARewardDisplayPreset>, std::vector<Engine::Ref<ARewardDisplay>>> _pools;
};

}  // namespace Orvik::Rewards::Displays
