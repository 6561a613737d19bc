#include "framework/core/SafeSignals.h"

#include "engine/core/Resettable.h"

namespace Orvik::Utils::Signals {

Engine::SharedCallbackList<const std::exception&>& BaseSafeSignal::OnExceptionEvent() {
    static constinit Engine::Resettable<Engine::SharedCallbackList<const std::exception&>> hook;
    return *hook;
}
void BaseSafeSignal::LogException(const std::exception& error) { OnExceptionEvent()(error); }

}  // namespace Orvik::Utils::Signals

namespace Orvik::Core::GlobalManager {

void SignalExtensions::DispatchOnEOF(Engine::Signal<>& signal) {
    AGame::AddEOFCallback({&Engine::GetBaseSignal(signal), &Engine::BaseSignalOf<>::DispatchSignal});
}

}  // namespace Orvik::Core::GlobalManager
