#include "framework/rewards/display/RewardDisplaysPool.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

void RewardDisplaysPool::Describe(TypeBuilder<RewardDisplaysPool>& type) {
    type.Base<AServiceManager>().Field<&RewardDisplaysPool::RewardDisplayPresets>("RewardDisplayPresets");
}
void RewardDisplaysPool::OnStart() {
    for (const auto& preset : RewardDisplayPresets) {
        if (!preset || !preset->Pooled) continue;
        for (int i = 0; i < preset->InitInstances; ++i) ReleaseDisplay(preset->InstantiateDisplay({}));
    }
}
ARewardDisplay& RewardDisplaysPool::GetDisplay(ARewardDisplayPreset& preset, Ref<Transform> parentTransform, bool worldPositionStays) {
    ARewardDisplay* pooledDisplay = preset.Pooled ? TakeFromPool(_pools[&preset]) : nullptr;
    if (!pooledDisplay) return preset.InstantiateDisplay(parentTransform, worldPositionStays);

    if (parentTransform) pooledDisplay->GetTransform().SetParent(parentTransform, worldPositionStays);
    pooledDisplay->GetSceneObject().SetActive(true);
    return *pooledDisplay;
}
ARewardDisplay* RewardDisplaysPool::TakeFromPool(Pool& pool) {
    while (!pool.empty()) {
        const Ref<ARewardDisplay> display = pool.back();
        pool.pop_back();
        if (display) return display.Get();  // null if the display was destroyed while it was in the pool
    }
    return nullptr;
}

static void DestroyDisplay(ARewardDisplay& display) {
    // Detach the display from its parent, so that ReleaseToPool() does not find the display again. Destroy() takes effect later in the
    // frame.
    display.GetTransform().SetParent({}, /*keepWorldPose=*/false);
    Destroy(&display.GetSceneObject());
}
void RewardDisplaysPool::ReleaseDisplay(ARewardDisplay& display) {
    if (!display.Preset) {  // without a preset, there is no pool for the display
        DestroyDisplay(display);
        return;
    }

    Pool& pool = _pools[display.Preset];  // creates an empty pool if the preset has none
    const bool isPoolFull = static_cast<int>(pool.size()) >= display.Preset->MaxPoolSize;
    if (isPoolFull) {
        DestroyDisplay(display);
        return;
    }

    // Hide the display and keep it for GetDisplay().
    pool.push_back(&display);
    display.GetSceneObject().SetActive(false);
    display.GetTransform().SetParent(&GetTransform(), /*keepWorldPose=*/false);
}

}  // namespace Orvik::Rewards::Displays
