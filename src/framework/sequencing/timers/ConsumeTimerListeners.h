#pragma once
#include "framework/sequencing/timers/TimerManager.h"

// Components that do something with timers which have run out and were not consumed, also with those that did so while the game was
// closed: each is handed over once at the component's first frame or when it runs out.
namespace Orvik::Timer {

class AConsumeSpecificTimerListener : public Engine::Component {  // the timer with its own id, while the component is enabled
public:
    static void Describe(Engine::TypeBuilder<AConsumeSpecificTimerListener>& type);
    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);

protected:
    void OnStart() override;
    void OnEnable() override { Listen(); }
    void OnDisable() override { StopListening(); }
    virtual void OnConsume(const ITimerInfo& timer) = 0;
    ITimerManager* TimerManager() const { return _timerManager.Get(); }  // none before its first frame

private:
    void Listen();
    void StopListening();
    void OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer);

    std::string _timerID;
    Engine::Ref<ITimerManager> _timerManager;
};

class AConsumeTimersListener : public Engine::Component {  // all timers, until it is destroyed
public:
    static void Describe(Engine::TypeBuilder<AConsumeTimersListener>& type) { type.Base<Component>(); }

protected:
    void OnStart() override;
    virtual void OnConsume(const ITimerInfo& timer) = 0;

private:
    void OnTimerRefresh(TimerRefreshEvent refreshEvent, const ITimerInfo& refreshedTimer);
};

}  // namespace Orvik::Timer
