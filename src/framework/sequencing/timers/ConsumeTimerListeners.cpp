#include "framework/sequencing/timers/ConsumeTimerListeners.h"

#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::Timer {

static bool ShouldConsume(const ITimerInfo& timer) { return timer && timer->IsExpired && !timer->IsConsumed; }
static bool ShouldConsume(TimerRefreshEvent refreshEvent, const ITimerInfo& timer) {
    if (refreshEvent == TimerRefreshEvent::Disposed) return false;  // otherwise, a timer that OnConsume() removes would be consumed again
    return ShouldConsume(timer);
}

// ---- One timer

void AConsumeSpecificTimerListener::Describe(TypeBuilder<AConsumeSpecificTimerListener>& type) {
    type.Base<Component>().Field<&AConsumeSpecificTimerListener::_timerID>("_timerID");
}
void AConsumeSpecificTimerListener::OnStart() {
    _timerManager = Core::AGame::Service<ITimerManager>();
    SetTimerID(_timerID);
}
void AConsumeSpecificTimerListener::SetTimerID(std::string timerID) {
    _timerID = std::move(timerID);
    StopListening();  // otherwise, the timer would be consumed twice if it expires during GetTimerInfo()
    if (_timerID.empty() || !_timerManager) return;
    const ITimerInfo timer = _timerManager->GetTimerInfo(_timerID);
    ListenIfEnabled();
    if (ShouldConsume(timer)) OnConsume(timer);
}
void AConsumeSpecificTimerListener::ListenIfEnabled() {
    if (!_timerManager || _timerID.empty() || !IsActiveAndEnabled()) return;
    _timerManager->OnRefreshSignal.AddListener({this, &AConsumeSpecificTimerListener::OnTimerRefresh});
}
void AConsumeSpecificTimerListener::StopListening() {
    if (_timerManager) _timerManager->OnRefreshSignal.RemoveListener({this, &AConsumeSpecificTimerListener::OnTimerRefresh});
}
void AConsumeSpecificTimerListener::OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer) {
    if (ShouldConsume(refreshEvent, refreshedTimer) && refreshedTimer->ID == _timerID) OnConsume(refreshedTimer);
}

// ---- All timers

void AConsumeTimersListener::OnStart() {
    auto* timerManager = Core::AGame::Service<ITimerManager>();
    if (!timerManager) return;
    timerManager->RefreshAll();  // timers that expire here are consumed in the loop below
    timerManager->OnRefreshSignal.AddListener({this, &AConsumeTimersListener::OnTimerRefresh});
    for (const ITimerInfo& timer : timerManager->GetUnconsumedExpiredTimers()) OnConsume(timer);
}
void AConsumeTimersListener::OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer) {
    if (ShouldConsume(refreshEvent, refreshedTimer)) OnConsume(refreshedTimer);
}

}  // namespace Orvik::Timer
