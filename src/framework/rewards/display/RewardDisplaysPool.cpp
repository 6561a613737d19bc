#include "framework/rewards/display/RewardDisplaysPool.h"

using namespace Engine;

namespace Orvik::Rewards::Displays {

void RewardDisplaysPool::Describe(TypeBuilder<RewardDisplaysPool>& type) {
    type.Base<AServiceManager>().Field<&RewardDisplaysPool::RewardDisplayPresets>("RewardDisplayPresets");
}
void RewardDisplaysPool::OnStart() {
    for (const auto& preset : RewardDisplayPresets)
        for (int i = 0; preset && preset->Pooled && i < preset->InitInstances; ++i) ReleaseDisplay(preset->GetNewDisplay({}));
}
ARewardDisplay& RewardDisplaysPool::GetDisplay(ARewardDisplayPreset& preset, Ref<Transform> parentTransform, bool worldPositionStays) {
    auto& waiting = _pools[&preset];
    while (preset.Pooled && !waiting.empty()) {
        const Ref<ARewardDisplay> display = waiting.back();
        waiting.pop_back();
        if (!display) continue;
        if (parentTransform) display->GetTransform().SetParent(parentTransform, worldPositionStays);
        display->GetSceneObject().SetActive(true);
        return *display;
    }
    return preset.GetNewDisplay(parentTransform, worldPositionStays);
}
void RewardDisplaysPool::ReleaseDisplay(ARewardDisplay& display) {
    auto* waiting = display.Preset ? &_pools[display.Preset] : nullptr;
    if (!waiting || static_cast<int>(waiting->size()) >= display.Preset->MaxPoolSize) {
        display.GetTransform().SetParent({}, false);  // its container may be given back again before the frame ends
        return Destroy(&display.GetSceneObject());
    }
    waiting->push_back(&display);
    display.GetSceneObject().SetActive(false);
    display.GetTransform().SetParent(&GetTransform(), false);
}

}  // namespace Orvik::Rewards::Displays
