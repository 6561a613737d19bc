#include "framework/sequencing/timers/TimerManager.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "BuildSettings.h"
#include "framework/saving/SavingManager.h"

using namespace Engine;

namespace Orvik::Timer {
namespace {

const ITimerInfo NoTimer;

constexpr std::int64_t TicksPerDay = 24 * 3600 * TicksPerSecond;

float ToSeconds(TimeSpan duration) { return static_cast<float>(static_cast<double>(duration.Ticks) / TicksPerSecond); }
std::int64_t ToTicks(double seconds) {
    constexpr double maxTicks = 9e18;  // slightly less than the largest std::int64_t
    return std::llround(std::clamp(seconds * TicksPerSecond, -maxTicks, maxTicks));
}
// The result is limited to the range of DateTime.
std::int64_t AddTicks(std::int64_t date, std::int64_t ticks) { return (DateTime{date} + TimeSpan{ticks}).Ticks; }
template <class List> auto FindIterator(List& timers, const std::string& timerID) {
    return std::find_if(timers.begin(), timers.end(), [&](const auto& timer) { return timer->ID == timerID; });
}
std::shared_ptr<TimerInfoSO> Find(const TimeManagerSO::List& timers, const std::string& timerID) {
    const auto found = FindIterator(timers, timerID);
    return found == timers.end() ? nullptr : *found;
}
// Removes the timer from the list and returns it, or null if the list does not contain it.
std::shared_ptr<TimerInfoSO> ExtractFrom(TimeManagerSO::List& timers, const std::string& timerID) {
    const auto found = FindIterator(timers, timerID);
    if (found == timers.end()) return nullptr;
    auto timer = *found;
    timers.erase(found);
    return timer;
}
std::vector<ITimerInfo> FindWithPrefix(const TimeManagerSO::List& timers, std::string_view prefix) {
    std::vector<ITimerInfo> found;
    for (const auto& timer : timers)
        if (timer->ID.starts_with(prefix)) found.push_back(timer);
    return found;
}

// Restarts the timer with its full duration if the clock has been set back since the timer was started. This is the case if more time
// remains than the full duration. One additional day is allowed, because daylight saving time and time zones also change the local time.
// Returns true if the timer was restarted.
bool RestartIfClockWasSetBack(TimerInfoSO& timer, std::int64_t currentTicks) {
    constexpr double roundingTolerance = 1e-6;  // Duration is a float, so it may be slightly shorter than the exact duration
    const double duration = std::max(static_cast<double>(timer.Duration), 0.0);
    const double maxRemainingTicks = duration * (1 + roundingTolerance) * TicksPerSecond + TicksPerDay;
    const double remainingTicks = static_cast<double>(timer.ExpireTicks) - static_cast<double>(currentTicks);
    if (remainingTicks <= maxRemainingTicks) return false;
    timer.ExpireTicks = AddTicks(currentTicks, ToTicks(duration));
    return true;
}

}  // namespace

void TimerInfoSO::Describe(TypeBuilder<TimerInfoSO>& type) {
    type.Json<&TimerInfoSO::ID>("ID")
        .Json<&TimerInfoSO::Param>("Param")
        .Json<&TimerInfoSO::Duration>("Duration")
        .Json<&TimerInfoSO::ExpireTicks>("ExpireTicks")
        .Json<&TimerInfoSO::PauseTicks>("PauseTicks")
        .Json<&TimerInfoSO::IsExpired>("IsExpired")
        .Json<&TimerInfoSO::IsConsumed>("IsConsumed");
}
void TimeManagerSO::Describe(TypeBuilder<TimeManagerSO>& type) {
    type.Base<AJsonSaveObjectDirty>()
        .Json<&TimeManagerSO::ExpiredTimers>("ExpiredTimers")
        .Json<&TimeManagerSO::RunningTimers>("RunningTimers")
        .Json<&TimeManagerSO::PausedTimers>("PausedTimers");
}
void TimeManagerSO::WriteDefaults() {
    ExpiredTimers.clear();
    RunningTimers.clear();
    PausedTimers.clear();
}

void LocalTimerManager::Describe(TypeBuilder<LocalTimerManager>& type) {
    type.Base<AServiceManager<LocalTimerManager>>()
        .Field<&LocalTimerManager::UniqueSaveID>("UniqueSaveID")
        .Field<&LocalTimerManager::UpdateInterval>("UpdateInterval");
}
void LocalTimerManager::OnWake() {
    const std::string saveID = Saving::DataStorageUtils::SaveIDOrFallback(UniqueSaveID, DefaultSaveID);
    _timeManagerDS = std::make_unique<Saving::Dirty::JsonDataStorageDirty<TimeManagerSO>>(saveID, BuildSettings::TimersKeyPiece,
                                                                                          /*autoLoad=*/true);
    RepairLoadedTimers();
    for (const TimerPtr& timer : Timers().PausedTimers) RestartIfClockWasSetBack(*timer, timer->PauseTicks);
    RestartTimersIfClockWasSetBack();
    AServiceManager::OnWake();
}
// Removes null and timers whose id is already in `knownIDs`. Adds the ids of the other timers to `knownIDs`.
static void RemoveNullAndDuplicates(TimeManagerSO::List& timers, std::set<std::string>& knownIDs) {
    std::erase_if(timers, [&](const auto& timer) {
        const bool isNew = timer && knownIDs.insert(timer->ID).second;
        return !isNew;
    });
}
static void RepairTimer(TimerInfoSO& timer, bool isExpired, std::int64_t pauseTicks) {
    timer.ExpireTicks = std::max<std::int64_t>(timer.ExpireTicks, 0);
    timer.IsExpired = isExpired;
    timer.PauseTicks = pauseTicks;
}
void LocalTimerManager::RepairLoadedTimers() {
    // A manipulated save file may contain null, or the same id twice.
    TimeManagerSO& saved = Timers();
    std::set<std::string> knownIDs;
    for (List* timers : {&saved.RunningTimers, &saved.PausedTimers, &saved.ExpiredTimers}) RemoveNullAndDuplicates(*timers, knownIDs);

    // Make the state of each timer match the list that contains it.
    for (const TimerPtr& timer : saved.RunningTimers) RepairTimer(*timer, /*isExpired=*/false, /*pauseTicks=*/0);
    for (const TimerPtr& timer : saved.PausedTimers) RepairTimer(*timer, /*isExpired=*/false, NowOrStartOfPause(*timer));
    for (const TimerPtr& timer : saved.ExpiredTimers) RepairTimer(*timer, /*isExpired=*/true, /*pauseTicks=*/0);
}
void LocalTimerManager::OnDestroy() {
    // Save the changes now. At the end of the frame, when changes are usually saved, the storage no longer exists.
    const bool hasUnsavedChanges = _timeManagerDS && _timeManagerDS->IsDirty();
    if (hasUnsavedChanges && Saving::Dirty::SavingManager::Instance()) _timeManagerDS->Save();
    AServiceManager::OnDestroy();
}
void LocalTimerManager::OnFrame() {
    if (UpdateInterval < 0 || ++_frameCounter < UpdateInterval) return;
    _frameCounter = 0;
    RefreshAll();
}

void LocalTimerManager::AddExpiredTimerListener(const std::string& timerID, ExpiredListener listener) {
    _onExpiredTimerSignals[timerID].AddListener(std::move(listener));
}
void LocalTimerManager::RemoveExpiredTimerListener(const std::string& timerID, const ExpiredListener& listener) {
    const auto found = _onExpiredTimerSignals.find(timerID);
    if (found != _onExpiredTimerSignals.end()) found->second.RemoveListener(listener);
}

void LocalTimerManager::InsertRunning(TimerPtr timer) {
    List& running = Timers().RunningTimers;
    const auto next =
        std::find_if(running.begin(), running.end(), [&](const TimerPtr& other) { return other->ExpireTicks > timer->ExpireTicks; });
    running.insert(next, std::move(timer));
}
void LocalTimerManager::SaveChangedTimer(const TimerPtr& timer) {
    if (!timer->IsPaused()) InsertRunning(ExtractFrom(Timers().RunningTimers, timer->ID));
    Save();
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Updated, timer);
}
LocalTimerManager::TimerPtr LocalTimerManager::FindActive(const std::string& timerID) const {
    const TimerPtr running = Find(Timers().RunningTimers, timerID);
    return running ? running : Find(Timers().PausedTimers, timerID);
}
LocalTimerManager::TimerPtr LocalTimerManager::ExtractTimer(const std::string& timerID) {
    for (List* timers : {&Timers().RunningTimers, &Timers().PausedTimers, &Timers().ExpiredTimers}) {
        TimerPtr timer = ExtractFrom(*timers, timerID);
        if (timer) return timer;
    }
    return nullptr;
}

