#pragma once
#include "engine/content/DataAsset.h"
#include "framework/sequencing/timers/TimerManager.h"
#include "framework/ui/states/StatePreset.h"

namespace Orvik::Timer {

// Observes one timer and dispatches a signal when the state of the timer changes. The state is Undefined while the listener is disabled or
// has no TimerID().
class TimerListener : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<TimerListener>& type);
    TimerListener() = default;
    explicit TimerListener(std::string timerID) : _TimerID(std::move(timerID)) {}
    virtual ~TimerListener() = default;

    const std::string& TimerID() const { return _TimerID; }
    void SetTimerID(std::string timerID, bool enable);
    void SetTimerID(std::string timerID);  // also enables the listener if AGame, which has the timer service, already exists
    TimerState State() const { return _state; }
    bool IsRunning() const { return _state == TimerState::Running; }
    bool IsPaused() const { return _state == TimerState::Paused; }
    bool IsActive() const { return IsRunning() || IsPaused(); }
    const ITimerInfo& CurrentTimerInfo() const { return _currentTimerInfo; }
    std::optional<std::string> TimerParam() const { return _currentTimerInfo ? _currentTimerInfo->Param : std::nullopt; }

    virtual void Enable();   // looks up the timer and updates the state
    virtual void Disable();  // stops observing the timer and sets the state to Undefined
    virtual void Dispose();  // disables the listener and removes all listeners of its signal
    void RestartController() { Enable(); }
    void ClearController() { Disable(); }
    // If CurrentTimerInfo() is null, the following functions return the largest value of their type.
    Engine::TimeSpan GetRemainingTimeSpan() const { return {GetRemainingTicks()}; }
    std::int64_t GetRemainingTicks() const;
    double GetRemainingTime() const;

    // Also dispatched if the state stays the same but the timer service sends TimerRefreshEvent::Updated for the timer.
    Engine::Signal<TimerState> SignalOnTimerStateChange;

protected:
    virtual void DispatchStateChanged(TimerState oldState, TimerState newState);
    // Determines the current state, and dispatches the state if it has changed. With notifyIfUnchanged, an unchanged state is dispatched,
    // too, unless this call has only just found the timer.
    void UpdateState(bool notifyIfUnchanged);

private:
    TimerState DetermineState() const;
    // Sets _currentTimerInfo to the timer with the id TimerID(), or to null. Returns false if there is no timer service.
    bool FindTimer();
    // Notifies the listeners, and subscribes to the timer service, or unsubscribes if the state is Undefined.
    void SetState(TimerState state);
    void OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer);
    void OnCurrentTimerRefresh(TimerRefreshEvent refreshEvent);
    void OnOtherTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& otherTimer);

    std::string _TimerID;
    TimerState _state = TimerState::Undefined;
    ITimerInfo _currentTimerInfo;
};

class TimerPreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<TimerPreset>& type);
    std::string TimerID;
    float Duration = 0;
    std::string Param;
};

// A component that observes one timer, like TimerListener, and can also start and change the timer. State changes before OnStart() are
// dispatched at the end of the frame, so that other components can add their listeners in OnWake().
class BaseTimerController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BaseTimerController>& type);

    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);
    TimerState State() const { return _listener.State(); }
    bool IsRunning() const { return _listener.IsRunning(); }
    bool IsPaused() const { return _listener.IsPaused(); }
    bool IsActive() const { return _listener.IsActive(); }
    std::optional<std::string> TimerParam() const { return _listener.TimerParam(); }
    const ITimerInfo& CurrentTimerInfo() const { return _listener.CurrentTimerInfo(); }
    Engine::TimeSpan GetRemainingTimeSpan() const { return _listener.GetRemainingTimeSpan(); }
    std::int64_t GetRemainingTicks() const { return _listener.GetRemainingTicks(); }
    double GetRemainingTime() const { return _listener.GetRemainingTime(); }
    void RestartController() { _listener.Enable(); }
    void ClearController() { _listener.Disable(); }
    Engine::DateTime GetCurrentLocalDateTime() const;
    Engine::DateTime GetCurrentUtcDateTime() const;

    void StartTimer(double durationInSeconds, std::optional<std::string> param = {});
    bool PauseIfRunning();
    bool Unpause();
    bool TogglePause();  // returns true if the timer is paused now
    void AddTime(float timeInSeconds);
    void RemoveTime(float timeInSeconds) { AddTime(-timeInSeconds); }
    void ExpireTimer(bool unpause, bool expireImmediately);
    void RemoveTimer();
    void RemoveActiveTimer();
    void RemoveExpiredTimer();

    Engine::Signal<TimerState> SignalOnTimerStateChange;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override { ClearController(); }
    virtual void OnStateChange(TimerState /*oldState*/, TimerState /*newState*/) {}

