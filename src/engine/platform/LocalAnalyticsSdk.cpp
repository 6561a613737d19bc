#include "engine/platform/LocalAnalyticsSdk.h"

#include "engine/content/Content.h"
#include "engine/core/Guarded.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/platform/Provided.h"
#include "engine/platform/RemoteValueTable.h"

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
    AnswerLater(0, [done = std::move(done)] { done(true); });
}
void LocalAnalyticsSdk::Fetch(std::optional<TimeSpan>, Callback<void(TaskEnd)> done) {
    AnswerLater(FetchSeconds, [done = std::move(done)] { done(TaskEnd::Completed); });
}
void LocalAnalyticsSdk::Activate(Callback<void(TaskEnd)> done) {
    AnswerLater(0, [done = std::move(done)] { done(TaskEnd::Completed); });
}
std::vector<std::pair<std::string, std::string>> LocalAnalyticsSdk::Values() {
    if (!Table.empty()) return Table;
    const Ref<RemoteValueTable> authored = Content::Load<RemoteValueTable>(Authored);
    return authored ? authored->Values : Table;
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
        Guarded(answer.Call);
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
