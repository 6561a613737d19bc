#include "engine/content/DataAsset.h"

#include "engine/core/Type.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {

void DataAsset::Describe(TypeBuilder<DataAsset>&) {}

void DataAsset::ActivateAsset(DataAsset& asset) {
    asset._isEnabled = true;
    CallHook(asset, "OnWake", [&] { asset.OnWake(); });
    CallHook(asset, "OnEnable", [&] { asset.OnEnable(); });
}

void DataAsset::DestroyAsset(DataAsset& asset) {
    if (asset._isEnabled) {
        asset._isEnabled = false;
        CallHook(asset, "OnDisable", [&] { asset.OnDisable(); });
        CallHook(asset, "OnDestroy", [&] { asset.OnDestroy(); });
    }
    Objects::EndLife(asset);
}

}  // namespace Engine
