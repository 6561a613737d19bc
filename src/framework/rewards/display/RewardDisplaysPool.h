#pragma once
#include <unordered_map>

#include "framework/core/ServiceBases.h"
#include "framework/rewards/display/RewardDisplayPreset.h"

namespace Orvik::Rewards::Displays {

// Keeps released displays as inactive child objects, and reuses them if their preset is `Pooled`. The pool of each preset contains at most
// MaxPoolSize displays. Without this service, displays are not reused.
class RewardDisplaysPool : public Core::AServiceManager<RewardDisplaysPool> {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplaysPool>& type);
    ARewardDisplay& GetDisplay(ARewardDisplayPreset& preset, Engine::Ref<Engine::Transform> parentTransform,
                               bool worldPositionStays = false);
    void ReleaseDisplay(ARewardDisplay& display);  // destroys the display if it has no preset or the preset's pool is full

protected:
    void OnStart() override;

private:
    using Pool = std::vector<Engine::Ref<ARewardDisplay>>;
    static ARewardDisplay* TakeFromPool(Pool& pool);  // returns null if the pool is empty

    std::vector<Engine::Ref<ARewardDisplayPreset>> RewardDisplayPresets;  // the presets whose pools are filled when the service starts
    std::unordered_map<Engine::Ref<ARewardDisplayPreset>, Pool> _pools;
};

}  // namespace Orvik::Rewards::Displays
