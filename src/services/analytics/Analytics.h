#pragma once
#include "engine/core/Signal.h"
#include "engine/platform/AnalyticsSdk.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"

// The service IAnalytics sends analytics events. Its manager forwards the events to a back-end.
//
//     AGame::WhenService<IAnalytics>().Then({this, [](Ref<IAnalytics> analytics) { analytics->LogEvent("new_user"); }});
//
// The service is registered when the back-end is ready.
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

class AAnalyticsImplementation : public Engine::Component, public virtual IAnalytics {  // the base class of analytics back-ends
public:
    static void Describe(Engine::TypeBuilder<AAnalyticsImplementation>& type) { type.Base<Component>(); }
    virtual AvailabilityState Availability() const = 0;
    virtual Engine::Routine Initialize();  // starts the back-end; Availability() tells when it is ready
    Engine::Signal<AvailabilityState> AvailabilityStateChangeSignal;
};

class BaseAnalyticsManager : public Core::ALoadableServiceManager<IAnalytics>, public virtual IAnalytics {
public:
    static void Describe(Engine::TypeBuilder<BaseAnalyticsManager>& type);
    AAnalyticsImplementation* Implementation() const { return _Implementation.Get(); }
    void SetImplementation(Engine::Ref<AAnalyticsImplementation> implementation) { _Implementation = implementation; }
    void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) override;
    void SetUserProperty(const std::string& propertyName, const std::string& value) override;
    // Does nothing if both names are the same as in the last call.
    void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override;
    const std::string& LastScreenClass() const { return _lastScreenClass; }
    void SetLastScreenClass(std::string screenClass) { _lastScreenClass = std::move(screenClass); }

    // Returns the player's total time in the game, as a parameter for events. Returns nullopt if the time is unknown.
    std::optional<AnalyticsParameter> ParamTimeInGame() const;

protected:
    virtual std::string_view ParamTimeInGameID() const { return "timeInGame"; }

    // These two functions add listeners that are removed when the manager is destroyed.
    template <class TEvent, class Handler> void RegisterEventHandler(Handler handler) {
        Core::AGame::RequiredService<Core::Events::EventAggregator>().template Register<TEvent>({this, std::move(handler)});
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
