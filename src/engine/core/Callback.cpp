#include "engine/core/Callback.h"

namespace Engine {

void Closure::Hold(Closure* closure) noexcept {
    if (closure) closure->_holders.fetch_add(1, std::memory_order_relaxed);
}
void Closure::Drop(Closure* closure) noexcept {
    if (closure && closure->_holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete closure;
}

}  // namespace Engine
