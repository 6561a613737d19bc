#include "engine/core/Callback.h"

#include "engine/core/Log.h"

namespace Engine {

void LogListenerError() noexcept {
    try {
        throw;
    } catch (const std::exception& error) {
        Log::Exception(error);
    } catch (...) {
        Log::Error("A listener ended with an error of unknown kind.");
    }
}

void Closure::Hold(Closure* closure) noexcept {
    if (closure) closure->_holders.fetch_add(1, std::memory_order_relaxed);
}
void Closure::Drop(Closure* closure) noexcept {
    if (closure && closure->_holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete closure;
}

}  // namespace Engine
