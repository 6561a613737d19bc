#pragma once
#include "engine/core/Signal.h"

namespace Kelmar::TimeScale {

// Counts requests to pause: stays paused until Unpause() has been called as often as Pause(). Surplus calls of Unpause() are ignored.
class PauseSemaphore {
public:
    void Pause() {
        ++_semaphoreValue;
        if (_semaphoreValue == 1) _signalOnPauseStateChanged.Dispatch(true);
    }
    void Unpause() {
        if (!IsPaused()) return;
        --_semaphoreValue;
        if (!IsPaused()) _signalOnPauseStateChanged.Dispatch(false);
    }
    bool IsPaused() const { return _semaphoreValue > 0; }
    void RegisterListener(Engine::Callback<void(bool)> onPauseStateChanged) { _signalOnPauseStateChanged.AddListener(onPauseStateChanged); }
    void UnregisterListener(const Engine::Callback<void(bool)>& onPauseStateChanged) {
        _signalOnPauseStateChanged.RemoveListener(onPauseStateChanged);
    }

private:
    int _semaphoreValue = 0;
    Engine::Signal<bool> _signalOnPauseStateChanged;
};

}  // namespace Kelmar::TimeScale
