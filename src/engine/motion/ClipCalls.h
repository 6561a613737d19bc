#pragma once
#include <cmath>

#include "engine/motion/AnimationClip.h"

namespace Engine {
class SceneObject;

// Calls `callback` with the index of each event whose time is later than `from` and not later than `to`. To include events at 0, pass a
// negative `from`. Both times count from the start of the first loop.
template <class Callback> void ForEachPassedEvent(const AnimationClip& clip, double from, double to, Callback callback) {
    const std::vector<ClipEvent>& events = *clip.SharedEvents();
    if (events.empty()) return;
    const double length = clip.Length();
    const bool loops = clip.Loops() && length > 0;
    double loopStart = loops ? std::floor(std::max(from, 0.0) / length) * length : 0;  // start time of the loop that contains `from`
    do {
        for (std::size_t i = 0; i < events.size(); ++i) {
            const double eventTime = loopStart + std::min<double>(events[i].Time, length);
            if (eventTime > from && eventTime <= to) callback(i);
        }
        loopStart += length;
    } while (loops && loopStart <= to);
}

// Calls the event's method on all components of the object that have this method. If there is no such component, logs a warning, but only
// once for each method name.
void CallEvent(SceneObject& object, const ClipEvent& event);

}  // namespace Engine
