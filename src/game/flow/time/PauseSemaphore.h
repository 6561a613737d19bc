#pragma once
#include "engine/core/Signal.h"

namespace Kelmar::TimeScale {

// Is paused until each call of Pause() has been followed by one of Unpause(). Surplus calls of Unpause() are ignored.
class PauseSemaphore {
public:
    void Pause() {
        if (++_semaphoreValue == 1) _signalOnPauseStateChanged.Dispatch(true);
    }
    void Unpause() {
        if (_semaphoreValue > 0 && --_semaphoreValue == 0) _signalOnPauseStateChanged.Dispatch(false);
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