ITimerInfo LocalTimerManager::CreateTimer(const std::string& timerID, float duration, std::optional<std::string> param) {
    return CreateTimer(timerID, TimeSpan{ToTicks(duration)}, std::move(param));
}
ITimerInfo LocalTimerManager::CreateTimer(const std::string& timerID, TimeSpan duration, std::optional<std::string> param) {
    if (timerID.empty() || !_timeManagerDS) return nullptr;

    // If a timer with this id already exists, overwrite all its values.
    TimerPtr timer = ExtractTimer(timerID);
    if (!timer) timer = std::make_shared<TimerInfoSO>();
    *timer = {.ID = timerID,
              .Param = std::move(param),
              .Duration = ToSeconds(duration),
              .ExpireTicks = AddTicks(GetCurrentLocalTicks(), duration.Ticks)};

    InsertRunning(timer);
    Save();
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Added, timer);
    return timer;
}
ITimerInfo LocalTimerManager::PauseRunningTimer(const std::string& timerID) {
    const TimerPtr timer = ExtractFrom(Timers().RunningTimers, timerID);
    if (!timer) return nullptr;
    timer->PauseTicks = GetCurrentLocalTicks();
    Timers().PausedTimers.push_back(timer);
    SaveChangedTimer(timer);
    return timer;
}
ITimerInfo LocalTimerManager::UnpauseTimer(const std::string& timerID) {
    const TimerPtr timer = ExtractFrom(Timers().PausedTimers, timerID);
    if (!timer) return nullptr;
    timer->ExpireTicks = AddTicks(timer->ExpireTicks, GetCurrentLocalTicks() - timer->PauseTicks);
    timer->PauseTicks = 0;
    Timers().RunningTimers.push_back(timer);
    SaveChangedTimer(timer);
    return timer;
}
bool LocalTimerManager::RemoveTimerFrom(List& timers, const std::string& timerID) {
    const TimerPtr timer = ExtractFrom(timers, timerID);
    if (!timer) return false;
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Disposed, timer);
    Save();
    return true;
}
bool LocalTimerManager::RemoveTimer(const std::string& timerID) {
    if (RemoveActiveTimer(timerID)) return true;
    return RemoveExpiredTimer(timerID);
}
bool LocalTimerManager::RemoveActiveTimer(const std::string& timerID) {
    if (RemoveTimerFrom(Timers().RunningTimers, timerID)) return true;
    return RemoveTimerFrom(Timers().PausedTimers, timerID);
}
bool LocalTimerManager::RemoveExpiredTimer(const std::string& timerID) { return RemoveTimerFrom(Timers().ExpiredTimers, timerID); }
void LocalTimerManager::ClearAllExpiredTimers() {
    Timers().ExpiredTimers.clear();
    Save();
}
void LocalTimerManager::ClearAllActiveTimers() {
    Timers().RunningTimers.clear();
    Timers().PausedTimers.clear();
    Save();
}
void LocalTimerManager::Clear() {
    Timers().WriteDefaults();
    Save();
}

