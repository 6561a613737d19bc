#include "framework/sequencing/timers/TimerListener.h"

#include <algorithm>
#include <limits>

#include "framework/core/SceneExtensions.h"
#include "framework/data/DateTimeHelper.h"

using namespace Engine;

namespace Orvik::Timer {
namespace {

ITimerManager* Service() { return Core::AGame::Service<ITimerManager>(); }

TimerState StateOf(const TimerInfoSO& timer) {
    if (timer.IsExpired) return TimerState::Expired;
    return timer.IsPaused() ? TimerState::Paused : TimerState::Running;
}

}  // namespace

void TimerListener::Describe(TypeBuilder<TimerListener>& type) { type.Field<&TimerListener::_TimerID>("_TimerID"); }
void TimerListener::SetTimerID(std::string timerID, bool enable) {
    _TimerID = std::move(timerID);
    _currentTimerInfo = nullptr;
    if (enable) UpdateState(true);
}
void TimerListener::SetTimerID(std::string timerID) { SetTimerID(std::move(timerID), Core::AGame::HasInstance()); }
void TimerListener::Enable() {
    _currentTimerInfo = nullptr;
    UpdateState(true);
}
void TimerListener::Disable() {
    _currentTimerInfo = nullptr;
    const TimerState oldState = std::exchange(_state, TimerState::Undefined);
    if (auto* service = Service()) service->OnRefreshSignal.RemoveListener({this, &TimerListener::OnTimerRefresh});
    DispatchStateChanged(oldState, TimerState::Undefined);
}
void TimerListener::Dispose() {
    Disable();
    SignalOnTimerStateChange.RemoveAllListeners();
}
std::int64_t TimerListener::GetRemainingTicks() const {
    const auto* service = Service();
    const auto ticks = service ? service->GetRemainingTicks(_currentTimerInfo) : std::nullopt;
    return ticks.value_or(std::numeric_limits<std::int64_t>::max());
}
double TimerListener::GetRemainingTime() const {
    const std::int64_t ticks = GetRemainingTicks();
    return ticks == std::numeric_limits<std::int64_t>::max() ? std::numeric_limits<double>::max()
                                                             : static_cast<double>(ticks) / TicksPerSecond;
}
void TimerListener::DispatchStateChanged(TimerState, TimerState newState) { SignalOnTimerStateChange.Dispatch(newState); }

void TimerListener::UpdateState(bool forceUpdateState) {
    TimerState state = TimerState::Undefined;
    if (!_currentTimerInfo && !_TimerID.empty()) {
        auto* service = Service();
        if (!service) return;
        _currentTimerInfo = service->GetTimerInfo(_TimerID);
        if (_currentTimerInfo)
            forceUpdateState = false;
        else
            state = TimerState::NotRunning;
    }
    if (_currentTimerInfo) state = StateOf(*_currentTimerInfo);
    if (state != _state)
        SetState(state);
    else if (forceUpdateState)
        DispatchStateChanged(state, state);
}
void TimerListener::SetState(TimerState state) {
    const TimerState oldState = std::exchange(_state, state);
    if (auto* service = Service()) {
        if (state == TimerState::Undefined)
            service->OnRefreshSignal.RemoveListener({this, &TimerListener::OnTimerRefresh});
        else
            service->OnRefreshSignal.AddListener({this, &TimerListener::OnTimerRefresh});
    }
    DispatchStateChanged(oldState, state);
}
void TimerListener::OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer) {
    if (!refreshedTimer || _state == TimerState::Undefined) return;  // a listener that was disabled during the dispatch is still called
    if (refreshedTimer == _currentTimerInfo) {
        if (refreshEvent == TimerRefreshEvent::Disposed) _currentTimerInfo = nullptr;
        UpdateState(refreshEvent == TimerRefreshEvent::Updated);
        return;
    }
    if (refreshedTimer->ID != _TimerID || refreshEvent == TimerRefreshEvent::Disposed) return;
    if (_state == TimerState::NotRunning || refreshEvent == TimerRefreshEvent::Added) {
        _currentTimerInfo = refreshedTimer;
        UpdateState(false);
    }
}

void TimerPreset::Describe(TypeBuilder<TimerPreset>& type) {
    type.Base<DataAsset>()
        .Field<&TimerPreset::TimerID>("TimerID")
        .Field<&TimerPreset::Duration>("Duration")
        .Field<&TimerPreset::Param>("Param");
}

