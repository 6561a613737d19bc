#pragma once
#include "engine/content/DataAsset.h"
#include "engine/core/TypeBuilder.h"

namespace Orvik::Core::Data {

// Base of data assets that run code when they are loaded or created. Derived classes override PlayModeStarted().
class EnhancedDataAsset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<EnhancedDataAsset>& type) { type.Base<DataAsset>(); }

protected:
    void OnEnable() override { PlayModeStarted(); }
    virtual void PlayModeStarted() {}
};

}  // namespace Orvik::Core::Data
