#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Signal.h"
#include "framework/core/ServiceBases.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Timer {

enum class TimerRefreshEvent : std::int32_t {
    GlobalRefresh = 0,  // sent once after RefreshAll() has expired one or more timers; the timer argument is null
    Added = 1,
    Updated = 2,
    Expired = 3,
    Disposed = 4,
};
enum class TimerState : std::int32_t { Undefined = 0, NotRunning = 1, Running = 2, Paused = 3, Expired = 4 };

struct TimerInfoSO {  // a timer in the save file, managed by LocalTimerManager
    static void Describe(Engine::TypeBuilder<TimerInfoSO>& type);
    bool IsPaused() const { return PauseTicks > 0; }

    std::string ID;
    std::optional<std::string> Param;
    float Duration = 0;                            // full duration in seconds
    std::int64_t ExpireTicks = 0, PauseTicks = 0;  // local times; PauseTicks is the start of the pause, or 0 if the timer is not paused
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

// The service for timers. Timers also run while the game is closed. If the clock of the device has been set back to more than a day before
// the start of a running timer, the timer starts again with its full duration.
//
//     AGame::Service<ITimerManager>()->CreateTimer("chest", 3600);
//     // To observe the state of a timer, use a TimerListener or a BaseTimerController (TimerListener.h).
//
// Functions that need an existing timer return false, null or an empty value if there is no such timer.
class LocalTimerManager : public Core::AServiceManager<LocalTimerManager> {
public:
    using ExpiredListener = Engine::Callback<void(const ITimerInfo&)>;
    static void Describe(Engine::TypeBuilder<LocalTimerManager>& type);

    Engine::Signal<TimerRefreshEvent, const ITimerInfo&> OnRefreshSignal;
    void AddExpiredTimerListener(const std::string& timerID, ExpiredListener listener);
    void RemoveExpiredTimerListener(const std::string& timerID, const ExpiredListener& listener);

    // Starts a timer. If a timer with this id already exists, restarts it with the new duration and parameter.
    ITimerInfo CreateTimer(const std::string& timerID, Engine::TimeSpan duration, std::optional<std::string> param = {});
    ITimerInfo CreateTimer(const std::string& timerID, float duration, std::optional<std::string> param = {});
    ITimerInfo PauseRunningTimer(const std::string& timerID);
    ITimerInfo UnpauseTimer(const std::string& timerID);
    bool RemoveTimer(const std::string& timerID);
    bool RemoveActiveTimer(const std::string& timerID);
    bool RemoveExpiredTimer(const std::string& timerID);
    // These three functions remove timers without notifying the listeners.
    void ClearAllExpiredTimers();
    void ClearAllActiveTimers();
    void Clear();

    bool IncreaseActiveTimer(const std::string& timerID, float increaseBySeconds);
    bool DecreaseActiveTimer(const std::string& timerID, float decreaseBySeconds) {
        return IncreaseActiveTimer(timerID, -decreaseBySeconds);
    }
    bool ChangeActiveTimerDuration(const std::string& timerID, float duration);  // also sets the remaining time to this duration
    bool ChangeActiveTimerParam(const std::string& timerID, std::optional<std::string> newParam);
    // These functions make a timer expire. If `expireImmediately` is false, the timer expires in the next OnFrame(), or, if UpdateInterval
    // is negative, when a function such as GetTimerInfo() looks at the timer. If `unpause` is false, a paused timer does not expire, but
    // stays paused with a remaining time of zero.
    bool ExpireRunningTimer(const std::string& timerID, bool expireImmediately);
    bool ExpirePausedTimer(const std::string& timerID, bool unpause, bool expireImmediately);
    bool ExpireActiveTimer(const std::string& timerID, bool unpause, bool expireImmediately);
    void SetAllExpired();  // expires all running timers, but not the paused ones

