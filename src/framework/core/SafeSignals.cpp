#include "framework/core/SafeSignals.h"

#include "engine/core/ProcessState.h"

namespace Orvik::Utils::Signals {

Engine::CallbackList<const std::exception&>& BaseSafeSignal::OnExceptionEvent() {
    static constinit Engine::ProcessState<Engine::CallbackList<const std::exception&>> hook;
    return *hook;
}
void BaseSafeSignal::LogException(const std::exception& error) { OnExceptionEvent()(error); }

void BaseSafeSignal::Dispatch(const Arguments& arguments) {
    for (const BaseCallback& listener : std::vector(BaseListener)) listener(*this, arguments);
    for (const BaseCallback& listener : std::vector(OnceBaseListener)) listener(*this, arguments);
    OnceBaseListener.clear();
}
void BaseSafeSignal::RemoveAllListeners() {
    BaseListener.clear();
    OnceBaseListener.clear();
}

}  // namespace Orvik::Utils::Signals
