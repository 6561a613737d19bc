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

std::string ToLogText(const AnalyticsValue& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return '"' + *text + '"';
    if (const auto* integer = std::get_if<std::int64_t>(&value)) return Text::FormatNumber(*integer);
    return Text::FormatNumber(std::get<double>(value));
}

}  // namespace

AnalyticsSdk& AnalyticsSdk::Current() { return ReplaceableService<AnalyticsSdk, LocalAnalyticsSdk>::Current(); }
void AnalyticsSdk::Use(std::unique_ptr<AnalyticsSdk> sdk) { ReplaceableService<AnalyticsSdk, LocalAnalyticsSdk>::Use(std::move(sdk)); }

void LocalAnalyticsSdk::CheckDependencies(Callback<void(bool)> done) {
    CallLater(0, [done = std::move(done)] { done(/*isAvailable=*/true); });
}
void LocalAnalyticsSdk::Fetch(std::optional<TimeSpan>, Callback<void(TaskResult)> done) {
    CallLater(FetchSeconds, [done = std::move(done)] { done(TaskResult::Completed); });
}
void LocalAnalyticsSdk::Activate(Callback<void(TaskResult)> done) {
    CallLater(0, [done = std::move(done)] { done(TaskResult::Completed); });
}
std::vector<std::pair<std::string, std::string>> LocalAnalyticsSdk::Values() {
    if (!FixedValues.empty()) return FixedValues;
    const Ref<RemoteValueTable> table = Content::Load<RemoteValueTable>(RemoteValuesPath);
    if (!table) return {};
    return table->Values;
}

void LocalAnalyticsSdk::CallLater(double seconds, Callback<void()> function) {
    _delayedCalls.push_back({Time::UnscaledNow() + seconds, std::move(function)});
}
void LocalAnalyticsSdk::Step() {
    if (_delayedCalls.empty()) return;

    std::vector<DelayedCall> calls = std::exchange(_delayedCalls, {});  // a call may add another delayed call, so empty the list first
    for (DelayedCall& call : calls) {
        const bool isDue = call.DueTime <= Time::UnscaledNow();
        if (isDue)
            TryOrLog(call.Function);
        else
            _delayedCalls.push_back(std::move(call));  // checked again in the next step
    }
}

void LocalAnalyticsSdk::LogEvent(const std::string& name, const AnalyticsParameters& parameters) {
    std::string line = "event " + name;
    for (const auto& [key, value] : parameters) line += ' ' + key + '=' + ToLogText(value);
    Log::Info(line);
    OnEvent(name, parameters);
}

void LocalAnalyticsSdk::SetUserProperty(const std::string& name, const std::string& value) {
    Log::Info("user property " + name + "=\"" + value + '"');
}

}  // namespace Engine
