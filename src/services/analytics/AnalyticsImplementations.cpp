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
    for (const auto& each : _Implementations) {
        if (!each) continue;
        const AvailabilityState state = each->Availability();
        if (state == AvailabilityState::Initialized) return state;
        if (state == AvailabilityState::Uninitialized) isAnyUninitialized = true;
    }
    return isAnyUninitialized ? AvailabilityState::Uninitialized : AvailabilityState::Failed;
}
void MultiAnalyticsManager::OnWake() {
    for (const auto& each : _Implementations)
        if (each && each->Availability() != AvailabilityState::Initialized)
            each->AvailabilityStateChangeSignal.AddListener({this, &MultiAnalyticsManager::OnAvailabilityChanged});
}
Routine MultiAnalyticsManager::Initialize() {
    for (const auto& each : _Implementations)
        if (each) co_await each->Initialize();
}
void MultiAnalyticsManager::LogEvent(const std::string& eventName, const AnalyticsParameters& parameters) {
    for (const auto& each : _Implementations)
        if (each) each->LogEvent(eventName, parameters);
}
void MultiAnalyticsManager::SetUserProperty(const std::string& propertyName, const std::string& value) {
    for (const auto& each : _Implementations)
        if (each) each->SetUserProperty(propertyName, value);
}
void MultiAnalyticsManager::SetCurrentScreen(const std::string& screenName, const std::string& screenClass) {
    for (const auto& each : _Implementations)
        if (each) each->SetCurrentScreen(screenName, screenClass);
}

void MockAnalyticsImplementation::Describe(TypeBuilder<MockAnalyticsImplementation>& type) {
    type.Base<AAnalyticsImplementation>().Field<&MockAnalyticsImplementation::_Availability>("_Availability");
}

namespace AnalyticsSdk {

static Engine::AnalyticsSdk& Sdk() { return Engine::AnalyticsSdk::Current(); }

Routine AnalyticsSdkImplementation::Initialize() {
    const auto check = [this] { Sdk().CheckDependencies({this, &AnalyticsSdkImplementation::OnDependenciesChecked}); };
    if (!TryOrLog(check, this)) OnDependenciesChecked(false);
    co_return;
}
void AnalyticsSdkImplementation::OnDependenciesChecked(bool available) {
    Core::AGame::CallOnMainThread({this, [this, available] {
                                       _availability = available ? AvailabilityState::Initialized : AvailabilityState::Failed;
                                       AvailabilityStateChangeSignal.Dispatch(_availability);
                                   }});
}
// Events are logged in the middle of a level, which has to continue even if the SDK throws an error.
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
    if (auto* analytics = Core::AGame::Service<IAnalytics>())
        analytics->LogEvent(std::string(AdvertShown), {{std::string(AdvertPlatform), AdMediation::Current().Name()},
                                                       {std::string(AdvertSource), impression.Network},
                                                       {std::string(AdvertUnit), impression.Unit},
                                                       {std::string(AdvertFormat), impression.InstanceName},
                                                       {std::string(AdvertCurrency), "USD"},
                                                       {std::string(AdvertValue), impression.Revenue.value_or(0)}});
}

}  // namespace Mediation
}  // namespace Orvik::Analytics
