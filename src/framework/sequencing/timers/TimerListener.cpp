#include "framework/sequencing/timers/TimerListener.h"

#include <algorithm>
#include <limits>

#include "framework/core/SceneExtensions.h"
#include "framework/data/DateTimeHelper.h"

using namespace Engine;

namespace Orvik::Timer {
namespace {

ITimerManager* Service() { return Core::AGame::Service<ITimerManager>(); }

TimerState GetTimerState(const TimerInfoSO& timer) {
    if (timer.IsExpired) return TimerState::Expired;
    return timer.IsPaused() ? TimerState::Paused : TimerState::Running;
}

}  // namespace

void TimerListener::Describe(TypeBuilder<TimerListener>& type) { type.Field<&TimerListener::_TimerID>("_TimerID"); }
void TimerListener::SetTimerID(std::string timerID, bool enable) {
    _TimerID = std::move(timerID);
    _currentTimerInfo = nullptr;
    if (enable) UpdateState(/*notifyIfUnchanged=*/true);
}
void TimerListener::SetTimerID(std::string timerID) { SetTimerID(std::move(timerID), Core::AGame::HasInstance()); }
void TimerListener::Enable() {
    _currentTimerInfo = nullptr;
    UpdateState(/*notifyIfUnchanged=*/true);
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
    const auto remainingTicks = service ? service->GetRemainingTicks(_currentTimerInfo) : std::nullopt;
    return remainingTicks.value_or(std::numeric_limits<std::int64_t>::max());
}
double TimerListener::GetRemainingTime() const {
    const std::int64_t remainingTicks = GetRemainingTicks();
    if (remainingTicks == std::numeric_limits<std::int64_t>::max()) return std::numeric_limits<double>::max();
    return static_cast<double>(remainingTicks) / TicksPerSecond;
}
void TimerListener::DispatchStateChanged(TimerState, TimerState newState) { SignalOnTimerStateChange.Dispatch(newState); }

TimerState TimerListener::DetermineState() const {
    if (_currentTimerInfo) return GetTimerState(*_currentTimerInfo);
    return _TimerID.empty() ? TimerState::Undefined : TimerState::NotRunning;
}
bool TimerListener::FindTimer() {
    auto* service = Service();
    if (!service) return false;
    _currentTimerInfo = service->GetTimerInfo(_TimerID);
    return true;
}
void TimerListener::UpdateState(bool notifyIfUnchanged) {
    // Look for the timer if it has not been found yet.
    const bool isSearchNeeded = !_currentTimerInfo && !_TimerID.empty();
    if (isSearchNeeded) {
        const bool hasTimerService = FindTimer();
        if (!hasTimerService) return;
    }

    const TimerState newState = DetermineState();
    if (newState != _state) {
        SetState(newState);  // also notifies the listeners
        return;
    }

    // An unchanged state is only reported on request, and never for a timer that has just been found.
    const bool wasJustFound = isSearchNeeded && _currentTimerInfo;
    if (notifyIfUnchanged && !wasJustFound) DispatchStateChanged(newState, newState);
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
    if (!refreshedTimer) return;                  // a GlobalRefresh does not concern a single timer
    if (_state == TimerState::Undefined) return;  // Disable() was called while the event was being dispatched

    if (refreshedTimer == _currentTimerInfo)
        OnCurrentTimerRefresh(refreshEvent);
    else
        OnOtherTimerRefresh(refreshEvent, refreshedTimer);
}
void TimerListener::OnCurrentTimerRefresh(TimerRefreshEvent refreshEvent) {
    if (refreshEvent == TimerRefreshEvent::Disposed) _currentTimerInfo = nullptr;
    const bool notifyIfUnchanged = refreshEvent == TimerRefreshEvent::Updated;
    UpdateState(notifyIfUnchanged);
}
void TimerListener::OnOtherTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& otherTimer) {
    if (otherTimer->ID != _TimerID || refreshEvent == TimerRefreshEvent::Disposed) return;

    // A new timer with the observed id replaces the current timer, if there is one.
    const bool isNewTimer = refreshEvent == TimerRefreshEvent::Added || _state == TimerState::NotRunning;
    if (!isNewTimer) return;
    _currentTimerInfo = otherTimer;
    UpdateState(/*notifyIfUnchanged=*/false);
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
    _listener.SetTimerID(_timerID, /*enable=*/true);
}
void BaseTimerController::OnWake() {
    if (!_timerID.empty()) _listener.SetTimerID(_timerID, /*enable=*/true);
}
void BaseTimerController::OnEnable() {
    if (_initialized) _listener.Enable();
    _listener.UpdateState(/*notifyIfUnchanged=*/true);
}
void BaseTimerController::OnStart() {
    if (_timerID.empty()) SignalOnTimerStateChange.Dispatch(TimerState::Undefined);
    _initialized = true;
}
void BaseTimerController::DispatchStateChanged(TimerState oldState, TimerState newState) {
    if (_initialized) {
        DispatchStateChangedNow(oldState, newState);
        return;
    }
    auto* game = Core::AGame::Instance();
    if (!game) return;
    const Callback<void()> dispatch(this, [this, oldState, newState] { DispatchStateChangedNow(oldState, newState); });
    Core::ExtensionMethods::ComponentExtensions::InvokeOnEndOfFrame(*game, dispatch);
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
    if (!service) return false;
    const float duration = overrideDuration.value_or(preset.Duration);
    const ITimerInfo timer = service->CreateTimer(preset.TimerID, duration, overrideParam.value_or(preset.Param));
    return timer != nullptr;
}

TimeSpan TimerUtils::GetExpirationDurationForHour(DateTime currentTime, int hour) {
    constexpr std::int64_t ticksPerHour = 3600 * TicksPerSecond;
    const std::int64_t remainingTicks = std::clamp(hour, 0, 24) * ticksPerHour - currentTime.TimeOfDay().Ticks;
    const bool isTomorrow = remainingTicks < 0;
    return {isTomorrow ? remainingTicks + 24 * ticksPerHour : remainingTicks};
}
TimeSpan TimerUtils::GetExpirationDurationForTimeOfDay(DateTime currentTime, int hours, int minutes, int seconds) {
    // Move both times back by the minutes and seconds: the time from 9:45 until 10:30 is as long as the time from 9:15 until 10:00.
    const std::int64_t ticksPastHour = (std::clamp(minutes, 0, 59) * 60 + std::clamp(seconds, 0, 59)) * TicksPerSecond;
    return GetExpirationDurationForHour(currentTime + TimeSpan{-ticksPastHour}, std::clamp(hours, 0, 23));
}
TimeSpan TimerUtils::GetExpirationDurationForTimeOfDay(DateTime currentTime, int dayOfWeek, int hours, int minutes, int seconds) {
    const TimeSpan timeToNextOccurrence = GetExpirationDurationForTimeOfDay(currentTime, hours, minutes, seconds);
    const int dayOfNextOccurrence = (currentTime + timeToNextOccurrence).DayOfWeek();
    const int additionalDays = (dayOfWeek + 7 - dayOfNextOccurrence) % 7;
    return {timeToNextOccurrence.Ticks + additionalDays * 24 * 3600 * TicksPerSecond};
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
