#include "services/analytics/Analytics.h"

#include "engine/platform/AdMediation.h"

using namespace Engine;

namespace Orvik::Analytics {

Routine BaseAnalyticsManager::ServiceLoadingRoutine() {
    AnalyticsSdk::Current().CheckDependencies({this, &BaseAnalyticsManager::OnDependenciesChecked});
    AdMediation::Current().SignalImpressionSucceeded.AddListener({this, &BaseAnalyticsManager::OnImpression});
    co_return;
}
void BaseAnalyticsManager::OnDependenciesChecked(bool available) {
    if (available) Core::AGame::CallOnMainThread({this, &BaseAnalyticsManager::OnAvailable});
}
void BaseAnalyticsManager::OnAvailable() {
    _isAvailable = true;
    OnLoaded();
}
void BaseAnalyticsManager::LogEvent(const std::string& eventName, const AnalyticsParameters& parameters) {
    if (_isAvailable) AnalyticsSdk::Current().LogEvent(eventName, parameters);
}
void BaseAnalyticsManager::SetUserProperty(const std::string& propertyName, const std::string& value) {
    if (_isAvailable) AnalyticsSdk::Current().SetUserProperty(propertyName, value);
}
void BaseAnalyticsManager::SetCurrentScreen(const std::string& screenName, const std::string& screenClass) {
    if (screenName == _lastScreenName && screenClass == _lastScreenClass) return;
    _lastScreenName = screenName;
    _lastScreenClass = screenClass;
    using namespace AnalyticsNames;
    LogEvent(std::string(ScreenShown), {{std::string(ScreenName), screenName}, {std::string(ScreenClass), screenClass}});
}
void BaseAnalyticsManager::OnImpression(const AdImpression& impression) {
    using namespace AnalyticsNames;
    LogEvent(std::string(AdvertShown), {{std::string(AdvertPlatform), std::string(LocalPlatform)},
                                        {std::string(AdvertSource), impression.Network},
                                        {std::string(AdvertUnit), impression.Unit},
                                        {std::string(AdvertFormat), impression.InstanceName},
                                        {std::string(AdvertCurrency), "USD"},
                                        {std::string(AdvertValue), impression.Revenue.value_or(0)}});
}

}  // namespace Orvik::Analytics