private:
    class Listener : public TimerListener {
    public:
        explicit Listener(BaseTimerController& controller) : _controller(controller) {}
        using TimerListener::UpdateState;

    protected:
        void DispatchStateChanged(TimerState oldState, TimerState newState) override {
            _controller.DispatchStateChanged(oldState, newState);
        }

    private:
        BaseTimerController& _controller;
    };
    // Before OnStart(), waits until the end of the frame, so that other components can add their listeners first.
    void DispatchStateChanged(TimerState oldState, TimerState newState);
    void DispatchStateChangedNow(TimerState oldState, TimerState newState);

    std::string _timerID;
    Listener _listener{*this};
    bool _initialized = false;
};

// A controller that can take its timer id from a preset.
class PresetTimerController : public BaseTimerController {
public:
    static void Describe(Engine::TypeBuilder<PresetTimerController>& type);
    Engine::Ref<TimerPreset> Preset() const { return _timerPreset; }
    void SetTimerPreset(Engine::Ref<TimerPreset> timerPreset);
    bool StartTimerFromPreset(std::optional<float> overrideDuration = {}, std::optional<std::string> overrideParam = {});

protected:
    void OnWake() override;

private:
    Engine::Ref<TimerPreset> _timerPreset;
};
struct TimerPresetExtensions {
    static void SetTimerIDFromPreset(BaseTimerController& controller, const TimerPreset& preset) { controller.SetTimerID(preset.TimerID); }
    // Returns false if the TimerID of the preset is empty or there is no timer service.
    static bool StartTimerFromPreset(const TimerPreset& preset, std::optional<float> overrideDuration = {},
                                     std::optional<std::string> overrideParam = {});
};

// Calculates the time until the next occurrence of a time of day, optionally on a certain day of the week (0 = Sunday), and converts Unix
// timestamps.
struct TimerUtils {
    static Engine::TimeSpan GetExpirationDurationForHour(Engine::DateTime currentTime, int hour);
    static Engine::TimeSpan GetExpirationDurationForTimeOfDay(Engine::DateTime currentTime, int hours, int minutes, int seconds);
    static Engine::TimeSpan GetExpirationDurationForTimeOfDay(Engine::DateTime currentTime, int dayOfWeek, int hours, int minutes,
                                                              int seconds);
    template <class... Time> static Engine::TimeSpan GetExpirationDurationForLocalTimeOfDay(Time... dayAndTime) {
        return GetExpirationDurationForTimeOfDay(Core::AGame::RequiredService<ITimerManager>().GetCurrentLocalDateTime(), dayAndTime...);
    }
    template <class... Time> static Engine::TimeSpan GetExpirationDurationForUtcTimeOfDay(Time... dayAndTime) {
        return GetExpirationDurationForTimeOfDay(Core::AGame::RequiredService<ITimerManager>().GetCurrentUtcDateTime(), dayAndTime...);
    }

    static Engine::DateTime DateTimeFromTimestampInSeconds(std::int64_t seconds);
    static Engine::DateTime DateTimeFromTimestampInMilliseconds(std::int64_t milliseconds);
    static Engine::DateTime DateTimeFromTimestamp(Engine::TimeSpan timeStamp);
    static int GetTimeStampUTCForNow();  // in seconds
};

namespace StateValuePresets {
class TimerControllerIDPreset : public StateControls::StateChange::AStateValuePresetOf<BaseTimerController, std::string> {
public:
    static void Describe(Engine::TypeBuilder<TimerControllerIDPreset>& type) { type.Base<AStateValuePresetOf>(); }
    using AStateValuePresetOf::ApplyTo;
    void ApplyTo(BaseTimerController& controller) const override { controller.SetTimerID(PresetState()); }
};
}  // namespace StateValuePresets

}  // namespace Orvik::Timer
