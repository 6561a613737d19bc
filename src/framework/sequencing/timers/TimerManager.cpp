#include "framework/sequencing/timers/TimerManager.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

#include "BuildSettings.h"
#include "framework/saving/SavingManager.h"

using namespace Engine;

namespace Orvik::Timer {
namespace {

const ITimerInfo NoTimer;

constexpr std::int64_t Day = 24 * 3600 * TicksPerSecond;

std::int64_t ToTicks(double seconds) { return std::llround(std::clamp(seconds * TicksPerSecond, -9e18, 9e18)); }
// The result is limited to the range of DateTime.
std::int64_t AddTicks(std::int64_t date, std::int64_t ticks) { return (DateTime{date} + TimeSpan{ticks}).Ticks; }
template <class List> auto FindIterator(List& timers, const std::string& timerID) {
    return std::find_if(timers.begin(), timers.end(), [&](const auto& timer) { return timer->ID == timerID; });
}
std::shared_ptr<TimerInfoSO> Find(const TimeManagerSO::List& timers, const std::string& timerID) {
    const auto found = FindIterator(timers, timerID);
    return found == timers.end() ? nullptr : *found;
}
std::shared_ptr<TimerInfoSO> Take(TimeManagerSO::List& timers, const std::string& timerID) {
    const auto found = FindIterator(timers, timerID);
    if (found == timers.end()) return nullptr;
    auto timer = *found;
    timers.erase(found);
    return timer;
}
std::vector<ITimerInfo> WithPrefix(const TimeManagerSO::List& timers, std::string_view prefix) {
    std::vector<ITimerInfo> found;
    for (const auto& timer : timers)
        if (timer->ID.starts_with(prefix)) found.push_back(timer);
    return found;
}

// If more time remains than the timer's whole duration, the clock has been set back since the timer was started. The timer then starts
// again with its full duration. A difference of one day is tolerated, because of daylight saving time and journeys to other time zones.
bool RestartIfClockWasSetBack(TimerInfoSO& timer, std::int64_t now) {
    const double duration = std::max(static_cast<double>(timer.Duration), 0.0);
    const double mostTicks = duration * (1 + 1e-6) * TicksPerSecond + Day;  // 1e-6, because Duration is a rounded float
    if (static_cast<double>(timer.ExpireTicks) - static_cast<double>(now) <= mostTicks) return false;
    timer.ExpireTicks = AddTicks(now, ToTicks(duration));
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
    _timeManagerDS = std::make_unique<Saving::Dirty::JsonDataStorageDirty<TimeManagerSO>>(
        Saving::DataStorageUtils::SaveIDOrFallback(UniqueSaveID, DefaultSaveID), BuildSettings::TimersKeyPiece, true);
    // A manipulated save file may contain an id twice, null, or a timer whose state does not fit its list.
    std::set<std::string> ids;
    for (List* timers : {&Timers().RunningTimers, &Timers().PausedTimers, &Timers().ExpiredTimers}) {
        std::erase_if(*timers, [&](const Record& timer) { return !timer || !ids.insert(timer->ID).second; });
        for (const Record& timer : *timers) {
            timer->ExpireTicks = std::max<std::int64_t>(timer->ExpireTicks, 0);
            timer->IsExpired = timers == &Timers().ExpiredTimers;
            if (timers != &Timers().PausedTimers)
                timer->PauseTicks = 0;
            else if (!timer->IsPaused())
                timer->PauseTicks = GetCurrentLocalTicks();
        }
    }
    for (const Record& timer : Timers().PausedTimers) RestartIfClockWasSetBack(*timer, timer->PauseTicks);
    RestartTimersIfClockWasSetBack();
    AServiceManager::OnWake();
}
void LocalTimerManager::OnDestroy() {
    // The end of the frame would be too late. When the game quits, the SavingManager has already written all files together and is gone. If
    // that failed, writing only the timers now would make them inconsistent with the other files.
    if (_timeManagerDS && _timeManagerDS->IsDirty() && Saving::Dirty::SavingManager::Instance()) _timeManagerDS->Save();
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
    if (const auto found = _onExpiredTimerSignals.find(timerID); found != _onExpiredTimerSignals.end())
        found->second.RemoveListener(listener);
}

void LocalTimerManager::InsertRunning(Record record) {
    List& running = Timers().RunningTimers;
    const auto next =
        std::find_if(running.begin(), running.end(), [&](const Record& other) { return other->ExpireTicks > record->ExpireTicks; });
    running.insert(next, std::move(record));
}
void LocalTimerManager::OnTimerChanged(const Record& record) {
    if (!record->IsPaused()) InsertRunning(Take(Timers().RunningTimers, record->ID));
    Save();
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Updated, record);
}
LocalTimerManager::Record LocalTimerManager::FindActive(const std::string& timerID) const {
    const Record running = Find(Timers().RunningTimers, timerID);
    return running ? running : Find(Timers().PausedTimers, timerID);
}
LocalTimerManager::Record LocalTimerManager::ExtractTimer(const std::string& timerID) {
    for (List* timers : {&Timers().RunningTimers, &Timers().PausedTimers, &Timers().ExpiredTimers})
        if (Record timer = Take(*timers, timerID)) return timer;
    return nullptr;
}

ITimerInfo LocalTimerManager::CreateTimer(const std::string& timerID, float duration, std::optional<std::string> param) {
    return CreateTimer(timerID, TimeSpan{ToTicks(duration)}, std::move(param));
}
ITimerInfo LocalTimerManager::CreateTimer(const std::string& timerID, TimeSpan duration, std::optional<std::string> param) {
    if (timerID.empty() || !_timeManagerDS) return nullptr;
    Record timer = ExtractTimer(timerID);
    if (!timer) timer = std::make_shared<TimerInfoSO>();
    *timer = {.ID = timerID,
              .Param = std::move(param),
              .Duration = static_cast<float>(static_cast<double>(duration.Ticks) / TicksPerSecond),
              .ExpireTicks = AddTicks(GetCurrentLocalTicks(), duration.Ticks)};
    InsertRunning(timer);
    Save();
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Added, timer);
    return timer;
}
ITimerInfo LocalTimerManager::PauseRunningTimer(const std::string& timerID) {
    const Record timer = Take(Timers().RunningTimers, timerID);
    if (!timer) return nullptr;
    timer->PauseTicks = GetCurrentLocalTicks();
    Timers().PausedTimers.push_back(timer);
    OnTimerChanged(timer);
    return timer;
}
ITimerInfo LocalTimerManager::UnpauseTimer(const std::string& timerID) {
    const Record timer = Take(Timers().PausedTimers, timerID);
    if (!timer) return nullptr;
    timer->ExpireTicks = AddTicks(timer->ExpireTicks, GetCurrentLocalTicks() - timer->PauseTicks);
    timer->PauseTicks = 0;
    Timers().RunningTimers.push_back(timer);
    OnTimerChanged(timer);
    return timer;
}
bool LocalTimerManager::Remove(List& timers, const std::string& timerID) {
    const Record timer = Take(timers, timerID);
    if (!timer) return false;
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Disposed, timer);
    Save();
    return true;
}
bool LocalTimerManager::RemoveActiveTimer(const std::string& timerID) {
    return Remove(Timers().RunningTimers, timerID) || Remove(Timers().PausedTimers, timerID);
}
bool LocalTimerManager::RemoveExpiredTimer(const std::string& timerID) { return Remove(Timers().ExpiredTimers, timerID); }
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
    const Record timer = FindActive(timerID);
    if (!timer) return false;
    timer->ExpireTicks = AddTicks(timer->ExpireTicks, ToTicks(increaseBySeconds));
    timer->Duration = std::min(timer->Duration + increaseBySeconds, std::numeric_limits<float>::max());
    OnTimerChanged(timer);
    return true;
}
bool LocalTimerManager::ChangeActiveTimerDuration(const std::string& timerID, float duration) {
    const Record timer = FindActive(timerID);
    if (!timer) return false;
    timer->ExpireTicks = AddTicks(timer->IsPaused() ? timer->PauseTicks : GetCurrentLocalTicks(), ToTicks(duration));
    timer->Duration = duration;
    OnTimerChanged(timer);
    return true;
}
bool LocalTimerManager::ChangeActiveTimerParam(const std::string& timerID, std::optional<std::string> newParam) {
    const Record timer = FindActive(timerID);
    if (!timer) return false;
    timer->Param = std::move(newParam);
    OnTimerChanged(timer);
    return true;
}
bool LocalTimerManager::ExpireRunningTimer(const std::string& timerID, bool expireImmediately) {
    const Record timer = Take(Timers().RunningTimers, timerID);
    if (!timer) return false;
    timer->ExpireTicks = GetCurrentLocalTicks();
    InsertRunning(timer);
    _frameCounter = UpdateInterval;
    if (expireImmediately) RefreshTimerInfo(timer);
    Save();
    return true;
}
bool LocalTimerManager::ExpirePausedTimer(const std::string& timerID, bool unpause, bool expireImmediately) {
    const Record timer = Find(Timers().PausedTimers, timerID);
    if (!timer) return false;
    if (unpause) return UnpauseTimer(timerID) && ExpireRunningTimer(timerID, expireImmediately);
    timer->ExpireTicks = timer->PauseTicks = GetCurrentLocalTicks();
    OnTimerChanged(timer);
    return true;
}
bool LocalTimerManager::ExpireActiveTimer(const std::string& timerID, bool unpause, bool expireImmediately) {
    return ExpireRunningTimer(timerID, expireImmediately) || ExpirePausedTimer(timerID, unpause, expireImmediately);
}
void LocalTimerManager::SetAllExpired() {
    for (const Record& timer : Timers().RunningTimers) timer->ExpireTicks = GetCurrentLocalTicks();
    RefreshAll();
}