    // If the time of a running timer is up, GetTimerInfo() and GetActiveTimerInfo() expire the timer before returning the timer.
    ITimerInfo GetTimerInfo(const std::string& timerID);
    ITimerInfo GetActiveTimerInfo(const std::string& timerID);
    ITimerInfo GetExpiredTimerInfo(const std::string& timerID) const;
    std::vector<ITimerInfo> GetUnconsumedExpiredTimers() const;
    std::vector<ITimerInfo> GetRunningTimersWithPrefix(std::string_view prefix) const;
    std::vector<ITimerInfo> GetExpiredTimersWithPrefix(std::string_view prefix) const;
    std::vector<ITimerInfo> GetTimersWithPrefix(std::string_view prefix) const;  // running timers, then expired timers; no paused timers
    // The remaining time is zero or negative if the time of the timer is up.
    std::optional<std::int64_t> GetRemainingTicks(const std::string& timerID) const;
    std::optional<std::int64_t> GetRemainingTicks(const ITimerInfo& timer) const;
    std::optional<Engine::TimeSpan> GetRemainingTimeSpan(const std::string& timerID) const;
    std::optional<Engine::TimeSpan> GetRemainingTimeSpan(const ITimerInfo& timer) const;
    bool IsTimerActive(const std::string& timerID);
    bool IsTimerRunning(const std::string& timerID);
    bool IsTimerPaused(const std::string& timerID);
    bool IsTimerExpired(const std::string& timerID);
    bool IsTimerDefined(const std::string& timerID) const;

    // If the time of a running timer is up, expires the timer and returns true. Does not call Save().
    bool RefreshTimerInfo(const ITimerInfo& timer);
    void RefreshAll();  // expires all running timers whose time is up; also restarts timers if the clock was set back
    virtual Engine::DateTime GetCurrentLocalDateTime() const { return Engine::DateTime::Now(); }
    virtual Engine::DateTime GetCurrentUtcDateTime() const { return Engine::DateTime::UtcNow(); }
    std::int64_t GetCurrentLocalTicks() const { return GetCurrentLocalDateTime().Ticks; }
    std::int64_t GetCurrentUtcTicks() const { return GetCurrentUtcDateTime().Ticks; }
    void Save() { _timeManagerDS->SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }

protected:
    void OnWake() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    using TimerPtr = std::shared_ptr<TimerInfoSO>;
    using List = TimeManagerSO::List;
    TimeManagerSO& Timers() const { return _timeManagerDS->Data(); }
    TimerPtr FindActive(const std::string& timerID) const;
    // Returns a running timer whose time is up, or null.
    TimerPtr FindDueTimer(const std::set<std::string>& excludedIDs) const;
    // Removes the timer from its list and returns it, or null if there is no such timer.
    TimerPtr ExtractTimer(const std::string& timerID);
    std::int64_t NowOrStartOfPause(const TimerInfoSO& timer) const;
    void InsertRunning(TimerPtr timer);  // keeps RunningTimers sorted
    void RepairLoadedTimers();
    void RestartTimersIfClockWasSetBack();
    void SaveChangedTimer(const TimerPtr& timer);  // also keeps RunningTimers sorted, and notifies the listeners
    bool RemoveTimerFrom(List& timers, const std::string& timerID);

    static constexpr const char* DefaultSaveID = "casy";
    std::string UniqueSaveID = DefaultSaveID;
    int UpdateInterval = 10;  // number of frames from one check for expired timers to the next; if negative, there are no regular checks
    std::unique_ptr<Saving::Dirty::JsonDataStorageDirty<TimeManagerSO>> _timeManagerDS;
    std::map<std::string, Engine::Signal<const ITimerInfo&>, std::less<>> _onExpiredTimerSignals;
    int _frameCounter = 0;
};
using ITimerManager = LocalTimerManager;  // callers request the service with this name

inline constexpr std::int64_t TicksPerSecond = 10'000'000;

}  // namespace Orvik::Timer
