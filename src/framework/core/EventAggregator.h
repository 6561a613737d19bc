#pragma once
#include <algorithm>
#include <concepts>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/core/Type.h"
#include "engine/core/Value.h"
#include "framework/core/AGame.h"

// The event bus. Each type of event is a struct that derives from IEvent:
//
//     struct EventEnemyKilled : IEvent { Engine::Ref<EnemyCharacterController> Enemy; };
//     bus->Register<EventEnemyKilled>({this, &Quest::OnEnemyKilled});
//     bus->Trigger(EventEnemyKilled{.Enemy = this});
//
// Handlers with priority High are called before those with Normal. Among handlers with the same priority, the latest one is called first.
// If a handler throws, Trigger() throws the exception and calls no further handlers, unless DelayExceptionsOnTrigger is true.
//
// Handlers may be registered and unregistered while an event is being handled. An unregistered handler may still be called for this event.
namespace Orvik::Core::Events {

struct IEvent {};
struct ICallbackEvent : IEvent {  // an event with a list of callbacks for its completion
    virtual ~ICallbackEvent() = default;
    virtual Engine::CallbackList<ICallbackEvent&>& OnComplete() = 0;
};

template <class T> using EventHandler = Engine::Callback<void(const T&)>;
enum class HandlerPriority { High = 0, Normal = 1 };

class IEventAggregator {
public:
    virtual ~IEventAggregator() = default;
    virtual int GetNumberOfHandlers() const = 0;
    virtual void Trigger(std::type_index eventType) = 0;  // sends a default-constructed event of this type
    virtual void Dispose() = 0;
};

class EventAggregator : public Engine::RefTarget, public virtual Engine::AnyObject, public virtual IEventAggregator {
public:
    // By default, Trigger() ends when a handler throws an exception. If DelayExceptionsOnTrigger is true, an exception only skips the
    // remaining handlers of the same priority, and Trigger() throws the first exception at the end.
    bool DelayExceptionsOnTrigger = false;

    template <std::derived_from<IEvent> T>
    void Register(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal, bool registerOnce = false) {
        std::unique_ptr<IHandlers>& handlers = HandlersOf(typeid(T)).ByPriority[static_cast<int>(priority)];
        if (!handlers) handlers = std::make_unique<Handlers<T>>();
        _numberOfHandlers += static_cast<Handlers<T>&>(*handlers).Add({std::move(handler), registerOnce});
    }
    template <std::derived_from<IEvent> T> void RegisterOnce(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal) {
        Register<T>(std::move(handler), priority, /*registerOnce=*/true);
    }
    // If the handler is registered several times, removes only the oldest registration of each priority.
    template <class T> void Unregister(const EventHandler<T>& handler) {
        const auto found = _handlersByType.find(typeid(T));
        if (found == _handlersByType.end()) return;
        for (std::unique_ptr<IHandlers>& handlers : found->second->ByPriority)
            if (handlers && static_cast<Handlers<T>&>(*handlers).Remove(handler)) --_numberOfHandlers;
    }

    template <std::derived_from<IEvent> T> void Trigger(const T& event) { CallHandlers(typeid(T), &event); }
    // Sends an event of a class that is derived from T to the handlers of T: TriggerAs<T>(event).
    template <std::derived_from<IEvent> T> void TriggerAs(const T& event) { Trigger(event); }
    void Trigger(std::type_index eventType) override;
    void Trigger(const Engine::Type& eventType) { Trigger(*eventType.Data().TypeInfo); }

    // For handlers: StopPropagation() skips the handlers of lower priority, StopPropagationImmediately() skips all further handlers.
    template <class T> void StopPropagation(const T&) { Stop(typeid(T), /*immediately=*/false); }
    template <class T> void StopPropagationImmediately(const T&) { Stop(typeid(T), /*immediately=*/true); }
    template <class T> bool IsStoppedImmediately(const T&) const {
        const auto found = _handlersByType.find(typeid(T));
        return found != _handlersByType.end() && found->second->Propagation.StoppedImmediately;
    }

