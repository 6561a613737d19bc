#pragma once
#include <vector>

#include "services/analytics/Analytics.h"

namespace Engine {
struct AdImpression;
}

// Analytics back-ends.
namespace Orvik::Analytics {

class MultiAnalyticsManager : public AAnalyticsImplementation {  // forwards to several back-ends; ready as soon as one back-end is ready
public:
    static void Describe(Engine::TypeBuilder<MultiAnalyticsManager>& type);
    AvailabilityState Availability() const override;
    Engine::Routine Initialize() override;
    void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) override;
    void SetUserProperty(const std::string& propertyName, const std::string& value) override;
    void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override;

protected:
    void OnWake() override;

private:
    void OnAvailabilityChanged(AvailabilityState) { AvailabilityStateChangeSignal.Dispatch(Availability()); }
    std::vector<Engine::Ref<AAnalyticsImplementation>> _Implementations;
};

class MockAnalyticsImplementation : public AAnalyticsImplementation {  // a back-end that discards all events
public:
    static void Describe(Engine::TypeBuilder<MockAnalyticsImplementation>& type);
    AvailabilityState Availability() const override { return _Availability; }
    void LogEvent(const std::string&, const AnalyticsParameters& = {}) override {}
    void SetUserProperty(const std::string&, const std::string&) override {}
    void SetCurrentScreen(const std::string&, const std::string&) override {}

private:
    AvailabilityState _Availability = AvailabilityState::Initialized;
};

namespace AnalyticsSdk {

class AnalyticsSdkImplementation : public AAnalyticsImplementation {  // forwards to the AnalyticsSdk (engine/platform/AnalyticsSdk.h)
public:
    static void Describe(Engine::TypeBuilder<AnalyticsSdkImplementation>& type) { type.Base<AAnalyticsImplementation>(); }
    AvailabilityState Availability() const override { return _availability; }
    bool IsInitialized() const { return _availability == AvailabilityState::Initialized; }
    Engine::Routine Initialize() override;
    void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) override;
    void SetUserProperty(const std::string& propertyName, const std::string& value) override;
    void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override;

private:
    void OnDependenciesChecked(bool isAvailable);  // may be called on any thread

    AvailabilityState _availability = AvailabilityState::Uninitialized;
};

}  // namespace AnalyticsSdk

namespace Mediation {

class MediationImpressionsTracking : public Engine::Component {  // sends the revenue of adverts to analytics
public:
    static void Describe(Engine::TypeBuilder<MediationImpressionsTracking>& type) { type.Base<Component>(); }

protected:
    void OnWake() override;

private:
    void OnImpression(const Engine::AdImpression& impression);
};

}  // namespace Mediation
}  // namespace Orvik::Analytics
