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
void ATimerView::UpdateTime(TimeSpan timeSpan) {
    if (!TimeText) return;
    using Text = Utils::Helpers::DateTimeHelper;
    switch (DisplayFormat) {
        case TimerDisplayFormat::Full:
            return TimeText->SetText(Text::TimeSpanToString(timeSpan, OptionalDivider));
        case TimerDisplayFormat::RelevantValues:
            return TimeText->SetText(Text::TimeSpanToStringRelevantValues(timeSpan, OptionalDivider));
        case TimerDisplayFormat::HighestTwo:
            return TimeText->SetText(Text::TimeSpanToStringHighest2(timeSpan, OptionalDivider));
        case TimerDisplayFormat::HighestOne:
            return TimeText->SetText(Text::TimeSpanToStringHighestOne(timeSpan, OptionalDivider));
        case TimerDisplayFormat::Digital:
            return TimeText->SetText(Text::TimeSpanToIntervalDigital(timeSpan, ":"));
    }
    throw ArgumentRangeError("DisplayFormat", static_cast<int>(DisplayFormat));
}
void ATimerView::UpdateState(TimerState state) {
    if (state == TimerState::Running) {
        OnTimerRunning();
        DoTimeUpdate();
        StartTimerRoutine();
    } else if (state == TimerState::Paused) {
        OnTimerPaused();
        DoTimeUpdate();
        StopTimerRoutine();
    } else {
        StopTimerRoutine();
        UpdateTime({});
        if (state == TimerState::NotRunning) OnTimerIdle();
        if (state == TimerState::Expired) OnTimerExpired();
    }
}
static void Apply(const std::shared_ptr<StateControls::StateChange::BaseStatePreset>& preset) {
    if (preset) preset->Apply();
}
void ATimerView::OnTimerIdle() { Apply(IdleStatePreset); }
void ATimerView::OnTimerRunning() { Apply(RunningStatePreset); }
void ATimerView::OnTimerPaused() { Apply(PausedStatePreset); }
void ATimerView::OnTimerExpired() { Apply(ExpiredStatePreset); }
void ATimerView::StartTimerRoutine() {
    auto* game = Core::AGame::Instance();  // runs the coroutine, because it must continue while the view's object is inactive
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
    if (_baseTimerController) SetBaseTimerController(_baseTimerController);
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
