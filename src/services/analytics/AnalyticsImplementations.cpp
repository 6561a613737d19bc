#include "services/analytics/AnalyticsImplementations.h"

#include "engine/core/TryOrLog.h"
#include "engine/platform/AdMediation.h"

using namespace Engine;

namespace Orvik::Analytics {

void MultiAnalyticsManager::Describe(TypeBuilder<MultiAnalyticsManager>& type) {
    type.Base<AAnalyticsImplementation>().Field<&MultiAnalyticsManager::_Implementations>("_Implementations");
}
AvailabilityState MultiAnalyticsManager::Availability() const {
    bool isAnyUninitialized = false;
    for (const auto& implementation : _Implementations) {
        if (!implementation) continue;
        const AvailabilityState state = implementation->Availability();
        if (state == AvailabilityState::Initialized) return state;
        if (state == AvailabilityState::Uninitialized) isAnyUninitialized = true;
    }
    return isAnyUninitialized ? AvailabilityState::Uninitialized : AvailabilityState::Failed;
}
void MultiAnalyticsManager::OnWake() {
    for (const auto& implementation : _Implementations)
        if (implementation && implementation->Availability() != AvailabilityState::Initialized)
            implementation->AvailabilityStateChangeSignal.AddListener({this, &MultiAnalyticsManager::OnAvailabilityChanged});
}
Routine MultiAnalyticsManager::Initialize() {
    for (const auto& implementation : _Implementations)
        if (implementation) co_await implementation->Initialize();
}
void MultiAnalyticsManager::LogEvent(const std::string& eventName, const AnalyticsParameters& parameters) {
    for (const auto& implementation : _Implementations)
        if (implementation) implementation->LogEvent(eventName, parameters);
}
void MultiAnalyticsManager::SetUserProperty(const std::string& propertyName, const std::string& value) {
    for (const auto& implementation : _Implementations)
        if (implementation) implementation->SetUserProperty(propertyName, value);
}
void MultiAnalyticsManager::SetCurrentScreen(const std::string& screenName, const std::string& screenClass) {
    for (const auto& implementation : _Implementations)
        if (implementation) implementation->SetCurrentScreen(screenName, screenClass);
}

void MockAnalyticsImplementation::Describe(TypeBuilder<MockAnalyticsImplementation>& type) {
    type.Base<AAnalyticsImplementation>().Field<&MockAnalyticsImplementation::_Availability>("_Availability");
}

namespace AnalyticsSdk {

static Engine::AnalyticsSdk& Sdk() { return Engine::AnalyticsSdk::Current(); }

Routine AnalyticsSdkImplementation::Initialize() {
    const auto startCheck = [this] { Sdk().CheckDependencies({this, &AnalyticsSdkImplementation::OnDependenciesChecked}); };
    const bool isStarted = TryOrLog(startCheck, this);
    if (!isStarted) OnDependenciesChecked(false);
    co_return;
}
void AnalyticsSdkImplementation::OnDependenciesChecked(bool isAvailable) {
    const auto setAvailability = [this, isAvailable] {
        _availability = isAvailable ? AvailabilityState::Initialized : AvailabilityState::Failed;
        AvailabilityStateChangeSignal.Dispatch(_availability);
    };
    Core::AGame::CallOnMainThread({this, setAvailability});
}
// If the SDK throws an exception, these functions log it, and the game continues.
void AnalyticsSdkImplementation::LogEvent(const std::string& eventName, const AnalyticsParameters& parameters) {
    if (IsInitialized()) TryOrLog([&] { Sdk().LogEvent(eventName, parameters); }, this);
}
void AnalyticsSdkImplementation::SetUserProperty(const std::string& propertyName, const std::string& value) {
    if (IsInitialized()) TryOrLog([&] { Sdk().SetUserProperty(propertyName, value); }, this);
}
void AnalyticsSdkImplementation::SetCurrentScreen(const std::string& screenName, const std::string& screenClass) {
    using namespace AnalyticsNames;
    LogEvent(std::string(ScreenShown), {{std::string(ScreenName), screenName}, {std::string(ScreenClass), screenClass}});
}

}  // namespace AnalyticsSdk

namespace Mediation {

void MediationImpressionsTracking::OnWake() {
    AdMediation::Current().SignalImpressionSucceeded.AddListener({this, &MediationImpressionsTracking::OnImpression});
}
void MediationImpressionsTracking::OnImpression(const AdImpression& impression) {
    using namespace AnalyticsNames;
    auto* analytics = Core::AGame::Service<IAnalytics>();
    if (!analytics) return;

    AnalyticsParameters parameters;
    const auto add = [&](std::string_view name, AnalyticsValue value) { parameters.push_back({std::string(name), std::move(value)}); };
    add(AdvertPlatform, AdMediation::Current().Name());
    add(AdvertSource, impression.Network);
    add(AdvertUnit, impression.Unit);
    add(AdvertFormat, impression.InstanceName);
    add(AdvertCurrency, "USD");
    add(AdvertValue, impression.Revenue.value_or(0));
    analytics->LogEvent(std::string(AdvertShown), parameters);
}

}  // namespace Mediation
}  // namespace Orvik::Analytics
