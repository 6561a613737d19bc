#include "framework/core/EventAggregator.h"

#include <utility>

#include "engine/core/Error.h"

namespace Orvik::Core::Events {

void EventAggregator::CallHandlers(std::type_index type, const void* event) {
    const auto found = _handlersByType.find(type);
    if (found == _handlersByType.end()) return;
    const std::shared_ptr<PrioritizedHandlers> eventHandlers = found->second;  // keeps the handlers alive if one of them calls Dispose()

    // A handler may trigger another event of the same type. Each event gets its own state, so stopping the inner event does not stop the
    // outer one.
    struct PropagationScope {
        EventPropagation& Current;
        EventPropagation Outer = std::exchange(Current, {});
        ~PropagationScope() { Current = Outer; }
    } scope{eventHandlers->Propagation};

    CallByPriority(*eventHandlers, event);
}

void EventAggregator::CallByPriority(PrioritizedHandlers& eventHandlers, const void* event) {
    std::exception_ptr firstException;
    for (std::unique_ptr<IHandlers>& handlers : eventHandlers.ByPriority) {
        try {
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

    // Create one event of each type, and reuse this event in later calls.
    std::shared_ptr<void>& pooledEvent = _eventInstancePool[eventType];
    for (const std::unique_ptr<IHandlers>& handlers : found->second->ByPriority) {
        if (pooledEvent) break;
        if (handlers) pooledEvent = handlers->MakeEvent();
    }
    if (!pooledEvent) throw Engine::ArgumentError("eventType", "an event of this class cannot be created without arguments");

    const std::shared_ptr<void> event = pooledEvent;  // keeps the event alive if a handler calls Dispose()
    CallHandlers(eventType, event.get());
}

}  // namespace Orvik::Core::Events
