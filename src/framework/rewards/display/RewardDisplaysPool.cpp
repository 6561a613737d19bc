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
    auto& pool = _pools[&preset];
    while (preset.Pooled && !pool.empty()) {
        const Ref<ARewardDisplay> display = pool.back();
        pool.pop_back();
        if (!display) continue;  // the display has been destroyed

        if (parentTransform) display->GetTransform().SetParent(parentTransform, worldPositionStays);
        display->GetSceneObject().SetActive(true);
        return *display;
    }

    return preset.InstantiateDisplay(parentTransform, worldPositionStays);
}
void RewardDisplaysPool::ReleaseDisplay(ARewardDisplay& display) {
    const bool worldPositionStays = false;
    auto* pool = display.Preset ? &_pools[display.Preset] : nullptr;
    const bool hasRoom = pool && static_cast<int>(pool->size()) < display.Preset->MaxPoolSize;
    if (!hasRoom) {
        // Detach the display from its parent, so that ReleaseToPool() does not find the display again. Destroy() takes effect later in the
        // frame.
        display.GetTransform().SetParent({}, worldPositionStays);
        Destroy(&display.GetSceneObject());
        return;
    }

    // Hide the display and keep it for GetDisplay().
    pool->push_back(&display);
    display.GetSceneObject().SetActive(false);
    display.GetTransform().SetParent(&GetTransform(), worldPositionStays);
}

}  // namespace Orvik::Rewards::Displays
