#pragma once
#include "engine/core/Routine.h"

namespace Orvik::Utils {

class WaitForFrames : public Engine::WaitObject {
public:
    explicit WaitForFrames(int frameCount);  // at least 1, else ArgumentRangeError
    bool KeepWaiting() override { return _remainingFrames > 0 && _remainingFrames-- > 0; }

private:
    int _remainingFrames;
};

}  // namespace Orvik::Utils
