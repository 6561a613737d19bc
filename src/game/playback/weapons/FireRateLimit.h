#pragma once
#include "engine/core/Callback.h"

namespace Kelmar::Items::Weapons::Runtime {

// Runs an action at most once per interval of real time. An action that comes too early is delayed; further ones are ignored until the
// delayed action has run. Destroying the FireRateLimit cancels the delayed action.
class FireRateLimit : public Engine::RefTarget {
public:
    using Action = Engine::Callback<void()>;
    explicit FireRateLimit(float minInterval) : _minInterval(minInterval) {}

    void TryExecute(const Action& action);
    void ExecuteImmediately(const Action& action);
    void ExecuteDelayed(const Action& action);  // runs on the game's root object, which is always active
    bool IsInProgress() const { return CurrentTime() < _inProgressUntil; }
    bool IsQueued() const { return CurrentTime() < _queuedUntil; }

private:
    static double CurrentTime();

    float _minInterval;
    double _inProgressUntil = 0, _queuedUntil = 0;
};

}  // namespace Kelmar::Items::Weapons::Runtime
