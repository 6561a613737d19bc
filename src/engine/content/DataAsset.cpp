#include "engine/content/DataAsset.h"

#include <utility>

#include "engine/core/Type.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {

void DataAsset::Describe(TypeBuilder<DataAsset>&) {}

void DataAsset::ActivateAsset(DataAsset& asset) {
    asset._isEnabled = true;
    RunningHook::Run(asset, "OnWake", [&] { asset.OnWake(); });
    RunningHook::Run(asset, "OnEnable", [&] { asset.OnEnable(); });
}

void DataAsset::DestroyAsset(DataAsset& asset) {
    if (std::exchange(asset._isEnabled, false)) {
        RunningHook::Run(asset, "OnDisable", [&] { asset.OnDisable(); });
        RunningHook::Run(asset, "OnDestroy", [&] { asset.OnDestroy(); });
    }
    Objects::EndLife(asset);
}

}  // namespace Engine