bool LocalTimerManager::IncreaseActiveTimer(const std::string& timerID, float increaseBySeconds) {
    const TimerPtr timer = FindActive(timerID);
    if (!timer) return false;
    timer->ExpireTicks = AddTicks(timer->ExpireTicks, ToTicks(increaseBySeconds));
    timer->Duration = std::min(timer->Duration + increaseBySeconds, std::numeric_limits<float>::max());
    SaveChangedTimer(timer);
    return true;
}
bool LocalTimerManager::ChangeActiveTimerDuration(const std::string& timerID, float duration) {
    const TimerPtr timer = FindActive(timerID);
    if (!timer) return false;
    timer->ExpireTicks = AddTicks(NowOrStartOfPause(*timer), ToTicks(duration));
    timer->Duration = duration;
    SaveChangedTimer(timer);
    return true;
}
bool LocalTimerManager::ChangeActiveTimerParam(const std::string& timerID, std::optional<std::string> newParam) {
    const TimerPtr timer = FindActive(timerID);
    if (!timer) return false;
    timer->Param = std::move(newParam);
    SaveChangedTimer(timer);
    return true;
}
bool LocalTimerManager::ExpireRunningTimer(const std::string& timerID, bool expireImmediately) {
    const TimerPtr timer = ExtractFrom(Timers().RunningTimers, timerID);
    if (!timer) return false;
    timer->ExpireTicks = GetCurrentLocalTicks();
    InsertRunning(timer);
    _frameCounter = UpdateInterval;  // lets the next OnFrame() call RefreshAll(), unless UpdateInterval is negative
    if (expireImmediately) RefreshTimerInfo(timer);
    Save();
    return true;
}
bool LocalTimerManager::ExpirePausedTimer(const std::string& timerID, bool unpause, bool expireImmediately) {
    const TimerPtr timer = Find(Timers().PausedTimers, timerID);
    if (!timer) return false;
    if (unpause) {
        UnpauseTimer(timerID);
        return ExpireRunningTimer(timerID, expireImmediately);
    }

    // The timer stays paused, with a remaining time of zero.
    timer->PauseTicks = GetCurrentLocalTicks();
    timer->ExpireTicks = timer->PauseTicks;
    SaveChangedTimer(timer);
    return true;
}
bool LocalTimerManager::ExpireActiveTimer(const std::string& timerID, bool unpause, bool expireImmediately) {
    if (ExpireRunningTimer(timerID, expireImmediately)) return true;
    return ExpirePausedTimer(timerID, unpause, expireImmediately);
}
void LocalTimerManager::SetAllExpired() {
    for (const TimerPtr& timer : Timers().RunningTimers) timer->ExpireTicks = GetCurrentLocalTicks();
    RefreshAll();
}

