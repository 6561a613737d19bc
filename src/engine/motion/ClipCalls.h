#pragma once
#include <cmath>

#include "engine/motion/AnimationClip.h"

namespace Engine {
class SceneObject;

// Calls `callback` with the index of each event in (from, to], the time span that has just been played. A negative `from` includes events
// at 0. When a clip loops, the times keep growing, and every event is passed once in each loop.
template <class Callback> void ForEachPassedEvent(const AnimationClip& clip, double from, double to, Callback callback) {
    const std::vector<ClipEvent>& events = *clip.SharedEvents();
    if (events.empty()) return;
    const double length = clip.Length();
    const bool loops = clip.Loops() && length > 0;
    double loopStart = loops ? std::floor(std::max(from, 0.0) / length) * length : 0;
    do {
        for (std::size_t i = 0; i < events.size(); ++i) {
            const double eventTime = loopStart + std::min<double>(events[i].Time, length);
            if (eventTime > from && eventTime <= to) callback(i);
        }
        loopStart += length;
    } while (loops && loopStart <= to);
}

// Calls the event's method on all components of the object that have one. If there is none, logs a warning, once for each method name.
void CallEvent(SceneObject& object, const ClipEvent& event);

}  // namespace Engine
