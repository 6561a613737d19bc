#pragma once
#include "engine/core/Routine.h"

// Interfaces for components that need time to load. The start-up loader calls them.
namespace Orvik::Core {

struct IHasLoadingRoutine {
    virtual ~IHasLoadingRoutine() = default;
    virtual Engine::Routine LoadingRoutine() = 0;
    virtual float GetLoadingProgress() const = 0;  // 0 to 1, read in each frame while LoadingRoutine() runs
};

struct IHasAsyncLoadingRoutine : public virtual IHasLoadingRoutine {
    virtual Engine::Routine AsyncLoadingRoutine() = 0;  // starts after LoadingRoutine() and runs in parallel with the following steps
};

}  // namespace Orvik::Core
