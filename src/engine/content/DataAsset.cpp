#include "engine/content/DataAsset.h"

#include <utility>

#include "engine/core/Log.h"
#include "engine/core/Type.h"
#include "engine/scene/Stage.h"

namespace Engine {

void DataAsset::Describe(TypeBuilder<DataAsset>&) {}

namespace {
template <class Call> void Guarded(const DataAsset& asset, const char* hook, Call call) {
    const RunningHook running(&asset, hook);
    try {
        call();
    } catch (const std::exception& error) {
        Log::Exception(error, &asset);
    }
}
}  // namespace

void DataAsset::Begin(DataAsset& asset) {
    asset._isEnabled = true;
    Guarded(asset, "OnWake", [&] { asset.OnWake(); });
    Guarded(asset, "OnEnable", [&] { asset.OnEnable(); });
}

void DataAsset::End(DataAsset& asset) {
    if (std::exchange(asset._isEnabled, false)) {
        Guarded(asset, "OnDisable", [&] { asset.OnDisable(); });
        Guarded(asset, "OnDestroy", [&] { asset.OnDestroy(); });
    }
    Objects::End(asset);
}

}  // namespace Engine