ITimerInfo LocalTimerManager::GetTimerInfo(const std::string& timerID) {
    const ITimerInfo active = GetActiveTimerInfo(timerID);
    return active ? active : GetExpiredTimerInfo(timerID);
}
ITimerInfo LocalTimerManager::GetActiveTimerInfo(const std::string& timerID) {
    const Record timer = FindActive(timerID);
    RefreshTimerInfo(timer);
    return timer;
}
ITimerInfo LocalTimerManager::GetExpiredTimerInfo(const std::string& timerID) const { return Find(Timers().ExpiredTimers, timerID); }
std::vector<ITimerInfo> LocalTimerManager::GetUnconsumedExpiredTimers() const {
    std::vector<ITimerInfo> found;
    for (const Record& timer : Timers().ExpiredTimers)
        if (!timer->IsConsumed) found.push_back(timer);
    return found;
}
std::vector<ITimerInfo> LocalTimerManager::GetRunningTimersWithPrefix(std::string_view prefix) const {
    return WithPrefix(Timers().RunningTimers, prefix);
}
std::vector<ITimerInfo> LocalTimerManager::GetExpiredTimersWithPrefix(std::string_view prefix) const {
    return WithPrefix(Timers().ExpiredTimers, prefix);
}
std::vector<ITimerInfo> LocalTimerManager::GetTimersWithPrefix(std::string_view prefix) const {
    std::vector<ITimerInfo> found = GetRunningTimersWithPrefix(prefix);
    for (ITimerInfo& expired : GetExpiredTimersWithPrefix(prefix)) found.push_back(std::move(expired));
    return found;
}
std::optional<std::int64_t> LocalTimerManager::GetRemainingTicks(const std::string& timerID) const {
    return GetRemainingTicks(FindActive(timerID));
}
std::optional<std::int64_t> LocalTimerManager::GetRemainingTicks(const ITimerInfo& timer) const {
    if (!timer) return {};
    return timer->ExpireTicks - (timer->IsPaused() ? timer->PauseTicks : GetCurrentLocalTicks());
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
    if (!timer || timer->ExpireTicks > GetCurrentLocalTicks()) return false;
    const Record due = Take(Timers().RunningTimers, timer->ID);  // null if the timer is paused, because paused timers do not expire
    if (!due) return false;
    due->IsExpired = true;
    Timers().ExpiredTimers.push_back(due);
    OnRefreshSignal.Dispatch(TimerRefreshEvent::Expired, due);
    if (const auto listeners = _onExpiredTimerSignals.find(due->ID); listeners != _onExpiredTimerSignals.end())
        listeners->second.Dispatch(due);
    return true;
}
void LocalTimerManager::RestartTimersIfClockWasSetBack() {
    const std::int64_t now = GetCurrentLocalTicks();
    bool isChanged = false;
    for (const Record& timer : Timers().RunningTimers)
        if (RestartIfClockWasSetBack(*timer, now)) isChanged = true;
    if (!isChanged) return;
    std::ranges::stable_sort(Timers().RunningTimers, {}, [](const Record& timer) { return timer->ExpireTicks; });
    Save();
}
void LocalTimerManager::RefreshAll() {
    if (!_timeManagerDS) return;
    RestartTimersIfClockWasSetBack();
    // Each id expires only once in this call: a listener may restart its timer with no duration, which would lead to an endless loop.
    std::set<std::string> expired;
    const auto isDue = [&](const Record& timer) { return timer->ExpireTicks <= GetCurrentLocalTicks() && !expired.contains(timer->ID); };
    for (;;) {
        const List& running = Timers().RunningTimers;
        if (running.empty() || running.front()->ExpireTicks > GetCurrentLocalTicks()) break;  // sorted, so no other timer is due either
        const auto due = std::find_if(running.begin(), running.end(), isDue);
        if (due == running.end()) break;
        const Record timer = *due;
        expired.insert(timer->ID);
        RefreshTimerInfo(timer);
    }
    if (expired.empty()) return;
    OnRefreshSignal.Dispatch(TimerRefreshEvent::GlobalRefresh, NoTimer);
    Save();
}

}  // namespace Orvik::Timer
