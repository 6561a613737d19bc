#include "framework/sequencing/timers/TimerViews.h"

#include "framework/core/SceneExtensions.h"
#include "framework/data/DateTimeHelper.h"

using namespace Engine;

namespace Orvik::Timer::View {

void ATimerView::Describe(TypeBuilder<ATimerView>& type) {
    type.Base<AViewBehaviour>()
        .Field<&ATimerView::TimeText>("TimeText", {"timeText"})
        .Field<&ATimerView::DisplayFormat>("DisplayFormat", {"displayFormat"})
        .Field<&ATimerView::OptionalDivider>("OptionalDivider", {"optionalDivider"})
        .Field<&ATimerView::UpdateFrequency>("UpdateFrequency", {"updateFrequency"})
        .Field<&ATimerView::IdleStatePreset>("IdleStatePreset")
        .Field<&ATimerView::RunningStatePreset>("RunningStatePreset")
        .Field<&ATimerView::PausedStatePreset>("PausedStatePreset")
        .Field<&ATimerView::ExpiredStatePreset>("ExpiredStatePreset");
}
static std::string FormatTime(TimeSpan timeSpan, TimerDisplayFormat format, std::string_view divider) {
    using Utils::Helpers::DateTimeHelper;
    switch (format) {
        case TimerDisplayFormat::Full:
            return DateTimeHelper::TimeSpanToString(timeSpan, divider);
        case TimerDisplayFormat::RelevantValues:
            return DateTimeHelper::TimeSpanToStringRelevantValues(timeSpan, divider);
        case TimerDisplayFormat::HighestTwo:
            return DateTimeHelper::TimeSpanToStringHighest2(timeSpan, divider);
        case TimerDisplayFormat::HighestOne:
            return DateTimeHelper::TimeSpanToStringHighestOne(timeSpan, divider);
        case TimerDisplayFormat::Digital:
            return DateTimeHelper::TimeSpanToIntervalDigital(timeSpan, ":");  // always uses colons
    }
    throw ArgumentRangeError("DisplayFormat", static_cast<int>(format));
}
void ATimerView::UpdateTime(TimeSpan timeSpan) {
    if (TimeText) TimeText->SetText(FormatTime(timeSpan, DisplayFormat, OptionalDivider));
}
void ATimerView::UpdateState(TimerState state) {
    if (state == TimerState::Running) {
        OnTimerRunning();
        DoTimeUpdate();
        StartTimerRoutine();  // keeps the displayed time up to date
    } else if (state == TimerState::Paused) {
        OnTimerPaused();
        DoTimeUpdate();
        StopTimerRoutine();
    } else {
        // There is no remaining time, so the view shows zero.
        StopTimerRoutine();
        UpdateTime({});
        if (state == TimerState::NotRunning) OnTimerIdle();
        if (state == TimerState::Expired) OnTimerExpired();
    }
}
static void ApplyPreset(const std::shared_ptr<StateControls::StateChange::BaseStatePreset>& preset) {
    if (preset) preset->Apply();
}
void ATimerView::OnTimerIdle() { ApplyPreset(IdleStatePreset); }
void ATimerView::OnTimerRunning() { ApplyPreset(RunningStatePreset); }
void ATimerView::OnTimerPaused() { ApplyPreset(PausedStatePreset); }
void ATimerView::OnTimerExpired() { ApplyPreset(ExpiredStatePreset); }
void ATimerView::StartTimerRoutine() {
    // The coroutine belongs to the game, so it continues when this view's object is deactivated.
    auto* game = Core::AGame::Instance();
    if (game && !_runningRoutine.IsRunning()) _runningRoutine = game->StartRoutine(UpdateRoutine(UpdateFrequency));
}
Routine ATimerView::UpdateRoutine(float updateFrequency) {
    for (;;) {
        co_await RealSeconds(updateFrequency);
        DoTimeUpdate();
    }
}
void ATimerView::OnDestroy() {
    AViewBehaviour::OnDestroy();
    StopTimerRoutine();
}

void TimerView::Describe(TypeBuilder<TimerView>& type) {
    type.Base<ATimerView>()
        .Field<&TimerView::_baseTimerController>("_baseTimerController")
        .Field<&TimerView::TimeUpdateEvent>("TimeUpdateEvent");
}
void TimerView::SetBaseTimerController(Ref<Timer::BaseTimerController> controller) {
    if (_baseTimerController) _baseTimerController->SignalOnTimerStateChange.RemoveListener({this, &TimerView::UpdateState});
    _baseTimerController = controller;
    if (!IsVisible()) return;
    if (controller) controller->SignalOnTimerStateChange.AddListener({this, &TimerView::UpdateState});
    UpdateState(controller ? controller->State() : TimerState::Undefined);
}
void TimerView::OnShow() {
    ATimerView::OnShow();
    if (_baseTimerController) SetBaseTimerController(_baseTimerController);  // adds the listener and displays the state of the timer
}
void TimerView::OnHide() {
    ATimerView::OnHide();
    if (!_baseTimerController) return;
    _baseTimerController->SignalOnTimerStateChange.RemoveListener({this, &TimerView::UpdateState});
    UpdateState(TimerState::Undefined);
}
TimeSpan TimerView::RemainingTime() const { return _baseTimerController ? _baseTimerController->GetRemainingTimeSpan() : TimeSpan(); }
void TimerView::DoTimeUpdate() {
    if (!_baseTimerController) return;
    TimeUpdateEvent.Invoke(_baseTimerController);
    ATimerView::DoTimeUpdate();
}

void SimpleTimerView::Describe(TypeBuilder<SimpleTimerView>& type) {
    type.Base<ATimerView>().Field<&SimpleTimerView::timerListener>("timerListener");
}
void SimpleTimerView::OnWake() {
    ATimerView::OnWake();
    timerListener.Enable();
    timerListener.SignalOnTimerStateChange.AddListener({this, &SimpleTimerView::UpdateState});
}
void SimpleTimerView::OnShow() {
    ATimerView::OnShow();
    if (auto* game = Core::AGame::Instance())
        Core::ExtensionMethods::ComponentExtensions::InvokeOnEndOfFrame(*game, {this, &SimpleTimerView::ShowState});
}
void SimpleTimerView::ShowState() {
    if (IsVisible()) UpdateState(timerListener.State());
}
void SimpleTimerView::OnHide() {
    ATimerView::OnHide();
    StopTimerRoutine();
}

}  // namespace Orvik::Timer::View
