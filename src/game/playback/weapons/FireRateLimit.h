#pragma once
#include "engine/core/Callback.h"

namespace Kelmar::Items::Weapons::Runtime {

// Runs an action at most once per `minInterval` seconds of real time. TryExecute() delays an action that comes too early, or ignores the
// action if another one is already delayed. Destroying the FireRateLimit cancels the delayed action.
class FireRateLimit : public Engine::RefTarget {
public:
    using Action = Engine::Callback<void()>;
    explicit FireRateLimit(float minInterval) : _minInterval(minInterval) {}

    void TryExecute(const Action& action);
    void ExecuteImmediately(const Action& action);
    void ExecuteDelayed(const Action& action);
    bool IsInProgress() const { return CurrentTime() < _inProgressUntil; }
    bool IsQueued() const { return CurrentTime() < _queuedUntil; }

private:
    static double CurrentTime();

    float _minInterval;
    double _inProgressUntil = 0, _queuedUntil = 0;
};

}  // namespace Kelmar::Items::Weapons::Runtime
