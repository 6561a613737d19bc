#pragma once
#include "engine/platform/AnalyticsSdk.h"

namespace Engine {

// Writes events to the log. Every question is answered in the next Step: all is available and completes, and the remote values are
// those of a table that is empty unless somebody fills it.
class LocalAnalyticsSdk : public AnalyticsSdk {
public:
    std::vector<std::pair<std::string, std::string>> Table;
    Callback<void(const std::string& name, const AnalyticsParameters& parameters)> OnEvent;  // tests

    void CheckDependencies(Callback<void(bool available)> done) override;
    void LogEvent(const std::string& name, const AnalyticsParameters& parameters) override;
    void SetUserProperty(const std::string& name, const std::string& value) override;
    void Fetch(std::optional<TimeSpan> cacheExpiration, Callback<void(TaskEnd)> done) override;
    void Activate(Callback<void(TaskEnd)> done) override;
    std::vector<std::pair<std::string, std::string>> Values() override { return Table; }
    void Step() override;

private:
    std::vector<Callback<void()>> _answers;
};

}  // namespace Engine
