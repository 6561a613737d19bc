#pragma once
#include <vector>

#include "engine/core/Routine.h"

namespace Engine {
class Component;

// What stands behind handles: the routine's frames and what it waits for. Counted; its frames go when the routine ends, not with
// the last handle, since a handle kept in a member would hold its own object for ever.
struct RoutineRun {
    enum class Waits : std::uint8_t { Frame, EndOfFrame, Time, RealTime, Object, Routine };

    explicit RoutineRun(Routine::Frame root);

    void Hold() { ++Holders; }
    void Drop();
    bool IsOver() const { return !Root; }
    void Step();  // to the next wait; afterwards IsOver or waiting
    void Stop();
    bool IsDue(bool atEndOfFrame);
    Routine::promise_type::Wait WaitFor(Waits kind, double until = 0);

    static RoutineRun* Begin(Routine& routine);

    int Holders = 1;
    Routine::Frame Root, Current;
    Ref<Component> Owner;
    std::exception_ptr Failure;  // what left the outermost routine
    Waits Kind = Waits::Frame;
    double Until = 0;
    WaitObject* Awaited = nullptr;
    RoutineHandle Other;
    long Since = 0;  // the pass in which the wait began
    bool IsStepping = false, IsStopped = false;

private:
    bool AskAwaited();
    void EndFrames();
};

// The routines of all components.
namespace Routines {
void StepDue();           // after the tweens, in the order they were started
void StepAtEndOfFrame();  // after the drawing
void StopAllOf(const Component& owner);
void Clear();
long Count();  // that are not over
}  // namespace Routines

RoutineHandle StartRoutineOn(Component& owner, Routine routine);

}  // namespace Engine
