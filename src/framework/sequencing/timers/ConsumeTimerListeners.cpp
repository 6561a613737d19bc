#include "framework/sequencing/timers/ConsumeTimerListeners.h"

#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::Timer {

static bool ShouldConsume(const ITimerInfo& timer) { return timer && timer->IsExpired && !timer->IsConsumed; }
// An expired timer is not consumed again when it is removed.
static bool ShouldConsume(TimerRefreshEvent refreshEvent, const ITimerInfo& timer) {
    return refreshEvent != TimerRefreshEvent::Disposed && ShouldConsume(timer);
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
    StopListening();  // GetTimerInfo() may expire the timer, which must not be consumed twice
    if (_timerID.empty() || !_timerManager) return;
    const ITimerInfo timer = _timerManager->GetTimerInfo(_timerID);
    Listen();
    if (ShouldConsume(timer)) OnConsume(timer);
}
void AConsumeSpecificTimerListener::Listen() {
    if (_timerManager && !_timerID.empty() && IsActiveAndEnabled())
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
    auto* service = Core::AGame::Service<ITimerManager>();
    if (!service) return;
    service->RefreshAll();  // timers that expire here are consumed in the loop below
    service->OnRefreshSignal.AddListener({this, &AConsumeTimersListener::OnTimerRefresh});
    for (const ITimerInfo& timer : service->GetUnconsumedExpiredTimers()) OnConsume(timer);
}
void AConsumeTimersListener::OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer) {
    if (ShouldConsume(refreshEvent, refreshedTimer)) OnConsume(refreshedTimer);
}

}  // namespace Orvik::Timer
