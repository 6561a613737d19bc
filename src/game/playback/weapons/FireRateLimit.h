#pragma once
#include "engine/core/Callback.h"

namespace Kelmar::Items::Weapons::Runtime {

// Lets an action run at most once in an interval of real time. One more that comes too early waits for its turn, further ones are lost.
// What waits is dropped when the limit itself goes.
class FireRateLimit : public Engine::Living {
public:
    using Action = Engine::Callback<void()>;
    explicit FireRateLimit(float minInterval) : _minInterval(minInterval) {}

    void TryExecute(const Action& action);
    void ExecuteImmediately(const Action& action);
    void ExecuteDelayed(const Action& action);  // on the game's root object, whatever sleeps meanwhile
    bool IsInProgress() const { return CurrentTime() < _inProgressUntil; }
    bool IsQueued() const { return CurrentTime() < _queuedUntil; }

private:
    static double CurrentTime();

    float _minInterval;
    double _inProgressUntil = 0, _queuedUntil = 0;
};

}  // namespace Kelmar::Items::Weapons::Runtime
