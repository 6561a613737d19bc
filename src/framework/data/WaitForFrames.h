#pragma once
#include "engine/core/Routine.h"

namespace Orvik::Utils {

// Lets a coroutine wait for a number of frames: co_await WaitForFrames(3).
class WaitForFrames : public Engine::WaitObject {
public:
    explicit WaitForFrames(int frameCount);  // throws ArgumentRangeError if frameCount < 1
    bool KeepWaiting() override {
        if (_remainingFrames == 0) return false;
        --_remainingFrames;
        return true;
    }

private:
    int _remainingFrames;
};

}  // namespace Orvik::Utils
