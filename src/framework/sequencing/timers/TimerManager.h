#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Timer {

enum class TimerRefreshEvent : std::int32_t {
    GlobalRefresh = 0,  // once after RefreshAll() has expired timers; the timer is null
    Added = 1,
    Updated = 2,
    Expired = 3,
    Disposed = 4,
};
enum class TimerState : std::int32_t { Undefined = 0, NotRunning = 1, Running = 2, Paused = 3, Expired = 4 };

struct TimerInfoSO {  // a timer in the save file; only LocalTimerManager changes it
    static void Describe(Engine::TypeBuilder<TimerInfoSO>& type);
    bool IsPaused() const { return PauseTicks > 0; }

    std::string ID;
    std::optional<std::string> Param;
    float Duration = 0;                            // full duration in seconds
    std::int64_t ExpireTicks = 0, PauseTicks = 0;  // local time; PauseTicks is 0 unless the timer is paused
    bool IsExpired = false, IsConsumed = false;
};
using ITimerInfo = std::shared_ptr<const TimerInfoSO>;

struct PausedTimerInfoSO {
    explicit PausedTimerInfoSO(std::shared_ptr<Timer::TimerInfoSO> timer, std::int64_t pauseTicks = 0)
        : TimerInfoSO(std::move(timer)), PauseTicks(pauseTicks) {}
    std::shared_ptr<Timer::TimerInfoSO> TimerInfoSO;
    std::int64_t PauseTicks;
};

class TimeManagerSO : public Saving::Dirty::AJsonSaveObjectDirty {  // the save file; each timer is in exactly one of the lists
public:
    using List = std::vector<std::shared_ptr<TimerInfoSO>>;
    static void Describe(Engine::TypeBuilder<TimeManagerSO>& type);
    void WriteDefaults() override;

    List ExpiredTimers, RunningTimers, PausedTimers;  // RunningTimers are sorted by ExpireTicks
};

// The service for timers. A timer has a string id and keeps running while the game is closed. If the clock of the device is set back by
// more than a day, for example because it was wrong before, the timers start again with their full duration.
//
//     AGame::Service<ITimerManager>()->CreateTimer("chest", 3600);
//     // observe its state with a TimerListener or a BaseTimerController (TimerListener.h)
//
// If no timer has the given id, functions do nothing and return false, null or an empty value. Changes are saved at the end of the frame.
class LocalTimerManager : public Core::AServiceManager<LocalTimerManager> {
public:
    using ExpiredListener = Engine::Callback<void(const ITimerInfo&)>;
    static void Describe(Engine::TypeBuilder<LocalTimerManager>& type);

    Engine::Signal<TimerRefreshEvent, const ITimerInfo&> OnRefreshSignal;
    void AddExpiredTimerListener(const std::string& timerID, ExpiredListener listener);
    void RemoveExpiredTimerListener(const std::string& timerID, const ExpiredListener& listener);

    // Starts a timer, or restarts it if it exists.
    ITimerInfo CreateTimer(const std::string& timerID, Engine::TimeSpan duration, std::optional<std::string> param = {});
    ITimerInfo CreateTimer(const std::string& timerID, float duration, std::optional<std::string> param = {});
    ITimerInfo PauseRunningTimer(const std::string& timerID);
    ITimerInfo UnpauseTimer(const std::string& timerID);
    bool RemoveTimer(const std::string& timerID) { return RemoveActiveTimer(timerID) || RemoveExpiredTimer(timerID); }
    bool RemoveActiveTimer(const std::string& timerID);
    bool RemoveExpiredTimer(const std::string& timerID);
    // The following three dispatch no signals.
    void ClearAllExpiredTimers();
    void ClearAllActiveTimers();
    void Clear();

