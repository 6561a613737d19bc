#pragma once
#include "engine/platform/AnalyticsSdk.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/ServiceBases.h"
#include "services/analytics/EngagementTimeTracker.h"

namespace Engine {
struct AdImpression;
}

// What players do, counted for those who make the game. A service, once the counting party has answered that it is there; events before
// that are lost.
namespace Orvik::Analytics {
using Engine::AnalyticsParameters;

class IAnalytics {
public:
    virtual ~IAnalytics() = default;
    virtual void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) = 0;
    virtual void SetUserProperty(const std::string& propertyName, const std::string& value) = 0;
    virtual void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) = 0;  // once for each change
};

class BaseAnalyticsManager : public Core::ALoadableServiceManager<IAnalytics>, public virtual IAnalytics {
public:
    static void Describe(Engine::TypeBuilder<BaseAnalyticsManager>& type) { type.Base<ALoadableServiceManager<IAnalytics>>(); }
    void LogEvent(const std::string& eventName, const AnalyticsParameters& parameters = {}) override;
    void SetUserProperty(const std::string& propertyName, const std::string& value) override;
    void SetCurrentScreen(const std::string& screenName, const std::string& screenClass) override;

protected:
    Engine::Routine ServiceLoadingRoutine() override;
    bool OnLoadedCalledManually() const override { return true; }

private:
    void OnDependenciesChecked(bool available);  // on any thread
    void OnAvailable();
    void OnImpression(const Engine::AdImpression& impression);

    bool _isAvailable = false;
    std::string _lastScreenName, _lastScreenClass;
};

}  // namespace Orvik::Analytics
