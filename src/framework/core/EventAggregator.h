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

// The typed event bus. A kind of event is a small record that derives from IEvent:
//
//     struct EventEnemyKilled : IEvent { Engine::Ref<EnemyCharacterController> Enemy; };
//     bus->Register<EventEnemyKilled>({this, &Quest::OnEnemyKilled});
//     bus->Trigger(EventEnemyKilled{.Enemy = this});
//
// High comes before Normal; within a level the newest registration comes first. A handler gets the event by value or const
// reference, so nothing it does reaches the next one. Whoever leaves while its level is called is still called while it lives, whoever
// joins is not. An exception leaves Trigger at once.
namespace Orvik::Core::Events {

struct IEvent {};
struct ICallbackEvent : IEvent {  // also tells when it is complete
    virtual ~ICallbackEvent() = default;
    virtual Engine::CallbackList<ICallbackEvent&>& OnComplete() = 0;
};

template <class T> using EventHandler = Engine::Callback<void(const T&)>;
enum class HandlerPriority { High = 0, Normal = 1 };

class IEventAggregator {
public:
    virtual ~IEventAggregator() = default;
    virtual int GetNumberOfHandlers() const = 0;
    virtual void Trigger(std::type_index eventType) = 0;  // a default event of that class
    virtual void Dispose() = 0;
};

class EventAggregator : public Engine::Living, public virtual Engine::AnyObject, public virtual IEventAggregator {
public:
    bool DelayExceptionsOnTrigger = false;  // report the first exception only after the pass

    template <std::derived_from<IEvent> T>
    void Register(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal, bool registerOnce = false) {
        std::unique_ptr<IHandlers>& level = LevelsOf(typeid(T)).Handlers[static_cast<int>(priority)];
        if (!level) level = std::make_unique<Handlers<T>>();
        _numberOfHandlers += static_cast<Handlers<T>&>(*level).Add({std::move(handler), registerOnce});
    }
    template <std::derived_from<IEvent> T> void RegisterOnce(EventHandler<T> handler, HandlerPriority priority = HandlerPriority::Normal) {
        Register<T>(std::move(handler), priority, true);
    }
    // The oldest equal registration at each level.
    template <class T> void Unregister(const EventHandler<T>& handler) {
        const auto found = _levels.find(typeid(T));
        if (found == _levels.end()) return;
        for (std::unique_ptr<IHandlers>& level : found->second->Handlers)
            if (level && static_cast<Handlers<T>&>(*level).Remove(handler)) --_numberOfHandlers;
    }

    template <std::derived_from<IEvent> T> void Trigger(const T& event) { Pass(typeid(T), &event); }
    template <std::derived_from<IEvent> T> void TriggerAs(const T& event) { Trigger(event); }  // under T, whatever it is besides
    void Trigger(std::type_index eventType) override;
    void Trigger(const Engine::Type& eventType) { Trigger(*eventType.Data().Cpp); }

    // For a handler, until the end of its pass: the level's other handlers still come, or nobody any more.
    template <class T> void StopPropagation(const T&) { Stop(typeid(T), false); }
    template <class T> void StopPropagationImmediately(const T&) { Stop(typeid(T), true); }
    template <class T> bool IsStoppedImmediately(const T&) const {
        const auto found = _levels.find(typeid(T));
        return found != _levels.end() && found->second->Propagation.StoppedImmediately;
    }

    int GetNumberOfHandlers() const override { return _numberOfHandlers; }
    void Dispose() override {
        _levels.clear();
        _eventInstancePool.clear();
    }

private:
    struct EventPropagation {
        bool Stopped = false, StoppedImmediately = false;
    };
    struct IHandlers {
        virtual ~IHandlers() = default;
        virtual void Trigger(const void* event, const EventPropagation& propagation, int& numberOfHandlers) = 0;
        virtual std::shared_ptr<void> MakeEvent() const = 0;  // none: the class has no default
    };
    template <class T> struct Handlers final : IHandlers {
        struct Item {
            EventHandler<T> Handler;
            bool InvokeOnce = false, Disposed = false, IsUsed = false;  // a used one has had its only call
        };

        int Add(Item item) {  // how many more there are: those whose listener is gone leave
            const auto gone = Walks == 0 ? std::erase_if(Items, [](const Item& each) { return !each.Handler.IsLive(); }) : 0;
            Items.push_back(std::move(item));
            return 1 - static_cast<int>(gone);
        }
        bool Remove(const EventHandler<T>& handler) {
            for (std::size_t i = 0; i < Items.size(); ++i) {
                if (Items[i].Disposed || !(Items[i].Handler == handler)) continue;
                Items[i].Disposed = true;
                if (Walks == 0) Items.erase(Items.begin() + static_cast<std::ptrdiff_t>(i));
                return true;
            }
            return false;
        }
        void Trigger(const void* event, const EventPropagation& propagation, int& numberOfHandlers) override {
            struct Walk {  // entries that were given up go when the outermost walk is over, also after an exception
                Handlers& Level;
                explicit Walk(Handlers& level) : Level(level) { ++Level.Walks; }
                ~Walk() {
                    if (--Level.Walks == 0) std::erase_if(Level.Items, [](const Item& item) { return item.Disposed; });
                }
            } walk(*this);
            for (std::size_t i = Items.size(); i-- > 0;) {
                const EventHandler<T> handler = Items[i].Handler;  // the list may grow meanwhile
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
        int Walks = 0;
    };
    struct Levels {
        std::unique_ptr<IHandlers> Handlers[2];
        EventPropagation Propagation;  // of the running pass
    };
    Levels& LevelsOf(std::type_index type) {
        std::shared_ptr<Levels>& levels = _levels[type];
        if (!levels) levels = std::make_shared<Levels>();
        return *levels;
    }
    void Pass(std::type_index type, const void* event);
    void Stop(std::type_index type, bool immediately);

    std::unordered_map<std::type_index, std::shared_ptr<Levels>> _levels;
    std::unordered_map<std::type_index, std::shared_ptr<void>> _eventInstancePool;
    int _numberOfHandlers = 0;
};

// Lets a routine wait for the next event of a type; without a registered bus it waits for good.
template <class T> class WaitForEvent final : public Engine::WaitObject, public Engine::Living {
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
