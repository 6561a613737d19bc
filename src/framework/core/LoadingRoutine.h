#pragma once
#include "engine/core/Routine.h"

// Interfaces for components that need time to load. GameLoaderOrdered and GameLoader run their loading routines.
namespace Orvik::Core {

struct IHasLoadingRoutine {
    virtual ~IHasLoadingRoutine() = default;
    virtual Engine::Routine LoadingRoutine() = 0;
    virtual float GetLoadingProgress() const = 0;  // 0 to 1
};

struct IHasAsyncLoadingRoutine : public virtual IHasLoadingRoutine {
    // GameLoaderOrdered starts this routine when LoadingRoutine() has ended, and loads the next components at the same time.
    virtual Engine::Routine AsyncLoadingRoutine() = 0;
};

}  // namespace Orvik::Core