ITimerInfo LocalTimerManager::GetTimerInfo(const std::string& timerID) {
    const ITimerInfo active = GetActiveTimerInfo(timerID);
    return active ? active : GetExpiredTimerInfo(timerID);
}
ITimerInfo LocalTimerManager::GetActiveTimerInfo(const std::string& timerID) {
    const TimerPtr timer = FindActive(timerID);
    RefreshTimerInfo(timer);
    return timer;
}
ITimerInfo LocalTimerManager::GetExpiredTimerInfo(const std::string& timerID) const { return Find(Timers().ExpiredTimers, timerID); }
std::vector<ITimerInfo> LocalTimerManager::GetUnconsumedExpiredTimers() const {
    std::vector<ITimerInfo> found;
    for (const TimerPtr& timer : Timers().ExpiredTimers)
        if (!timer->IsConsumed) found.push_back(timer);
    return found;
}
std::vector<ITimerInfo> LocalTimerManager::GetRunningTimersWithPrefix(std::string_view prefix) const {
    return FindWithPrefix(Timers().RunningTimers, prefix);
}
std::vector<ITimerInfo> LocalTimerManager::GetExpiredTimersWithPrefix(std::string_view prefix) const {
    return FindWithPrefix(Timers().ExpiredTimers, prefix);
}
std::vector<ITimerInfo> LocalTimerManager::GetTimersWithPrefix(std::string_view prefix) const {
    std::vector<ITimerInfo> timers = GetRunningTimersWithPrefix(prefix);
    const std::vector<ITimerInfo> expiredTimers = GetExpiredTimersWithPrefix(prefix);
    timers.insert(timers.end(), expiredTimers.begin(), expiredTimers.end());
    return timers;
}
std::int64_t LocalTimerManager::NowOrStartOfPause(const TimerInfoSO& timer) const {
    return timer.IsPaused() ? timer.PauseTicks : GetCurrentLocalTicks();
}
std::optional<std::int64_t> LocalTimerManager::GetRemainingTicks(const std::string& timerID) const {
    return GetRemainingTicks(FindActive(timerID));
}
std::optional<std::int64_t> LocalTimerManager::GetRemainingTicks(const ITimerInfo& timer) const {
    if (!timer) return std::nullopt;
    return timer->ExpireTicks - NowOrStartOfPause(*timer);
}
std::optional<TimeSpan> LocalTimerManager::GetRemainingTimeSpan(const std::string& timerID) const {
    return GetRemainingTimeSpan(FindActive(timerID));
}
std::optional<TimeSpan> LocalTimerManager::GetRemainingTimeSpan(const ITimerInfo& timer) const {
    const std::optional<std::int64_t> ticks = GetRemainingTicks(timer);
    return ticks ? std::optional(TimeSpan{*ticks}) : std::nullopt;
}
bool LocalTimerManager::IsTimerActive(const std::string& timerID) {
    RefreshAll();
    return FindActive(timerID) != nullptr;
}
bool LocalTimerManager::IsTimerRunning(const std::string& timerID) {
    RefreshAll();
    return Find(Timers().RunningTimers, timerID) != nullptr;
}
bool LocalTimerManager::IsTimerPaused(const std::string& timerID) {
    RefreshAll();
    return Find(Timers().PausedTimers, timerID) != nullptr;
}
bool LocalTimerManager::IsTimerExpired(const std::string& timerID) {
    RefreshAll();
    return GetExpiredTimerInfo(timerID) != nullptr;
}
bool LocalTimerManager::IsTimerDefined(const std::string& timerID) const { return FindActive(timerID) || GetExpiredTimerInfo(timerID); }

