#pragma once
#include "framework/sequencing/timers/TimerManager.h"

// Base classes for components that react to expired timers. OnConsume() is called when a timer expires, and in the component's first frame
// for timers that have expired before, for example while the game was closed. It should remove the timer from the service, or it is called
// for the same timer again at the next start of the game.
namespace Orvik::Timer {

// Reacts to the timer with the id TimerID(), while the component is enabled.
class AConsumeSpecificTimerListener : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AConsumeSpecificTimerListener>& type);
    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);

protected:
    void OnStart() override;
    void OnEnable() override { Listen(); }
    void OnDisable() override { StopListening(); }
    virtual void OnConsume(const ITimerInfo& timer) = 0;
    ITimerManager* TimerManager() const { return _timerManager.Get(); }  // null before the component's first frame

private:
    void Listen();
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
