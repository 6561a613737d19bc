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
    GlobalRefresh = 0,  // after a pass in which timers ran out; without a timer
    Added = 1,
    Updated = 2,
    Expired = 3,
    Disposed = 4,
};
enum class TimerState : std::int32_t { Undefined = 0, NotRunning = 1, Running = 2, Paused = 3, Expired = 4 };

struct TimerInfoSO {  // a timer as it is saved; others read it and change it through the service
    static void Describe(Engine::TypeBuilder<TimerInfoSO>& type);
    bool IsPaused() const { return PauseTicks > 0; }

    std::string ID;
    std::optional<std::string> Param;
    float Duration = 0;                            // seconds, as set last
    std::int64_t ExpireTicks = 0, PauseTicks = 0;  // local time
    bool IsExpired = false, IsConsumed = false;
};
using ITimerInfo = std::shared_ptr<const TimerInfoSO>;

struct PausedTimerInfoSO {
    explicit PausedTimerInfoSO(std::shared_ptr<Timer::TimerInfoSO> timer, std::int64_t pauseTicks = 0)
        : TimerInfoSO(std::move(timer)), PauseTicks(pauseTicks) {}
    std::shared_ptr<Timer::TimerInfoSO> TimerInfoSO;
    std::int64_t PauseTicks;
};

class TimeManagerSO : public Saving::Dirty::AJsonSaveObjectDirty {  // each timer in exactly one list
public:
    using List = std::vector<std::shared_ptr<TimerInfoSO>>;
    static void Describe(Engine::TypeBuilder<TimeManagerSO>& type);
    void WriteDefaults() override;

    List ExpiredTimers, RunningTimers, PausedTimers;  // running ones by the time of their end
};

// Countdowns by name that go on while the game is closed. They follow the device's own clock; if that is set back by more than a day, or
// was that far ahead when a timer began, the timer lasts its whole time from then on.
//
//     AGame::Service<ITimerManager>()->CreateTimer("chest", 3600);
//     // a TimerListener or a BaseTimerController (TimerListener.h) tells its state
//
// An id that no timer has is no error: false, none, nothing changes. Every change is saved at the end of its frame.
class LocalTimerManager : public Core::AServiceManager<LocalTimerManager> {
public:
    using ExpiredListener = Engine::Callback<void(const ITimerInfo&)>;
    static void Describe(Engine::TypeBuilder<LocalTimerManager>& type);

    Engine::Signal<TimerRefreshEvent, const ITimerInfo&> OnRefreshSignal;
    void AddExpiredTimerListener(const std::string& timerID, ExpiredListener listener);
    void RemoveExpiredTimerListener(const std::string& timerID, const ExpiredListener& listener);

    ITimerInfo CreateTimer(const std::string& timerID, Engine::TimeSpan duration, std::optional<std::string> param = {});  // or restarts it
    ITimerInfo CreateTimer(const std::string& timerID, float duration, std::optional<std::string> param = {});
    ITimerInfo PauseRunningTimer(const std::string& timerID);
    ITimerInfo UnpauseTimer(const std::string& timerID);
    bool RemoveTimer(const std::string& timerID) { return RemoveActiveTimer(timerID) || RemoveExpiredTimer(timerID); }
    bool RemoveActiveTimer(const std::string& timerID);
    bool RemoveExpiredTimer(const std::string& timerID);
    void ClearAllExpiredTimers();  // these three without signals
    void ClearAllActiveTimers();
    void Clear();

    bool IncreaseActiveTimer(const std::string& timerID, float increaseBySeconds);
    bool DecreaseActiveTimer(const std::string& timerID, float decreaseBySeconds) {
        return IncreaseActiveTimer(timerID, -decreaseBySeconds);
    }
    bool ChangeActiveTimerDuration(const std::string& timerID, float duration);  // it has all of it left
    bool ChangeActiveTimerParam(const std::string& timerID, std::optional<std::string> newParam);
    bool ExpireRunningTimer(const std::string& timerID, bool expireImmediately);               // else in the next frame
    bool ExpirePausedTimer(const std::string& timerID, bool unpause, bool expireImmediately);  // still paused: no time is left
    bool ExpireActiveTimer(const std::string& timerID, bool unpause, bool expireImmediately);
    void SetAllExpired();  // not the paused ones

    ITimerInfo GetTimerInfo(const std::string& timerID);  // these two look first whether it has run out
    ITimerInfo GetActiveTimerInfo(const std::string& timerID);
    ITimerInfo GetExpiredTimerInfo(const std::string& timerID) const;
    std::vector<ITimerInfo> GetUnconsumedExpiredTimers() const;
    std::vector<ITimerInfo> GetRunningTimersWithPrefix(std::string_view prefix) const;
    std::vector<ITimerInfo> GetExpiredTimersWithPrefix(std::string_view prefix) const;
    std::vector<ITimerInfo> GetTimersWithPrefix(std::string_view prefix) const;       // running, then expired
    std::optional<std::int64_t> GetRemainingTicks(const std::string& timerID) const;  // active ones; below zero: due
    std::optional<std::int64_t> GetRemainingTicks(const ITimerInfo& timer) const;
    std::optional<Engine::TimeSpan> GetRemainingTimeSpan(const std::string& timerID) const;
    std::optional<Engine::TimeSpan> GetRemainingTimeSpan(const ITimerInfo& timer) const;
    bool IsTimerActive(const std::string& timerID);
    bool IsTimerRunning(const std::string& timerID);
    bool IsTimerPaused(const std::string& timerID);
    bool IsTimerExpired(const std::string& timerID);
    bool IsTimerDefined(const std::string& timerID) const;

    bool RefreshTimerInfo(const ITimerInfo& timer);  // true: it has run out now, which is saved with the next change
    void RefreshAll();
    virtual Engine::DateTime GetCurrentLocalDateTime() const { return Engine::DateTime::Now(); }
    virtual Engine::DateTime GetCurrentUtcDateTime() const { return Engine::DateTime::UtcNow(); }
    std::int64_t GetCurrentLocalTicks() const { return GetCurrentLocalDateTime().Ticks; }
    std::int64_t GetCurrentUtcTicks() const { return GetCurrentUtcDateTime().Ticks; }
    void Save() { _timeManagerDS->SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }  // with whatever else this frame changed

protected:
    void OnWake() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    using Record = std::shared_ptr<TimerInfoSO>;
    using List = TimeManagerSO::List;
    TimeManagerSO& Timers() const { return _timeManagerDS->Data(); }
    Record FindActive(const std::string& timerID) const;
    Record TakeOut(const std::string& timerID);  // from whichever list
    void InsertRunning(Record record);
    void EndAllInTime();
    void Change(const Record& record);  // saves and tells
    bool Remove(List& timers, const std::string& timerID);

    static constexpr const char* UsualSaveID = "casy";
    std::string UniqueSaveID = UsualSaveID;
    int UpdateInterval = 10;  // frames between two looks; below zero: only when somebody asks
    std::unique_ptr<Saving::Dirty::JsonDataStorageDirty<TimeManagerSO>> _timeManagerDS;
    std::map<std::string, Engine::Signal<const ITimerInfo&>, std::less<>> _onExpiredTimerSignals;
    int _frameCounter = 0;
};
using ITimerManager = LocalTimerManager;  // the name that it is asked for by

inline constexpr std::int64_t TicksPerSecond = 10'000'000;

}  // namespace Orvik::Timer