    int GetNumberOfHandlers() const override { return _numberOfHandlers; }
    void Dispose() override {
        _handlersByType.clear();
        _eventInstancePool.clear();
    }

private:
    struct EventPropagation {
        bool Stopped = false, StoppedImmediately = false;
    };
    struct IHandlers {
        virtual ~IHandlers() = default;
        virtual void Trigger(const void* event, const EventPropagation& propagation, int& numberOfHandlers) = 0;
        virtual std::shared_ptr<void> MakeEvent() const = 0;  // null if the class has no default constructor
    };
    template <class T> struct Handlers final : IHandlers {
        struct Item {
            EventHandler<T> Handler;
            bool InvokeOnce = false, Disposed = false;
            bool IsUsed = false;  // prevents a second call of an InvokeOnce handler; reset if the handler throws
        };

        // Returns by how much the number of handlers has changed. If no handler in this list is running, Add() also removes the handlers of
        // destroyed objects.
        int Add(Item item) {
            int removedCount = 0;
            if (RunningCalls == 0)
                removedCount = static_cast<int>(std::erase_if(Items, [](const Item& existing) { return !existing.Handler.IsLive(); }));
            Items.push_back(std::move(item));
            return 1 - removedCount;
        }
        bool Remove(const EventHandler<T>& handler) {
            const auto found =
                std::find_if(Items.begin(), Items.end(), [&](const Item& item) { return !item.Disposed && item.Handler == handler; });
            if (found == Items.end()) return false;
            found->Disposed = true;
            if (RunningCalls == 0) Items.erase(found);
            return true;
        }
        void Trigger(const void* event, const EventPropagation& propagation, int& numberOfHandlers) override {
            // A handler may trigger the same event again, so calls can be nested. Disposed items are only erased when the outermost call
            // ends, because the outer calls still use the list. The destructor does this even after an exception.
            struct CallScope {
                Handlers& Owner;
                explicit CallScope(Handlers& owner) : Owner(owner) { ++Owner.RunningCalls; }
                ~CallScope() {
                    --Owner.RunningCalls;
                    if (Owner.RunningCalls == 0) std::erase_if(Owner.Items, [](const Item& item) { return item.Disposed; });
                }
            } scope(*this);

            for (std::size_t i = Items.size(); i-- > 0;) {
                if (Items[i].IsUsed) continue;
                Items[i].IsUsed = Items[i].InvokeOnce;             // set before the call: the handler may trigger the event again
                const EventHandler<T> handler = Items[i].Handler;  // copied: the handler may add to Items
                try {
                    handler(*static_cast<const T*>(event));
                } catch (...) {
                    Items[i].IsUsed = false;
                    throw;
                }
                if (Items[i].InvokeOnce && !Items[i].Disposed) {
                    Items[i].Disposed = true;
                    --numberOfHandlers;
                }
                if (propagation.StoppedImmediately) break;
            }
        }
        std::shared_ptr<void> MakeEvent() const override {
            if constexpr (std::default_initializable<T>)
                return std::make_shared<T>();
            else
                return {};
        }

        std::vector<Item> Items;
        int RunningCalls = 0;
    };
    struct PrioritizedHandlers {  // the handlers of one event type, by HandlerPriority
        std::unique_ptr<IHandlers> ByPriority[2];
        EventPropagation Propagation;  // whether a handler has stopped the current event
    };
    void CallByPriority(PrioritizedHandlers& eventHandlers, const void* event);
    PrioritizedHandlers& HandlersOf(std::type_index type) {
        std::shared_ptr<PrioritizedHandlers>& handlers = _handlersByType[type];
        if (!handlers) handlers = std::make_shared<PrioritizedHandlers>();
        return *handlers;
    }
    void CallHandlers(std::type_index type, const void* event);
    std::shared_ptr<void> GetOrMakeEvent(std::type_index eventType, const PrioritizedHandlers& eventHandlers);
    void Stop(std::type_index type, bool immediately);

    std::unordered_map<std::type_index, std::shared_ptr<PrioritizedHandlers>> _handlersByType;
    std::unordered_map<std::type_index, std::shared_ptr<void>> _eventInstancePool;
    int _numberOfHandlers = 0;
};

// Lets a coroutine wait for the next event of type T. Register an EventAggregator first; without one, the coroutine waits forever.
template <class T> class WaitForEvent final : public Engine::WaitObject, public Engine::RefTarget {
public:
    WaitForEvent() {
        if (auto* bus = AGame::Service<EventAggregator>()) bus->template Register<T>({this, &WaitForEvent::OnEventTriggered});
    }
    ~WaitForEvent() override { StopListening(); }
    bool KeepWaiting() override { return !_isCompleted; }

private:
    void OnEventTriggered(const T&) {
        _isCompleted = true;
        StopListening();
    }
    void StopListening() {
        if (auto* bus = AGame::Service<EventAggregator>()) bus->template Unregister<T>({this, &WaitForEvent::OnEventTriggered});
    }
    bool _isCompleted = false;
};

}  // namespace Orvik::Core::Events
