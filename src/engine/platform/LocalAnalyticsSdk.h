#pragma once
#include "engine/platform/AnalyticsSdk.h"

namespace Engine {

// Simulates an analytics service. Writes events to the log, and reports success for all requests in a later Step(). Values() returns
// FixedValues or, if there are none, the values of the content file at RemoteValuesPath.
class LocalAnalyticsSdk : public AnalyticsSdk {
public:
    std::vector<std::pair<std::string, std::string>> FixedValues;
    std::string RemoteValuesPath = "RemoteValues";  // a RemoteValueTable; without this file, there are no values
    double FetchSeconds = 0;                        // delay before Fetch() reports success
    // Called by LogEvent(), so that tests can check the events.
    Callback<void(const std::string& name, const AnalyticsParameters& parameters)> OnEvent;

    void CheckDependencies(Callback<void(bool isAvailable)> done) override;
    void LogEvent(const std::string& name, const AnalyticsParameters& parameters) override;
    void SetUserProperty(const std::string& name, const std::string& value) override;
    void Fetch(std::optional<TimeSpan> cacheExpiration, Callback<void(TaskResult)> done) override;
    void Activate(Callback<void(TaskResult)> done) override;
    std::vector<std::pair<std::string, std::string>> Values() override;
    void Step() override;

private:
    struct DelayedCall {
        double DueTime;  // the function is called when Time::UnscaledNow() reaches this time
        Callback<void()> Function;
    };
    void CallLater(double seconds, Callback<void()> function);

    std::vector<DelayedCall> _delayedCalls;
};

}  // namespace Engine
