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

// The time that a timer has left, as text, and a visual state for each state of the timer. Written anew four times a second while it
// runs and is shown, in real time.
class ATimerView : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ATimerView>& type);
    void UpdateState(TimerState state);
    void UpdateTime(Engine::TimeSpan timeSpan);

protected:
    using StatePreset = std::shared_ptr<StateControls::StateChange::BaseStatePreset>;
    virtual Engine::TimeSpan RemainingTime() const = 0;
    virtual void DoTimeUpdate() { UpdateTime(RemainingTime()); }
    virtual void OnTimerIdle();  // these four apply the preset of their state
    virtual void OnTimerRunning();
    virtual void OnTimerPaused();
    virtual void OnTimerExpired();
    void StartTimerRoutine();
    void StopTimerRoutine() { _runningRoutine.Stop(); }
    void OnDestroy() override;

    Engine::Ref<Engine::RichTextLabel> TimeText;
    TimerDisplayFormat DisplayFormat = TimerDisplayFormat::HighestTwo;
    std::string OptionalDivider;
    float UpdateFrequency = 0.25f;

private:
    Engine::Routine UpdateRoutine(float updateFrequency);

    StatePreset IdleStatePreset, RunningStatePreset, PausedStatePreset, ExpiredStatePreset;
    Engine::RoutineHandle _runningRoutine;
};

class TimerView : public ATimerView {  // of a controller that an author or code gives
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
    Engine::AuthoredEvent<Engine::Ref<Timer::BaseTimerController>> TimeUpdateEvent;  // before each new text
};

class SimpleTimerView : public ATimerView {  // of the timer with its own id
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
