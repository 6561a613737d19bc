#include "engine/platform/LocalAnalyticsSdk.h"

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/RemoteValueTable.h"
#include "engine/platform/ReplaceableService.h"

namespace Engine {
namespace {

std::string TextOf(const AnalyticsValue& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return '"' + *text + '"';
    if (const auto* whole = std::get_if<std::int64_t>(&value)) return Text::FormatNumber(*whole);
    return Text::FormatNumber(std::get<double>(value));
}

}  // namespace

AnalyticsSdk& AnalyticsSdk::Current() { return ReplaceableService<AnalyticsSdk, LocalAnalyticsSdk>::Current(); }
void AnalyticsSdk::Use(std::unique_ptr<AnalyticsSdk> sdk) { ReplaceableService<AnalyticsSdk, LocalAnalyticsSdk>::Use(std::move(sdk)); }

void LocalAnalyticsSdk::CheckDependencies(Callback<void(bool)> done) {
    AnswerLater(0, [done = std::move(done)] { done(true); });
}
void LocalAnalyticsSdk::Fetch(std::optional<TimeSpan>, Callback<void(TaskResult)> done) {
    AnswerLater(FetchSeconds, [done = std::move(done)] { done(TaskResult::Completed); });
}
void LocalAnalyticsSdk::Activate(Callback<void(TaskResult)> done) {
    AnswerLater(0, [done = std::move(done)] { done(TaskResult::Completed); });
}
std::vector<std::pair<std::string, std::string>> LocalAnalyticsSdk::Values() {
    if (!FixedValues.empty()) return FixedValues;
    const Ref<RemoteValueTable> authored = Content::Load<RemoteValueTable>(RemoteValuesPath);
    return authored ? authored->Values : FixedValues;
}

void LocalAnalyticsSdk::AnswerLater(double seconds, Callback<void()> call) {
    _answers.push_back({Time::UnscaledNow() + seconds, std::move(call)});
}
void LocalAnalyticsSdk::Step() {
    if (_answers.empty()) return;
    for (Answer& answer : std::exchange(_answers, {})) {
        if (answer.DueAt > Time::UnscaledNow()) {
            _answers.push_back(std::move(answer));
            continue;
        }
        TryOrLog(answer.Call);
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
