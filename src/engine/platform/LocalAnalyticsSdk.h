#pragma once
#include "engine/platform/AnalyticsSdk.h"

namespace Engine {

// Works without an analytics service: writes events to the log and answers every request successfully in the next Step(). Values() returns
// Table or, if that is empty, the values of the content file Authored.
class LocalAnalyticsSdk : public AnalyticsSdk {
public:
    std::vector<std::pair<std::string, std::string>> FixedValues;
    std::string RemoteValuesPath = "RemoteValues";  // path of a RemoteValueTable in the content; may be empty
    double FetchSeconds = 0;                        // how long Fetch() takes
    Callback<void(const std::string& name, const AnalyticsParameters& parameters)> OnEvent;  // for tests

    void CheckDependencies(Callback<void(bool available)> done) override;
    void LogEvent(const std::string& name, const AnalyticsParameters& parameters) override;
    void SetUserProperty(const std::string& name, const std::string& value) override;
    void Fetch(std::optional<TimeSpan> cacheExpiration, Callback<void(TaskResult)> done) override;
    void Activate(Callback<void(TaskResult)> done) override;
    std::vector<std::pair<std::string, std::string>> Values() override;
    void Step() override;

private:
    struct Answer {
        double DueAt;  // in the time of Time::UnscaledNow()
        Callback<void()> Call;
    };
    void AnswerLater(double seconds, Callback<void()> call);

    std::vector<Answer> _answers;
};

}  // namespace Engine
