#pragma once
#include <array>

#include "engine/core/Signal.h"
#include "framework/data/CallbackPromise.h"

namespace Kelmar::Utils {

// A signal that calls its listeners in five groups, the group with the lowest priority value first. A listener that is added during a
// dispatch is still called if its group has not had its turn. Listeners must be removed with the priority they were added with. Values that
// are not in the enum count as StandardPriority.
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
    void AddOnce(Listener listener, CallbackPriority priority);  // called after the lasting listeners of its group
    void RemoveOnceListener(const Listener& listener, CallbackPriority priority) { GetSignalByPriority(priority).Once.Remove(listener); }
    void RemoveAllListeners();
    void Dispatch();

    struct Group {
        Engine::Signal<> Persistent;
        Engine::CallbackList<> Once;
    };
    Group& GetSignalByPriority(CallbackPriority priority);

private:
    std::array<Group, 5> _groups;
};

}  // namespace Kelmar::Utils
