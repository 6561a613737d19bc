#pragma once
#include "framework/sequencing/timers/TimerManager.h"

// Base classes for components that react to expired timers, including timers that expired while the game was closed. OnConsume() should
// remove the timer from the service. Otherwise, OnConsume() may be called again for the same timer.
namespace Orvik::Timer {

// Reacts to the timer with the id TimerID() while the component is enabled. If the timer has already expired and is not marked as
// consumed, SetTimerID() calls OnConsume() immediately, or in the component's first frame if SetTimerID() is called earlier.
class AConsumeSpecificTimerListener : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AConsumeSpecificTimerListener>& type);
    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);

protected:
    void OnStart() override;
    void OnEnable() override { ListenIfEnabled(); }
    void OnDisable() override { StopListening(); }
    virtual void OnConsume(const ITimerInfo& timer) = 0;
    // Returns null before the component's first frame, and if there is no timer service.
    ITimerManager* TimerManager() const { return _timerManager.Get(); }

private:
    void ListenIfEnabled();
    void StopListening();
    void OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer);

    std::string _timerID;
    Engine::Ref<ITimerManager> _timerManager;
};

// Reacts to all timers, from the component's first frame until it is destroyed.
class AConsumeTimersListener : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AConsumeTimersListener>& type) { type.Base<Component>(); }

protected:
    void OnStart() override;
    virtual void OnConsume(const ITimerInfo& timer) = 0;

private:
    void OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer);
};

}  // namespace Orvik::Timer
