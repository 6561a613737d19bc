#pragma once
#include "engine/core/Ref.h"

namespace Engine {

void LogCaughtError(const Ref<const Object>& context);  // only to be called in a catch block

// Calls a function whose errors must not stop the caller. Returns false if it throws; the exception is then logged with the path of the
// context object.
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
