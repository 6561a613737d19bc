#pragma once
#include "engine/content/DataAsset.h"
#include "engine/core/TypeBuilder.h"

namespace Orvik::Core::Data {

// A base of authored assets: PlayModeStarted runs whenever the asset is enabled, that is, when it is loaded.
class EnhancedDataAsset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<EnhancedDataAsset>& type) { type.Base<DataAsset>(); }

protected:
    void OnEnable() override { PlayModeStarted(); }
    virtual void PlayModeStarted() {}
};

}  // namespace Orvik::Core::Data
