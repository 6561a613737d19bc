#include "services/analytics/Analytics.h"

#include "services/analytics/EngagementTimeTracker.h"

using namespace Engine;

namespace Orvik::Analytics {

Routine AAnalyticsImplementation::Initialize() { co_return; }

void BaseAnalyticsManager::Describe(TypeBuilder<BaseAnalyticsManager>& type) {
    type.Base<ALoadableServiceManager<IAnalytics>>().Field<&BaseAnalyticsManager::_Implementation>("_Implementation");
}
Routine BaseAnalyticsManager::ServiceLoadingRoutine() {
    if (_Implementation) co_await _Implementation->Initialize();
}
void BaseAnalyticsManager::OnLoaded() {
    if (!_Implementation) return;
    const bool isReady = _Implementation->Availability() == AvailabilityState::Initialized;
    if (isReady)
        ALoadableServiceManager::OnLoaded();  // registers the service
    else
        _Implementation->AvailabilityStateChangeSignal.AddListener({this, &BaseAnalyticsManager::OnAvailabilityChanged});
}
void BaseAnalyticsManager::OnAvailabilityChanged(AvailabilityState state) {
    if (state != AvailabilityState::Initialized) return;
    _Implementation->AvailabilityStateChangeSignal.RemoveListener({this, &BaseAnalyticsManager::OnAvailabilityChanged});
    ALoadableServiceManager::OnLoaded();
}

std::optional<AnalyticsParameter> BaseAnalyticsManager::ParamTimeInGame() const {
    const auto* tracker = Core::AGame::Service<EngagementTracking::IEngagementTimeTracker>();
    if (!tracker || !tracker->IsUserEligibleForTracking()) return std::nullopt;
    const std::optional<std::int64_t> seconds = tracker->TotalUserEngagement();
    if (!seconds) return std::nullopt;
    return AnalyticsParameter{std::string(ParamTimeInGameID()), *seconds};
}

void BaseAnalyticsManager::LogEvent(const std::string& eventName, const AnalyticsParameters& parameters) {
    if (_Implementation) _Implementation->LogEvent(eventName, parameters);
}
void BaseAnalyticsManager::SetUserProperty(const std::string& propertyName, const std::string& value) {
    if (_Implementation) _Implementation->SetUserProperty(propertyName, value);
}
void BaseAnalyticsManager::SetCurrentScreen(const std::string& screenName, const std::string& screenClass) {
    if (screenName == _lastScreenName && screenClass == _lastScreenClass) return;
    if (_Implementation) _Implementation->SetCurrentScreen(screenName, screenClass);
    _lastScreenName = screenName;
    _lastScreenClass = screenClass;
}

}  // namespace Orvik::Analytics
