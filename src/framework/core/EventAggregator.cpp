#include "framework/core/EventAggregator.h"

#include <utility>

#include "engine/core/Error.h"

namespace Orvik::Core::Events {

void EventAggregator::Pass(std::type_index type, const void* event) {
    const auto found = _levels.find(type);
    if (found == _levels.end()) return;
    const std::shared_ptr<Levels> levels = found->second;  // a handler may dispose of the bus
    struct Scope {                                         // a stop ends this pass, not one around it
        EventPropagation& Current;
        EventPropagation Outer = std::exchange(Current, {});
        ~Scope() { Current = Outer; }
    } scope{levels->Propagation};
    std::exception_ptr first;
    for (std::unique_ptr<IHandlers>& level : levels->Handlers) {
        try {
            if (level) level->Trigger(event, levels->Propagation, _numberOfHandlers);
        } catch (...) {
            if (!DelayExceptionsOnTrigger) throw;
            if (!first) first = std::current_exception();
        }
        if (levels->Propagation.Stopped) break;
    }
    if (first) std::rethrow_exception(first);
}

void EventAggregator::Stop(std::type_index type, bool immediately) {
    EventPropagation& propagation = LevelsOf(type).Propagation;
    propagation.Stopped = true;
    propagation.StoppedImmediately |= immediately;
}

void EventAggregator::Trigger(std::type_index eventType) {
    const auto found = _levels.find(eventType);
    if (found == _levels.end()) return;  // nobody hears it
    std::shared_ptr<void>& event = _eventInstancePool[eventType];
    for (const std::unique_ptr<IHandlers>& level : found->second->Handlers)
        if (level && !event) event = level->MakeEvent();
    if (!event) throw Engine::ArgumentError("eventType", "an event of this class needs values of its own");
    const std::shared_ptr<void> passed = event;  // a handler may dispose of the bus
    Pass(eventType, passed.get());
}

}  // namespace Orvik::Core::Events