bool LocalTimerManager::RefreshTimerInfo(const ITimerInfo& timer) {
    const bool isDue = timer && timer->ExpireTicks <= GetCurrentLocalTicks();
    if (!isDue) return false;

    // Move the timer from the running timers to the expired timers. A paused timer does not expire.
    const TimerPtr expiredTimer = ExtractFrom(Timers().RunningTimers, timer->ID);
    if (!expiredTimer) return false;
    expiredTimer->IsExpired = true;
    Timers().ExpiredTimers.push_back(expiredTimer);

    // Notify the listeners of all timers, and then the listeners of this timer.
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Expired, expiredTimer);
    const auto signal = _onExpiredTimerSignals.find(expiredTimer->ID);
    if (signal != _onExpiredTimerSignals.end()) signal->second.Dispatch(expiredTimer);
    return true;
}
void LocalTimerManager::RestartTimersIfClockWasSetBack() {
    const std::int64_t currentTicks = GetCurrentLocalTicks();
    bool isChanged = false;
    for (const TimerPtr& timer : Timers().RunningTimers)
        if (RestartIfClockWasSetBack(*timer, currentTicks)) isChanged = true;
    if (!isChanged) return;
    std::ranges::stable_sort(Timers().RunningTimers, {}, [](const TimerPtr& timer) { return timer->ExpireTicks; });
    Save();
}
LocalTimerManager::TimerPtr LocalTimerManager::FindDueTimer(const std::set<std::string>& excludedIDs) const {
    const List& running = Timers().RunningTimers;
    const std::int64_t currentTicks = GetCurrentLocalTicks();
    if (running.empty() || running.front()->ExpireTicks > currentTicks) return nullptr;  // the list is sorted by ExpireTicks
    const auto found = std::find_if(running.begin(), running.end(), [&](const TimerPtr& timer) {
        return timer->ExpireTicks <= currentTicks && !excludedIDs.contains(timer->ID);
    });
    return found == running.end() ? nullptr : *found;
}
void LocalTimerManager::RefreshAll() {
    if (!_timeManagerDS) return;
    RestartTimersIfClockWasSetBack();

    // Let each id expire at most once. Otherwise, a listener that restarts its timer with a duration of zero would cause an endless loop.
    std::set<std::string> expiredIDs;
    while (const TimerPtr timer = FindDueTimer(expiredIDs)) {
        expiredIDs.insert(timer->ID);
        RefreshTimerInfo(timer);  // expires the timer and notifies the listeners
    }

    if (expiredIDs.empty()) return;
    OnRefreshSignal.Dispatch(TimerRefreshEvent::GlobalRefresh, NoTimer);
    Save();
}

}  // namespace Orvik::Timer
