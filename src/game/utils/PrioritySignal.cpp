#include "game/utils/PrioritySignal.h"

namespace Kelmar::Utils {

PrioritySignal::Group& PrioritySignal::GetSignalByPriority(CallbackPriority priority) {
    // The groups are sorted by priority. Dispatch() calls the first group first.
    switch (priority) {
        case CallbackPriority::MaxPriority:
            return _groups[0];
        case CallbackPriority::HighPriority:
            return _groups[1];
        case CallbackPriority::StandardPriority:
            break;
        case CallbackPriority::LowPriority:
            return _groups[3];
        case CallbackPriority::VeryLowPriority:
            return _groups[4];
    }
    return _groups[2];  // StandardPriority, or a number that is not in the enum
}

void PrioritySignal::AddOnce(Listener listener, CallbackPriority priority) {
    Group& group = GetSignalByPriority(priority);
    if (!group.Once.Contains(listener)) group.Once.Add(std::move(listener));
}

void PrioritySignal::RemoveAllListeners() {
    for (Group& group : _groups) {
        group.Persistent.RemoveAllListeners();
        group.Once.Clear();
    }
}

void PrioritySignal::Dispatch() {
    for (Group& group : _groups) {
        group.Persistent.Dispatch();
        group.Once.CallAndClear();
    }
}

}  // namespace Kelmar::Utils
