#include "engine/core/Routine.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/ScopeExit.h"
#include "engine/core/Time.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {
using Phase = RoutineRun::Phase;

struct RunningRoutines {
    std::vector<RoutineRun*> List;  // in the order in which they were started; StepDueRoutines() removes ended routines
    long EndOfFrameCount = 0;
};
RunningRoutines& GetRunningRoutines() {
    static constinit Resettable<RunningRoutines> running;
    return *running;
}
}  // namespace

// ---- RoutineRun

RoutineRun::RoutineRun(Routine::Frame root) : OutermostFrame(root), InnermostFrame(root) {}

RoutineRun* RoutineRun::Begin(Routine& routine) {
    const Routine::Frame frame = std::exchange(routine._coroutineFrame, {});
    auto* run = new RoutineRun(frame);
    frame.promise()._run = run;
    return run;
}

void RoutineRun::Release() {
    if (--References == 0) delete this;
}

void RoutineRun::DestroyCoroutineFrames() {
    // Release the handle of the awaited routine. Otherwise, two routines that await each other would never be deleted.
    const RoutineHandle releasedOnReturn = std::exchange(AwaitedRoutine, {});
    if (const Routine::Frame root = std::exchange(OutermostFrame, {})) root.destroy();
}

void RoutineRun::Step() {
    if (IsOver() || IsStepping) return;
    const RoutineHandle keepAlive(this);  // the coroutine may release all other references to this object

    // Continue the coroutine until it waits again or ends.
    IsStepping = true;
    AwaitedObject = nullptr;
    AwaitedRoutine = {};
    InnermostFrame.resume();
    IsStepping = false;

    // Keep the exception that has ended the routine, if any. DestroyCoroutineFrames() would delete it.
    const bool hasEnded = OutermostFrame.done();
    if (hasEnded) Error = OutermostFrame.promise()._error;
    if (hasEnded || IsStopped) DestroyCoroutineFrames();
}

void RoutineRun::Stop() {
    IsStopped = true;
    if (!IsStepping) DestroyCoroutineFrames();
}

bool RoutineRun::CallKeepWaiting() {
    // KeepWaiting() may stop this routine. Stop() does not destroy the coroutine frames while IsStepping is true, because they may contain
    // the awaited object. Destroy them after the call instead.
    IsStepping = true;
    const ScopeExit finishStop([this] {
        IsStepping = false;
        if (IsStopped) DestroyCoroutineFrames();
    });
    return AwaitedObject->KeepWaiting();
}

bool RoutineRun::IsDue(Phase phase) {
    if (IsOver() || IsStepping) return false;

    // Routines that wait for the end of the frame continue in the phase EndOfFrame, all others in the phase Frame.
    if (phase == Phase::EndOfFrame) return CurrentWait == WaitKind::EndOfFrame && WaitStartFrame < GetRunningRoutines().EndOfFrameCount;
    if (CurrentWait == WaitKind::EndOfFrame) return false;

    const bool waitBeganInThisFrame = WaitStartFrame >= Time::FrameNumber();
    return !waitBeganInThisFrame && IsWaitOver();
}

bool RoutineRun::IsWaitOver() {
    switch (CurrentWait) {
        case WaitKind::Time:
            return Time::Now() >= WaitEnd;
        case WaitKind::RealTime:
            return Time::UnscaledNow() >= WaitEnd;
        case WaitKind::Object:
            return !CallKeepWaiting();
        case WaitKind::Routine:
            return !AwaitedRoutine.IsRunning();
        default:  // the routine has waited for the next frame
            return true;
    }
}

Routine::promise_type::Wait RoutineRun::WaitFor(WaitKind kind, double waitEnd) {
    CurrentWait = kind;
    WaitEnd = waitEnd;
    WaitStartFrame = kind == WaitKind::EndOfFrame ? GetRunningRoutines().EndOfFrameCount : Time::FrameNumber();
    return {.Run = this, .IsOver = false};
}

// ---- co_await

using RoutinePromise = Routine::promise_type;

RoutinePromise::Wait RoutinePromise::await_transform(NextFrame) { return _run->WaitFor(RoutineRun::WaitKind::Frame); }
RoutinePromise::Wait RoutinePromise::await_transform(EndOfFrame) { return _run->WaitFor(RoutineRun::WaitKind::EndOfFrame); }
RoutinePromise::Wait RoutinePromise::await_transform(Seconds seconds) {
    return _run->WaitFor(RoutineRun::WaitKind::Time, Time::Now() + seconds.Value);
}
RoutinePromise::Wait RoutinePromise::await_transform(RealSeconds seconds) {
    return _run->WaitFor(RoutineRun::WaitKind::RealTime, Time::UnscaledNow() + seconds.Value);
}
RoutinePromise::Wait RoutinePromise::await_transform(WaitObject& wait) {
    Wait result = _run->WaitFor(RoutineRun::WaitKind::Object);
    _run->AwaitedObject = &wait;
    result.IsOver = !_run->IsStopped && !wait.KeepWaiting();
    return result;
}
RoutinePromise::Wait RoutinePromise::await_transform(const RoutineHandle& other) {
    Wait result = _run->WaitFor(RoutineRun::WaitKind::Routine);
    _run->AwaitedRoutine = other;
    result.IsOver = !_run->IsStopped && !other.IsRunning();
    return result;
}

