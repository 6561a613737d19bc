#pragma once
#include "engine/core/Signal.h"
#include "engine/platform/AnalyticsSdk.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"

// Reports what players do to the makers of the game. The game only uses the service IAnalytics. Its manager forwards everything to the
// back-end that is set in the scene.
//
//     AGame::WhenService<IAnalytics>().Then({this, [](Ref<IAnalytics> analytics) { analytics->LogEvent("new_user"); }});
//
// The service is registered once its back-end is ready. A back-end ignores events that it receives before that.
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
    void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override;  // ignores repeated screens
    const std::string& LastScreenClass() const { return _lastScreenClass; }
    void SetLastScreenClass(std::string screenClass) { _lastScreenClass = std::move(screenClass); }

    // The player's total time in the game, as the last parameter of events. Returns nullopt if it is not measured for this player.
    std::optional<AnalyticsParameter> ParamTimeInGame() const;

protected:
    virtual std::string_view ParamTimeInGameID() const { return "timeInGame"; }

    // These listeners are removed when the manager is destroyed.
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
