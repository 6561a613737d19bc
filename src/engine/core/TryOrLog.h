#pragma once
#include "engine/core/Ref.h"

namespace Engine {

void LogCaughtError(const Ref<const Object>& context);  // logs the exception that the surrounding catch block has caught

// Calls a function. If it throws, logs the exception and returns false.
template <class Call> bool TryOrLog(const Call& call, const Ref<const Object>& context = {}) {
    try {
        call();
        return true;
    } catch (...) {
        LogCaughtError(context);
        return false;
    }
}

}  // namespace Engine
