#pragma once
#include "engine/core/Ref.h"

namespace Engine {

void LogCaughtError(const Ref<const Object>& whose);  // in a catch block

// Calls somebody whose error must not stop the others: it goes to the log, with the path of the object whose call it was.
template <class Call> bool Guarded(const Call& call, const Ref<const Object>& whose = {}) {
    try {
        call();
        return true;
    } catch (...) {
        LogCaughtError(whose);
        return false;
    }
}

}  // namespace Engine
