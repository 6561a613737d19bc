#pragma once
#include <array>

#include "engine/core/Signal.h"
#include "framework/data/CallbackPromise.h"

namespace Kelmar::Utils {

// A signal whose listeners have one of five priorities. Dispatch() calls the listeners with MaxPriority first and those with
// VeryLowPriority last. To remove a listener, pass the priority with which it was added.
class PrioritySignal {
public:
    using CallbackPriority = Orvik::Utils::CallbackPriority;
    using Listener = Engine::Callback<void()>;

    void AddListener(Listener listener, CallbackPriority priority) {
        GetSignalByPriority(priority).Persistent.AddListener(std::move(listener));
    }
    void RemoveListener(const Listener& listener, CallbackPriority priority) {
        GetSignalByPriority(priority).Persistent.RemoveListener(listener);
    }
    // The listener is called once and then removed. The permanent listeners with the same priority are called first.
    void AddOnce(Listener listener, CallbackPriority priority);
    void RemoveOnceListener(const Listener& listener, CallbackPriority priority) { GetSignalByPriority(priority).Once.Remove(listener); }
    void RemoveAllListeners();
    void Dispatch();

    struct Group {
        Engine::Signal<> Persistent;
        Engine::CallbackList<> Once;
    };
    Group& GetSignalByPriority(CallbackPriority priority);

private:
    std::array<Group, 5> _groups;  // from MaxPriority to VeryLowPriority
};

}  // namespace Kelmar::Utils
