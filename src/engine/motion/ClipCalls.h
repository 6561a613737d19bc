#pragma once
#include <cmath>

#include "engine/motion/AnimationClip.h"

namespace Engine {
class SceneObject;

// The events of a clip that playing from one moment to the next passes, each once: in (from, to], below 0 the very beginning too. An
// event at the clip's length comes at its end, one at 0 on each round.
template <class Take> void ForEachPassed(const AnimationClip& clip, double from, double to, Take take) {
    const std::vector<ClipEvent>& events = *clip.SharedEvents();
    if (events.empty()) return;
    const double length = clip.Length();
    const bool loops = clip.Loops() && length > 0;
    double start = loops ? std::floor(std::max(from, 0.0) / length) * length : 0;
    do {
        for (std::size_t i = 0; i < events.size(); ++i) {
            const double at = start + std::min<double>(events[i].Time, length);
            if (at > from && at <= to) take(i);
        }
        start += length;
    } while (loops && start <= to);
}

void CallEvent(SceneObject& player, const ClipEvent& event);  // nobody has the operation: a warning, once

}  // namespace Engine
