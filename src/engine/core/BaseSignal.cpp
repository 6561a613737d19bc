#include "engine/core/BaseSignal.h"

namespace Engine {

void BaseSignal::Dispatch(const Arguments& arguments) {
    BaseListener(*this, arguments);
    OnceBaseListener(*this, arguments);
    OnceBaseListener.Clear();
}

void BaseSignal::RemoveAllListeners() {
    BaseListener.Clear();
    OnceBaseListener.Clear();
}

}  // namespace Engine
