#pragma once
#include <array>

#include "engine/core/Signal.h"
#include "framework/data/CallbackPromise.h"

namespace Kelmar::Utils {

// A signal with five groups of listeners that come one after the other, the lowest priority value first. Whoever joins a group that is
// still to come is called in the same dispatch. A listener leaves with the priority it came with; an unlisted value means the standard
// one.
class PrioritySignal {
public:
    using CallbackPriority = Orvik::Utils::CallbackPriority;
    using Listener = Engine::Callback<void()>;

    void AddListener(Listener listener, CallbackPriority priority) {
        GetSignalByPriority(priority).Lasting.AddListener(std::move(listener));
    }
    void RemoveListener(const Listener& listener, CallbackPriority priority) {
        GetSignalByPriority(priority).Lasting.RemoveListener(listener);
    }
    void AddOnce(Listener listener, CallbackPriority priority);  // called after the lasting ones of its group
    void RemoveOnceListener(const Listener& listener, CallbackPriority priority) { GetSignalByPriority(priority).Once.Remove(listener); }
    void RemoveAllListeners();
    void Dispatch();

    struct Group {
        Engine::Signal<> Lasting;
        Engine::CallbackList<> Once;
    };
    Group& GetSignalByPriority(CallbackPriority priority);

private:
    std::array<Group, 5> _groups;
};

}  // namespace Kelmar::Utils
