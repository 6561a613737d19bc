#pragma once
#include "engine/platform/AnalyticsSdk.h"

namespace Engine {

// Writes events to the log. Every question is answered in the next Step, for nothing has to be fetched from far away: all is available and
// completes. The values are those of the table, and while it is empty those of the authored one.
class LocalAnalyticsSdk : public AnalyticsSdk {
public:
    std::vector<std::pair<std::string, std::string>> Table;
    std::string Authored = "RemoteValues";                                                   // in the content; empty: none
    double FetchSeconds = 0;                                                                 // more: as over a connection
    Callback<void(const std::string& name, const AnalyticsParameters& parameters)> OnEvent;  // tests

    void CheckDependencies(Callback<void(bool available)> done) override;
    void LogEvent(const std::string& name, const AnalyticsParameters& parameters) override;
    void SetUserProperty(const std::string& name, const std::string& value) override;
    void Fetch(std::optional<TimeSpan> cacheExpiration, Callback<void(TaskEnd)> done) override;
    void Activate(Callback<void(TaskEnd)> done) override;
    std::vector<std::pair<std::string, std::string>> Values() override;
    void Step() override;

private:
    struct Answer {
        double DueAt;  // in unscaled time
        Callback<void()> Give;
    };
    void AnswerLater(double seconds, Callback<void()> give);

    std::vector<Answer> _answers;
};

}  // namespace Engine
