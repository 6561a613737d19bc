#pragma once
#include "engine/content/AuthoredEvent.h"
#include "engine/text/Label.h"
#include "framework/sequencing/timers/TimerListener.h"
#include "framework/view/ViewBehaviour.h"

namespace Orvik::Timer::View {

enum class TimerDisplayFormat : std::int32_t { Full = 0, RelevantValues = 1, HighestTwo = 2, HighestOne = 3, Digital = 4 };
inline std::array<Engine::EnumName, 5> EnumNames(TimerDisplayFormat) {
    return {{{"Full", 0}, {"RelevantValues", 1}, {"HighestTwo", 2}, {"HighestOne", 3}, {"Digital", 4}}};
}

// Displays the remaining time of a timer, and applies the StatePreset of the timer's current state. While the timer is running, the text is
// updated every UpdateFrequency seconds.
class ATimerView : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ATimerView>& type);
    void UpdateState(TimerState state);
    void UpdateTime(Engine::TimeSpan timeSpan);

protected:
    using StatePreset = std::shared_ptr<StateControls::StateChange::BaseStatePreset>;
    virtual Engine::TimeSpan RemainingTime() const = 0;
    virtual void DoTimeUpdate() { UpdateTime(RemainingTime()); }
    // UpdateState() calls the function for the state of the timer. By default, each function applies the corresponding preset.
    virtual void OnTimerIdle();
    virtual void OnTimerRunning();
    virtual void OnTimerPaused();
    virtual void OnTimerExpired();
    void StartTimerRoutine();
    void StopTimerRoutine() { _runningRoutine.Stop(); }
    void OnDestroy() override;

    Engine::Ref<Engine::RichTextLabel> TimeText;
    TimerDisplayFormat DisplayFormat = TimerDisplayFormat::HighestTwo;
    std::string OptionalDivider;
    float UpdateFrequency = 0.25f;  // seconds of real time between two updates

private:
    Engine::Routine UpdateRoutine(float updateFrequency);

    StatePreset IdleStatePreset, RunningStatePreset, PausedStatePreset, ExpiredStatePreset;
    Engine::RoutineHandle _runningRoutine;
};

class TimerView : public ATimerView {  // displays the timer of a BaseTimerController
public:
    static void Describe(Engine::TypeBuilder<TimerView>& type);
    Timer::BaseTimerController* BaseTimerController() const { return _baseTimerController.Get(); }
    void SetBaseTimerController(Engine::Ref<Timer::BaseTimerController> controller);

protected:
    void OnShow() override;
    void OnHide() override;
    Engine::TimeSpan RemainingTime() const override;
    void DoTimeUpdate() override;

private:
    Engine::Ref<Timer::BaseTimerController> _baseTimerController;
    // invoked before DoTimeUpdate() displays the remaining time
    Engine::AuthoredEvent<Engine::Ref<Timer::BaseTimerController>> TimeUpdateEvent;
};

class SimpleTimerView : public ATimerView {  // observes its timer without a BaseTimerController
public:
    static void Describe(Engine::TypeBuilder<SimpleTimerView>& type);

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    Engine::TimeSpan RemainingTime() const override { return timerListener.GetRemainingTimeSpan(); }

private:
    void ShowState();
    TimerListener timerListener;
};

}  // namespace Orvik::Timer::View