std::coroutine_handle<> RoutinePromise::Nested::await_suspend(Frame parent) {
    if (Run->IsStopped) return std::noop_coroutine();
    promise_type& child = Child._coroutineFrame.promise();
    child._parent = parent;
    child._run = Run;
    Run->InnermostFrame = Child._coroutineFrame;
    return Child._coroutineFrame;
}

std::coroutine_handle<> RoutinePromise::End::await_suspend(Frame frame) noexcept {
    const promise_type& endedRoutine = frame.promise();
    const Frame parent = endedRoutine._parent;
    if (!parent) return std::noop_coroutine();
    endedRoutine._run->InnermostFrame = parent;
    return parent;
}

// ---- Handles

Routine& Routine::operator=(Routine&& other) noexcept {
    if (this == &other) return *this;
    Clear();
    _coroutineFrame = std::exchange(other._coroutineFrame, {});
    _run = std::exchange(other._run, nullptr);
    return *this;
}

void Routine::Clear() {
    if (const Frame frame = std::exchange(_coroutineFrame, {})) frame.destroy();
    if (RoutineRun* run = std::exchange(_run, nullptr)) {
        run->Stop();
        run->Release();
    }
}

bool Routine::Step() {
    const bool isEmpty = !_run && !_coroutineFrame;
    if (isEmpty) return false;
    if (!_run) _run = RoutineRun::Begin(*this);

    // The routine may destroy this Routine object, so use only local variables from here on.
    RoutineRun& run = *_run;
    const RoutineHandle keepAlive(&run);
    run.Step();

    // Pass an exception of the routine on to the caller.
    const std::exception_ptr error = std::exchange(run.Error, {});
    if (error) std::rethrow_exception(error);
    return !run.IsOver();
}

RoutineHandle::RoutineHandle(RoutineRun* run) : _run(run) {
    if (_run) _run->AddReference();
}
RoutineHandle::RoutineHandle(const RoutineHandle& other) : RoutineHandle(other._run) {}
RoutineHandle& RoutineHandle::operator=(const RoutineHandle& other) {
    if (other._run) other._run->AddReference();
    if (_run) _run->Release();
    _run = other._run;
    return *this;
}
RoutineHandle::~RoutineHandle() {
    if (_run) _run->Release();
}
bool RoutineHandle::IsRunning() const { return _run && !_run->IsOver() && !_run->IsStopped; }
void RoutineHandle::Stop() const {
    if (_run) _run->Stop();
}

// ---- The list of running routines

namespace {
void LogError(const std::exception_ptr& error, const RoutineRun& run) {
    TryOrLog([&] { std::rethrow_exception(error); }, run.Owner.Get());
}

void StepAndLogError(RoutineRun& run) {
    run.Step();
    if (const std::exception_ptr error = std::exchange(run.Error, {})) LogError(error, run);
}

void StepIfDue(RoutineRun& run, Phase phase) {
    try {
        if (!run.IsDue(phase)) return;
    } catch (...) {  // thrown by KeepWaiting()
        LogError(std::current_exception(), run);
        run.Stop();
        return;
    }
    StepAndLogError(run);
}

void StepDueRoutines(Phase phase) {
    // Use an index: routines may start other routines, which are appended to the list.
    std::vector<RoutineRun*>& routines = GetRunningRoutines().List;
    for (std::size_t i = 0; i < routines.size(); ++i) StepIfDue(*routines[i], phase);

    // Remove the routines that have ended.
    const auto releaseIfOver = [](RoutineRun* run) {
        const bool isOver = run->IsOver();
        if (isOver) run->Release();
        return isOver;
    };
    std::erase_if(routines, releaseIfOver);
}
}  // namespace

void Routines::StepDue() { StepDueRoutines(Phase::Frame); }
void Routines::StepAtEndOfFrame() {
    ++GetRunningRoutines().EndOfFrameCount;
    StepDueRoutines(Phase::EndOfFrame);
}

long Routines::Count() {
    const std::vector<RoutineRun*>& routines = GetRunningRoutines().List;
    return std::count_if(routines.begin(), routines.end(), [](const RoutineRun* run) { return !run->IsOver(); });
}
void Routines::StopAllOf(const Component& owner) {
    RunningRoutines& running = GetRunningRoutines();
    for (std::size_t i = 0; i < running.List.size(); ++i)
        if (running.List[i]->Owner.Get() == &owner) running.List[i]->Stop();
}

void Routines::Clear() {
    std::vector<RoutineRun*> list;
    list.swap(GetRunningRoutines().List);
    for (RoutineRun* run : list) {
        run->Stop();
        run->Release();
    }
}

RoutineHandle StartRoutineOn(Component& owner, Routine routine) {
    if (!owner.IsAlive() || !owner.GetSceneObject().IsActiveInHierarchy()) {
        Log::Warning("a routine is not started, because its object is inactive", &owner);
        return {};
    }
    const bool isEmpty = !routine._coroutineFrame;
    if (isEmpty) return {};

    RoutineRun* run = RoutineRun::Begin(routine);
    run->Owner = &owner;
    GetRunningRoutines().List.push_back(run);

    // Run the routine to its first wait.
    const RoutineHandle handle(run);
    StepAndLogError(*run);
    return handle;
}

}  // namespace Engine
