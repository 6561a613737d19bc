#include "framework/rewards/display/RewardDisplaysPool.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

void RewardDisplaysPool::Describe(TypeBuilder<RewardDisplaysPool>& type) {
    type.Base<AServiceManager>().Field<&RewardDisplaysPool::RewardDisplayPresets>("RewardDisplayPresets");
}
void RewardDisplaysPool::OnStart() {
    for (const auto& preset : RewardDisplayPresets)
        for (int i = 0; preset && preset->Pooled && i < preset->InitInstances; ++i) ReleaseDisplay(preset->InstantiateDisplay({}));
}
ARewardDisplay& RewardDisplaysPool::GetDisplay(ARewardDisplayPreset& preset, Ref<Transform> parentTransform, bool worldPositionStays) {
    auto& pool = _pools[&preset];
    while (preset.Pooled && !pool.empty()) {
        const Ref<ARewardDisplay> display = pool.back();
        pool.pop_back();
        if (!display) continue;
        if (parentTransform) display->GetTransform().SetParent(parentTransform, worldPositionStays);
        display->GetSceneObject().SetActive(true);
        return *display;
    }
    return preset.InstantiateDisplay(parentTransform, worldPositionStays);
}
void RewardDisplaysPool::ReleaseDisplay(ARewardDisplay& display) {
    auto* pool = display.Preset ? &_pools[display.Preset] : nullptr;
    if (!pool || static_cast<int>(pool->size()) >= display.Preset->MaxPoolSize) {
        // Destroy waits for the end of the frame. Until then, releasing the displays of the parent must not find this one again.
        display.GetTransform().SetParent({}, false);
        return Destroy(&display.GetSceneObject());
    }
    pool->push_back(&display);
    display.GetSceneObject().SetActive(false);
    display.GetTransform().SetParent(&GetTransform(), false);
}

}  // namespace Orvik::Rewards::Displays
