#pragma once
#include "engine/core/Routine.h"

// What the start-up loader runs on the components of its templates.
namespace Orvik::Core {

struct IHasLoadingRoutine {
    virtual ~IHasLoadingRoutine() = default;
    virtual Engine::Routine LoadingRoutine() = 0;  // run to its end
    virtual float GetLoadingProgress() const = 0;  // 0 to 1, asked once a frame meanwhile
};

struct IHasAsyncLoadingRoutine : public virtual IHasLoadingRoutine {
    virtual Engine::Routine AsyncLoadingRoutine() = 0;  // a tail that runs beside what follows
};

}  // namespace Orvik::Core
