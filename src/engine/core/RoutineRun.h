#pragma once
#include <vector>

#include "engine/core/Routine.h"

namespace Engine {
class Component;

// The state of a running routine: its coroutine frames and what it waits for. RoutineHandles share it by counting references.
// The frames are destroyed when the routine ends, not with the last handle: they keep the memory of the object whose member function they
// run, and if that object had a handle to its own routine, neither would ever be freed.
struct RoutineRun {
    enum class WaitKind : std::uint8_t { Frame, EndOfFrame, Time, RealTime, Object, Routine };

    explicit RoutineRun(Routine::Frame root);

    void AddReference() { ++References; }
    void Release();
    bool IsOver() const { return !Root; }
    void Step();  // runs to the next co_await or to the end
    void Stop();
    bool IsDue(bool atEndOfFrame);
    Routine::promise_type::Wait WaitFor(WaitKind kind, double waitEnd = 0);

    static RoutineRun* Begin(Routine& routine);  // takes over its frame

    int References = 1;
    Routine::Frame Root, Current;  // Current: the innermost routine, which runs next
    Ref<Component> Owner;
    std::exception_ptr Error;  // the exception that has left the outermost routine
    WaitKind Kind = WaitKind::Frame;
    double WaitEnd = 0;  // for Time and RealTime
    WaitObject* AwaitedObject = nullptr;
    RoutineHandle AwaitedRoutine;
    long WaitStart = 0;  // the frame or the end-of-frame pass in which the wait began
    bool IsStepping = false, IsStopped = false;

private:
    bool CallKeepWaiting();
    void DestroyFrames();
};

// The routines of all components.
namespace Routines {
void StepDue();           // called after the tweens; runs the routines in the order they were started
void StepAtEndOfFrame();  // called after the drawing
void StopAllOf(const Component& owner);
void Clear();
long Count();  // of those that have not ended
}  // namespace Routines

RoutineHandle StartRoutineOn(Component& owner, Routine routine);

}  // namespace Engine
