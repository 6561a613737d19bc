#pragma once
#include <vector>

#include "engine/core/Routine.h"

namespace Engine {
class Component;

// The state of a running routine and of the nested routines that it awaits. All RoutineHandles of the routine share this object.
//
// The coroutine frames are destroyed as soon as the routine ends, even if there are still handles.
struct RoutineRun {
    enum class WaitKind : std::uint8_t { Frame, EndOfFrame, Time, RealTime, Object, Routine };
    enum class Phase : std::uint8_t { Frame, EndOfFrame };  // the two times in a frame at which routines continue

    explicit RoutineRun(Routine::Frame root);

    void AddReference() { ++References; }
    void Release();
    bool IsOver() const { return !OutermostFrame; }
    void Step();  // runs to the next wait or to the end
    void Stop();
    // Returns true if the wait is over and the routine continues in this phase. May call KeepWaiting() of an awaited object.
    bool IsDue(Phase phase);
    Routine::promise_type::Wait WaitFor(WaitKind kind, double waitEnd = 0);

    static RoutineRun* Begin(Routine& routine);  // creates a RoutineRun and moves the coroutine frame to it

    int References = 1;
    Routine::Frame OutermostFrame;  // the outermost routine; null after the routine has ended
    Routine::Frame InnermostFrame;  // the innermost routine, which continues after the wait
    Ref<Component> Owner;
    std::exception_ptr Error;  // the exception that has left the outermost routine, until it is logged or thrown
    WaitKind CurrentWait = WaitKind::Frame;
    double WaitEnd = 0;                   // time at which a wait of the kind Time or RealTime ends
    WaitObject* AwaitedObject = nullptr;  // for the kind Object
    RoutineHandle AwaitedRoutine;         // for the kind Routine
    long WaitStartFrame = 0;              // Time::FrameNumber() when the wait began; for EndOfFrame, the number of StepAtEndOfFrame() calls
    bool IsStepping = false, IsStopped = false;

private:
    bool IsWaitOver();
    bool CallKeepWaiting();
    void DestroyCoroutineFrames();
};

// The routines of all components.
namespace Routines {
void StepDue();           // continues routines whose wait is over, except those that wait for the end of the frame
void StepAtEndOfFrame();  // continues routines that wait for the end of the frame
void StopAllOf(const Component& owner);
void Clear();
long Count();  // number of routines that have not ended
}  // namespace Routines

RoutineHandle StartRoutineOn(Component& owner, Routine routine);

}  // namespace Engine
