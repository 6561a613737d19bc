#pragma once
#include "engine/scene/Component.h"
#include "framework/core/LoadingRoutine.h"

namespace Kelmar::Data {

class SaveDataLoader : public Engine::Component, public virtual Orvik::Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<SaveDataLoader>& type);
    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override;
};

}  // namespace Kelmar::Data
