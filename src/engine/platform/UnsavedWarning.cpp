#include "engine/platform/UnsavedWarning.h"

#include <atomic>
#include <string>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"

namespace Engine {

void WarnOfUnsavedData(const std::exception& reason) {
    static constinit ProcessState<std::atomic<bool>> isSaid;
    if (!dynamic_cast<const IoError*>(&reason)) return Log::Exception(reason);
    if (!isSaid->exchange(true)) Log::Error(std::string("Progress cannot be saved: ") + reason.what());
}

}  // namespace Engine
