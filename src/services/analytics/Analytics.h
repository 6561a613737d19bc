#pragma once
#include "engine/core/Signal.h"
#include "engine/platform/AnalyticsSdk.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"

// What players do, counted for those who make the game. Callers know the service IAnalytics; where the events go is authored: the manager
// hands everything on to the back-end in its scene.
//
//     AGame::WhenService<IAnalytics>().Then({this, [](Ref<IAnalytics> analytics) { analytics->LogEvent("new_user"); }});
//
// The service is there once its back-end is ready. What a back-end gets before that is lost.
namespace Orvik::Analytics {
using Engine::AnalyticsParameter;
using Engine::AnalyticsParameters;

class AnalyticsParamsBuilder : public AnalyticsParameters {
public:
    using AnalyticsParameters::AnalyticsParameters;
    void AddMultiple(const AnalyticsParameters& parameters) { insert(end(), parameters.begin(), parameters.end()); }
};

class IAnalytics {
public:
    virtual ~IAnalytics() = default;
    virtual void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) = 0;
    virtual void SetUserProperty(const std::string& propertyName, const std::string& value) = 0;
    virtual void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) = 0;
};

enum class AvailabilityState : int { Uninitialized = 0, Initialized = 1, Failed = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(AvailabilityState) { return {{{"Uninitialized", 0}, {"Initialized", 1}, {"Failed", 2}}}; }

class AAnalyticsImplementation : public Engine::Component, public virtual IAnalytics {  // a back-end
public:
    static void Describe(Engine::TypeBuilder<AAnalyticsImplementation>& type) { type.Base<Component>(); }
    virtual AvailabilityState Availability() const = 0;
    virtual Engine::Routine Initialize();  // may end before the back-end is ready
    Engine::Signal<AvailabilityState> AvailabilityStateChangeSignal;
};

class BaseAnalyticsManager : public Core::ALoadableServiceManager<IAnalytics>, public virtual IAnalytics {
public:
    static void Describe(Engine::TypeBuilder<BaseAnalyticsManager>& type);
    AAnalyticsImplementation* Implementation() const { return _Implementation.Get(); }
    void SetImplementation(Engine::Ref<AAnalyticsImplementation> implementation) { _Implementation = implementation; }
    void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) override;
    void SetUserProperty(const std::string& propertyName, const std::string& value) override;
    void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override;  // once for each change
    const std::string& LastScreenClass() const { return _lastScreenClass; }
    void SetLastScreenClass(std::string screenClass) { _lastScreenClass = std::move(screenClass); }

    // The player's time in the game, which events carry last. None: nobody measures it, or not for this player.
    std::optional<AnalyticsParameter> ParamTimeInGame() const;

protected:
    virtual std::string_view ParamTimeInGameID() const { return "timeInGame"; }

    // What the manager hears ends with it.
    template <class TEvent, class Handler> void RegisterEventHandler(Handler handler) {
        Core::AGame::NeededService<Core::Events::EventAggregator>().template Register<TEvent>({this, std::move(handler)});
    }
    template <class... A, class Listener> void RegisterSignalListener(Engine::Signal<A...>& signal, Listener listener) {
        signal.AddListener({this, std::move(listener)});
    }

    Engine::Routine ServiceLoadingRoutine() override;
    void OnLoaded() override;

private:
    void OnAvailabilityChanged(AvailabilityState state);

    Engine::Ref<AAnalyticsImplementation> _Implementation;
    std::string _lastScreenName, _lastScreenClass;
};

}  // namespace Orvik::Analytics
