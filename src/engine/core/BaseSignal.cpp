#include "engine/core/BaseSignal.h"

namespace Engine {

void BaseSignal::Dispatch(const Arguments& arguments) {
    const Ref<BaseSignal> self(this);  // becomes null if a listener destroys this object
    BaseListener(*this, arguments);
    if (self) OnceBaseListener(*this, arguments);
    if (self) OnceBaseListener.Clear();
}

void BaseSignal::RemoveAllListeners() {
    BaseListener.Clear();
    OnceBaseListener.Clear();
}

}  // namespace Engine
