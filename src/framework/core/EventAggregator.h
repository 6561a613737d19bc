#pragma once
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
// Handlers with priority High are called before those with Normal; within a priority, the latest registration is called first.
// Handlers get the event by value or const reference, so none can change it for the others. If a handler throws, Trigger() ends and its
// caller gets the exception.
//
// Changes to a priority whose handlers are being called take effect with the next event: an unregistered handler is still called, unless
// its object was destroyed, and a new one is not.
namespace Orvik::Core::Events {

struct IEvent {};
struct ICallbackEvent : IEvent {  // an event that also reports when it is complete
    virtual ~ICallbackEvent() = default;
    virtual Engine::CallbackList<ICallbackEvent&>& OnComplete() = 0;
};

template <class T> using EventHandler = Engine::Callback<void(const T&)>;
enum class HandlerPriority { High = 0, Normal = 1 };

class IEventAggregator {
public:
    virtual ~IEventAggregator() = default;
    virtual int GetNumberOfHandlers() const = 0;
    virtual void Trigger(std::type_index eventType) = 0;  // with a default-constructed event
    virtual void Dispose() = 0;
};

class EventAggregator : public Engine::RefTarget, public virtual Engine::AnyObject, public virtual IEventAggregator {
public:
    // If true, an exception only skips the remaining handlers of the same priority, and Trigger() throws the first one at its end.
    bool DelayExceptionsOnTrigger = false;

    template <std::derived_from<IEvent> T>
    void Register(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal, bool registerOnce = false) {
        std::unique_ptr<IHandlers>& level = HandlersOf(typeid(T)).ByPriority[static_cast<int>(priority)];
        if (!level) level = std::make_unique<Handlers<T>>();
        _numberOfHandlers += static_cast<Handlers<T>&>(*level).Add({std::move(handler), registerOnce});
    }
    template <std::derived_from<IEvent> T> void RegisterOnce(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal) {
        Register<T>(std::move(handler), priority, true);
    }
    // Removes the oldest registration of the handler in each priority.
    template <class T> void Unregister(const EventHandler<T>& handler) {
        const auto found = _handlersByType.find(typeid(T));
        if (found == _handlersByType.end()) return;
        for (std::unique_ptr<IHandlers>& level : found->second->ByPriority)
            if (level && static_cast<Handlers<T>&>(*level).Remove(handler)) --_numberOfHandlers;
    }

    template <std::derived_from<IEvent> T> void Trigger(const T& event) { CallHandlers(typeid(T), &event); }
    template <std::derived_from<IEvent> T> void TriggerAs(const T& event) { Trigger(event); }  // for an event of a class derived from T
    void Trigger(std::type_index eventType) override;
    void Trigger(const Engine::Type& eventType) { Trigger(*eventType.Data().TypeInfo); }

    // Called by a handler to end the running Trigger(). StopPropagation() still lets the other handlers of the same priority be called,
    // StopPropagationImmediately() does not.
    template <class T> void StopPropagation(const T&) { Stop(typeid(T), false); }
    template <class T> void StopPropagationImmediately(const T&) { Stop(typeid(T), true); }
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
            bool IsUsed = false;  // set when an InvokeOnce handler has been called
        };

        int Add(Item item) {  // also removes handlers whose object was destroyed; returns the change of the number of handlers
            const auto removed = RunningCalls == 0 ? std::erase_if(Items, [](const Item& each) { return !each.Handler.IsLive(); }) : 0;
            Items.push_back(std::move(item));
            return 1 - static_cast<int>(removed);
        }
        bool Remove(const EventHandler<T>& handler) {
            for (std::size_t i = 0; i < Items.size(); ++i) {
                if (Items[i].Disposed || !(Items[i].Handler == handler)) continue;
                Items[i].Disposed = true;
                if (RunningCalls == 0) Items.erase(Items.begin() + static_cast<std::ptrdiff_t>(i));
                return true;
            }
            return false;
        }
        void Trigger(const void* event, const EventPropagation& propagation, int& numberOfHandlers) override {
            struct CallScope {  // erases disposed items when the outermost call ends, also by an exception
                Handlers& Level;
                explicit CallScope(Handlers& level) : Level(level) { ++Level.RunningCalls; }
                ~CallScope() {
                    if (--Level.RunningCalls == 0) std::erase_if(Level.Items, [](const Item& item) { return item.Disposed; });
                }
            } scope(*this);
            for (std::size_t i = Items.size(); i-- > 0;) {
                const EventHandler<T> handler = Items[i].Handler;  // copied, because the call may add to Items
                if (Items[i].IsUsed) continue;
                Items[i].IsUsed = Items[i].InvokeOnce;  // before the call, which may trigger the same event
                try {
                    handler(*static_cast<const T*>(event));
                } catch (...) {
                    Items[i].IsUsed = false;
                    throw;
                }
                if (Items[i].InvokeOnce && !std::exchange(Items[i].Disposed, true)) --numberOfHandlers;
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
        EventPropagation Propagation;  // of the running Trigger()
    };
    PrioritizedHandlers& HandlersOf(std::type_index type) {
        std::shared_ptr<PrioritizedHandlers>& levels = _handlersByType[type];
        if (!levels) levels = std::make_shared<PrioritizedHandlers>();
        return *levels;
    }
    void CallHandlers(std::type_index type, const void* event);
    void Stop(std::type_index type, bool immediately);

    std::unordered_map<std::type_index, std::shared_ptr<PrioritizedHandlers>> _handlersByType;
    std::unordered_map<std::type_index, std::shared_ptr<void>> _eventInstancePool;
    int _numberOfHandlers = 0;
};

// Lets a coroutine wait for the next event of type T. Without a registered EventAggregator it waits forever.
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
