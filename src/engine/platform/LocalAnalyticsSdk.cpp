#include "engine/platform/LocalAnalyticsSdk.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/platform/Provided.h"

namespace Engine {
namespace {

std::string TextOf(const AnalyticsValue& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return '"' + *text + '"';
    if (const auto* whole = std::get_if<std::int64_t>(&value)) return Text::Number(*whole);
    return Text::Number(std::get<double>(value));
}

}  // namespace

AnalyticsSdk& AnalyticsSdk::Current() { return Provided<AnalyticsSdk, LocalAnalyticsSdk>::Current(); }
void AnalyticsSdk::Use(std::unique_ptr<AnalyticsSdk> sdk) { Provided<AnalyticsSdk, LocalAnalyticsSdk>::Use(std::move(sdk)); }

void LocalAnalyticsSdk::CheckDependencies(Callback<void(bool)> done) {
    _answers.emplace_back([done = std::move(done)] { done(true); });
}
void LocalAnalyticsSdk::Fetch(std::optional<TimeSpan>, Callback<void(TaskEnd)> done) {
    _answers.emplace_back([done = std::move(done)] { done(TaskEnd::Completed); });
}
void LocalAnalyticsSdk::Activate(Callback<void(TaskEnd)> done) {
    _answers.emplace_back([done = std::move(done)] { done(TaskEnd::Completed); });
}

void LocalAnalyticsSdk::Step() {
    if (_answers.empty()) return;
    for (const Callback<void()>& answer : std::exchange(_answers, {})) {
        try {
            answer();
        } catch (const std::exception& error) {  // the others still get theirs
            Log::Exception(error);
        }
    }
}

void LocalAnalyticsSdk::LogEvent(const std::string& name, const AnalyticsParameters& parameters) {
    std::string line = "event " + name;
    for (const auto& [key, value] : parameters) line += ' ' + key + '=' + TextOf(value);
    Log::Info(line);
    OnEvent(name, parameters);
}

void LocalAnalyticsSdk::SetUserProperty(const std::string& name, const std::string& value) {
    Log::Info("user property " + name + "=\"" + value + '"');
}

}  // namespace Engine
