#include "framework/core/EventAggregator.h"

#include <utility>

#include "engine/core/Error.h"
#include "engine/core/ScopeExit.h"

namespace Orvik::Core::Events {

void EventAggregator::CallHandlers(std::type_index type, const void* event) {
    const auto found = _handlersByType.find(type);
    if (found == _handlersByType.end()) return;
    const std::shared_ptr<PrioritizedHandlers> eventHandlers = found->second;  // keeps the handlers alive if one of them calls Dispose()

    // A handler may trigger another event of the same type. Each event has its own EventPropagation, so that stopping the inner event does
    // not stop the outer one.
    const Engine::ScopedValue newPropagation(eventHandlers->Propagation, {});
    CallByPriority(*eventHandlers, event);
}

void EventAggregator::CallByPriority(PrioritizedHandlers& eventHandlers, const void* event) {
    std::exception_ptr firstException;
    for (std::unique_ptr<IHandlers>& handlers : eventHandlers.ByPriority) {
        try {
            // Trigger() removes the handlers that were registered for a single event, and subtracts them from _numberOfHandlers.
            if (handlers) handlers->Trigger(event, eventHandlers.Propagation, _numberOfHandlers);
        } catch (...) {
            if (!DelayExceptionsOnTrigger) throw;
            if (!firstException) firstException = std::current_exception();
        }
        if (eventHandlers.Propagation.Stopped) break;
    }
    if (firstException) std::rethrow_exception(firstException);
}

void EventAggregator::Stop(std::type_index type, bool immediately) {
    EventPropagation& propagation = HandlersOf(type).Propagation;
    propagation.Stopped = true;
    propagation.StoppedImmediately |= immediately;
}

void EventAggregator::Trigger(std::type_index eventType) {
    const auto found = _handlersByType.find(eventType);
    if (found == _handlersByType.end()) return;
    const std::shared_ptr<void> event = GetOrMakeEvent(eventType, *found->second);  // stays alive if a handler calls Dispose()
    CallHandlers(eventType, event.get());
}

// Returns a default-constructed event of this type. Later calls return the same event until Dispose() is called.
std::shared_ptr<void> EventAggregator::GetOrMakeEvent(std::type_index eventType, const PrioritizedHandlers& eventHandlers) {
    std::shared_ptr<void>& event = _eventInstancePool[eventType];
    for (const std::unique_ptr<IHandlers>& handlers : eventHandlers.ByPriority) {
        if (event) break;
        if (handlers) event = handlers->MakeEvent();
    }
    if (!event) throw Engine::ArgumentError("eventType", "an event of this class cannot be created without arguments");
    return event;
}

}  // namespace Orvik::Core::Events