void BaseTimerController::Describe(TypeBuilder<BaseTimerController>& type) {
    type.Base<Component>().Field<&BaseTimerController::_timerID>("_timerID");
}
void BaseTimerController::SetTimerID(std::string timerID) {
    _timerID = std::move(timerID);
    _listener.SetTimerID(_timerID, true);
}
void BaseTimerController::OnWake() {
    if (!_timerID.empty()) _listener.SetTimerID(_timerID, true);
}
void BaseTimerController::OnEnable() {
    if (_initialized) _listener.Enable();
    _listener.UpdateState(true);
}
void BaseTimerController::OnStart() {
    if (_timerID.empty()) SignalOnTimerStateChange.Dispatch(TimerState::Undefined);
    _initialized = true;
}
void BaseTimerController::DispatchStateChanged(TimerState oldState, TimerState newState) {
    if (_initialized) return DispatchStateChangedNow(oldState, newState);
    if (auto* game = Core::AGame::Instance())
        Core::ExtensionMethods::ComponentExtensions::InvokeOnEndOfFrame(
            *game, {this, [this, oldState, newState] { DispatchStateChangedNow(oldState, newState); }});
}
void BaseTimerController::DispatchStateChangedNow(TimerState oldState, TimerState newState) {
    OnStateChange(oldState, newState);
    SignalOnTimerStateChange.Dispatch(newState);
}
DateTime BaseTimerController::GetCurrentLocalDateTime() const {
    return Core::AGame::RequiredService<ITimerManager>().GetCurrentLocalDateTime();
}
DateTime BaseTimerController::GetCurrentUtcDateTime() const {
    return Core::AGame::RequiredService<ITimerManager>().GetCurrentUtcDateTime();
}
void BaseTimerController::StartTimer(double durationInSeconds, std::optional<std::string> param) {
    if (auto* service = Service()) service->CreateTimer(_timerID, static_cast<float>(durationInSeconds), std::move(param));
}
bool BaseTimerController::PauseIfRunning() { return Service() && Service()->PauseRunningTimer(_timerID); }
bool BaseTimerController::Unpause() { return Service() && Service()->UnpauseTimer(_timerID); }
bool BaseTimerController::TogglePause() {
    if (!IsPaused()) return PauseIfRunning();
    Unpause();
    return false;
}
void BaseTimerController::AddTime(float timeInSeconds) {
    if (auto* service = Service()) service->IncreaseActiveTimer(_timerID, timeInSeconds);
}
void BaseTimerController::ExpireTimer(bool unpause, bool expireImmediately) {
    if (auto* service = Service()) service->ExpireActiveTimer(_timerID, unpause, expireImmediately);
}
void BaseTimerController::RemoveTimer() {
    if (auto* service = Service()) service->RemoveTimer(_timerID);
}
void BaseTimerController::RemoveActiveTimer() {
    if (auto* service = Service()) service->RemoveActiveTimer(_timerID);
}
void BaseTimerController::RemoveExpiredTimer() {
    if (auto* service = Service()) service->RemoveExpiredTimer(_timerID);
}

void PresetTimerController::Describe(TypeBuilder<PresetTimerController>& type) {
    type.Base<BaseTimerController>().Field<&PresetTimerController::_timerPreset>("_timerPreset");
}
void PresetTimerController::OnWake() {
    if (_timerPreset && TimerID().empty())
        SetTimerID(_timerPreset->TimerID);
    else
        BaseTimerController::OnWake();
}
void PresetTimerController::SetTimerPreset(Ref<TimerPreset> timerPreset) {
    _timerPreset = timerPreset;
    SetTimerID(timerPreset->TimerID);
}
bool PresetTimerController::StartTimerFromPreset(std::optional<float> overrideDuration, std::optional<std::string> overrideParam) {
    return TimerPresetExtensions::StartTimerFromPreset(*_timerPreset, overrideDuration, std::move(overrideParam));
}
bool TimerPresetExtensions::StartTimerFromPreset(const TimerPreset& preset, std::optional<float> overrideDuration,
                                                 std::optional<std::string> overrideParam) {
    auto* service = Service();
    return service &&
           service->CreateTimer(preset.TimerID, overrideDuration.value_or(preset.Duration), overrideParam.value_or(preset.Param));
}

TimeSpan TimerUtils::GetExpirationDurationForHour(DateTime currentTime, int hour) {
    constexpr std::int64_t day = 24 * 3600 * TicksPerSecond;
    const std::int64_t remaining = std::clamp(hour, 0, 24) * 3600 * TicksPerSecond - currentTime.TimeOfDay().Ticks;
    return {remaining < 0 ? remaining + day : remaining};
}
TimeSpan TimerUtils::GetExpirationDurationForTimeOfDay(DateTime currentTime, int hours, int minutes, int seconds) {
    // Both times are shifted back, so that the requested time becomes a full hour.
    const std::int64_t ticksPastHour = (std::clamp(minutes, 0, 59) * 60 + std::clamp(seconds, 0, 59)) * TicksPerSecond;
    return {GetExpirationDurationForHour(currentTime + TimeSpan{-ticksPastHour}, std::clamp(hours, 0, 23)).Ticks};
}
TimeSpan TimerUtils::GetExpirationDurationForTimeOfDay(DateTime currentTime, int dayOfWeek, int hours, int minutes, int seconds) {
    const TimeSpan next = GetExpirationDurationForTimeOfDay(currentTime, hours, minutes, seconds);
    const int days = (dayOfWeek + 7 - (currentTime + next).DayOfWeek()) % 7;
    return {next.Ticks + days * 24 * 3600 * TicksPerSecond};
}

DateTime TimerUtils::DateTimeFromTimestampInSeconds(std::int64_t seconds) {
    return DateTimeFromTimestamp(Utils::Helpers::DateTimeHelper::FromSeconds(static_cast<double>(seconds)));
}
DateTime TimerUtils::DateTimeFromTimestampInMilliseconds(std::int64_t milliseconds) {
    return Utils::Helpers::DateTimeHelper::FromEpochTime(milliseconds);
}
DateTime TimerUtils::DateTimeFromTimestamp(TimeSpan timeStamp) { return Utils::Helpers::DateTimeHelper::EpochDateTime() + timeStamp; }
int TimerUtils::GetTimeStampUTCForNow() {
    return static_cast<int>(Utils::Helpers::DateTimeHelper::TimeSpanSinceEpoch(DateTime::UtcNow()).Ticks / TicksPerSecond);
}

}  // namespace Orvik::Timer
