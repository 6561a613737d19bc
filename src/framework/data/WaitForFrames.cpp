#include "framework/data/WaitForFrames.h"

#include "engine/core/Error.h"

using namespace Engine;

namespace Orvik::Utils {

WaitForFrames::WaitForFrames(int frameCount) : _remainingFrames(frameCount) {
    if (frameCount < 1) throw ArgumentRangeError("frameCount", frameCount, "Cannot wait for less that 1 frame");
}

}  // namespace Orvik::Utils
