#pragma once
#include "engine/core/Signal.h"
#include "framework/data/CallbackPromise.h"

namespace Kelmar::Utils {

// A signal with five groups of listeners that come one after the other, the lowest priority value first. Who joins a group that is
// still to come is called in the same dispatch. A listener leaves with the priority it came with; an unlisted value means the standard
// one.
class PrioritySignal {
public:
    using CallbackPriority = Orvik::Utils::CallbackPriority;
    using Listener = Engine::Callback<void()>;

    void AddListener(Listener listener, CallbackPriority priority) { GetSignalByPriority(priority).AddListener(std::move(listener)); }
    void RemoveListener(const Listener& listener, CallbackPriority priority) { GetSignalByPriority(priority).RemoveListener(listener); }
    void AddOnce(Listener listener, CallbackPriority priority) { GetSignalByPriority(priority).AddOnce(std::move(listener)); }
    void RemoveOnceListener(const Listener& listener, CallbackPriority priority);
    void RemoveAllListeners();
    void Dispatch();
    Engine::Signal<>& GetSignalByPriority(CallbackPriority priority);

private:
    Engine::Signal<> _maxPriority, _highPriority, _standardPriority, _lowPriority, _veryLowPriority;
};

}  // namespace Kelmar::Utils