    bool IncreaseActiveTimer(const std::string& timerID, float increaseBySeconds);
    bool DecreaseActiveTimer(const std::string& timerID, float decreaseBySeconds) {
        return IncreaseActiveTimer(timerID, -decreaseBySeconds);
    }
    bool ChangeActiveTimerDuration(const std::string& timerID, float duration);  // the remaining time is then the whole new duration
    bool ChangeActiveTimerParam(const std::string& timerID, std::optional<std::string> newParam);
    // Ends a timer, either immediately or in the next frame. A paused timer stays paused with no time left, unless unpause is set.
    bool ExpireRunningTimer(const std::string& timerID, bool expireImmediately);
    bool ExpirePausedTimer(const std::string& timerID, bool unpause, bool expireImmediately);
    bool ExpireActiveTimer(const std::string& timerID, bool unpause, bool expireImmediately);
    void SetAllExpired();  // only the running timers, not the paused ones

    // GetTimerInfo() and GetActiveTimerInfo() first expire the timer if its time is over.
    ITimerInfo GetTimerInfo(const std::string& timerID);
    ITimerInfo GetActiveTimerInfo(const std::string& timerID);
    ITimerInfo GetExpiredTimerInfo(const std::string& timerID) const;
    std::vector<ITimerInfo> GetUnconsumedExpiredTimers() const;
    std::vector<ITimerInfo> GetRunningTimersWithPrefix(std::string_view prefix) const;
    std::vector<ITimerInfo> GetExpiredTimersWithPrefix(std::string_view prefix) const;
    std::vector<ITimerInfo> GetTimersWithPrefix(std::string_view prefix) const;  // running and then expired ones, but not paused ones
    // The remaining time is negative if the timer should have expired already.
    std::optional<std::int64_t> GetRemainingTicks(const std::string& timerID) const;
    std::optional<std::int64_t> GetRemainingTicks(const ITimerInfo& timer) const;
    std::optional<Engine::TimeSpan> GetRemainingTimeSpan(const std::string& timerID) const;
    std::optional<Engine::TimeSpan> GetRemainingTimeSpan(const ITimerInfo& timer) const;
    bool IsTimerActive(const std::string& timerID);
    bool IsTimerRunning(const std::string& timerID);
    bool IsTimerPaused(const std::string& timerID);
    bool IsTimerExpired(const std::string& timerID);
    bool IsTimerDefined(const std::string& timerID) const;

    bool RefreshTimerInfo(const ITimerInfo& timer);  // expires the timer if its time is over, and returns whether it did; does not save
    void RefreshAll();
    virtual Engine::DateTime GetCurrentLocalDateTime() const { return Engine::DateTime::Now(); }
    virtual Engine::DateTime GetCurrentUtcDateTime() const { return Engine::DateTime::UtcNow(); }
    std::int64_t GetCurrentLocalTicks() const { return GetCurrentLocalDateTime().Ticks; }
    std::int64_t GetCurrentUtcTicks() const { return GetCurrentUtcDateTime().Ticks; }
    void Save() { _timeManagerDS->SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }  // at the end of the frame

protected:
    void OnWake() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    using Record = std::shared_ptr<TimerInfoSO>;
    using List = TimeManagerSO::List;
    TimeManagerSO& Timers() const { return _timeManagerDS->Data(); }
    Record FindActive(const std::string& timerID) const;
    Record ExtractTimer(const std::string& timerID);  // removes the timer from its list and returns it, or null
    void InsertRunning(Record record);
    void RestartTimersIfClockWasSetBack();
    void OnTimerChanged(const Record& record);  // keeps RunningTimers sorted, saves, and notifies the listeners
    bool Remove(List& timers, const std::string& timerID);

    static constexpr const char* DefaultSaveID = "casy";
    std::string UniqueSaveID = DefaultSaveID;
    int UpdateInterval = 10;  // frames between two checks for expired timers; if negative, they only expire when queried
    std::unique_ptr<Saving::Dirty::JsonDataStorageDirty<TimeManagerSO>> _timeManagerDS;
    std::map<std::string, Engine::Signal<const ITimerInfo&>, std::less<>> _onExpiredTimerSignals;
    int _frameCounter = 0;
};
using ITimerManager = LocalTimerManager;  // the name with which the service is requested

inline constexpr std::int64_t TicksPerSecond = 10'000'000;

}  // namespace Orvik::Timer
