#include "framework/core/EventAggregator.h"

#include <utility>

#include "engine/core/Error.h"

namespace Orvik::Core::Events {

void EventAggregator::CallHandlers(std::type_index type, const void* event) {
    const auto found = _handlersByType.find(type);
    if (found == _handlersByType.end()) return;
    const std::shared_ptr<PrioritizedHandlers> levels = found->second;  // keeps the handlers alive if one of them calls Dispose()
    struct Scope {  // a nested event of the same type can be stopped without stopping the outer one
        EventPropagation& Current;
        EventPropagation Outer = std::exchange(Current, {});
        ~Scope() { Current = Outer; }
    } scope{levels->Propagation};
    std::exception_ptr firstException;
    for (std::unique_ptr<IHandlers>& level : levels->ByPriority) {
        try {
            if (level) level->Trigger(event, levels->Propagation, _numberOfHandlers);
        } catch (...) {
            if (!DelayExceptionsOnTrigger) throw;
            if (!firstException) firstException = std::current_exception();
        }
        if (levels->Propagation.Stopped) break;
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
    if (found == _handlersByType.end()) return;  // nobody has registered for this type
    std::shared_ptr<void>& event = _eventInstancePool[eventType];
    for (const std::unique_ptr<IHandlers>& level : found->second->ByPriority)
        if (level && !event) event = level->MakeEvent();
    if (!event) throw Engine::ArgumentError("eventType", "an event of this class cannot be created without arguments");
    const std::shared_ptr<void> keptEvent = event;  // keeps the event alive if a handler calls Dispose()
    CallHandlers(eventType, keptEvent.get());
}

}  // namespace Orvik::Core::Events
