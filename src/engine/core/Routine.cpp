#include "engine/core/Routine.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/Time.h"
#include "engine/core/TryOrLog.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {
struct RunningRoutines {
    std::vector<RoutineRun*> List;  // in the order they were started; ended ones are removed after each pass
    long EndOfFramePasses = 0;
};
RunningRoutines& All() {
    static constinit ProcessState<RunningRoutines> running;
    return *running;
}
}  // namespace

// ---- RoutineRun

RoutineRun::RoutineRun(Routine::Frame root) : Root(root), Current(root) {}

RoutineRun* RoutineRun::Begin(Routine& routine) {
    auto* run = new RoutineRun(std::exchange(routine._frame, {}));
    run->Root.promise()._run = run;
    return run;
}

void RoutineRun::Release() {
    if (--References == 0) delete this;
}

void RoutineRun::DestroyFrames() {
    const RoutineHandle awaited =
        std::exchange(AwaitedRoutine, {});  // released, or two routines that await each other would never be deleted
    if (const Routine::Frame root = std::exchange(Root, {})) root.destroy();
}

void RoutineRun::Step() {
    if (IsOver() || IsStepping) return;
    AddReference();
    IsStepping = true;
    AwaitedObject = nullptr;
    AwaitedRoutine = {};
    Current.resume();
    IsStepping = false;
    if (Root.done()) Error = Root.promise()._error;
    if (Root.done() || IsStopped) DestroyFrames();
    Release();
}

void RoutineRun::Stop() {
    IsStopped = true;
    if (!IsStepping) DestroyFrames();
}

// The WaitObject is stored in the frame of the routine. If KeepWaiting() stops the routine, the frame must outlive that call.
bool RoutineRun::CallKeepWaiting() {
    struct Finish {
        RoutineRun& Run;
        ~Finish() {
            Run.IsStepping = false;
            if (Run.IsStopped) Run.DestroyFrames();
        }
    } finish{*this};
    IsStepping = true;
    return AwaitedObject->KeepWaiting();
}

bool RoutineRun::IsDue(bool atEndOfFrame) {
    if (IsOver() || IsStepping) return false;
    if (atEndOfFrame) return Kind == WaitKind::EndOfFrame && WaitStart < All().EndOfFramePasses;
    if (Kind == WaitKind::EndOfFrame || WaitStart >= Time::FrameNumber()) return false;
    switch (Kind) {
        case WaitKind::Time:
            return Time::Now() >= WaitEnd;
        case WaitKind::RealTime:
            return Time::UnscaledNow() >= WaitEnd;
        case WaitKind::Object:
            return !CallKeepWaiting();
        case WaitKind::Routine:
            return !AwaitedRoutine.IsRunning();
        default:
            return true;
    }
}

Routine::promise_type::Wait RoutineRun::WaitFor(WaitKind kind, double waitEnd) {
    Kind = kind;
    WaitEnd = waitEnd;
    WaitStart = kind == WaitKind::EndOfFrame ? All().EndOfFramePasses : Time::FrameNumber();
    return {this, false};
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
    promise_type& child = Child._frame.promise();
    child._parent = parent;
    child._run = Run;
    Run->Current = Child._frame;
    return Child._frame;
}

std::coroutine_handle<> RoutinePromise::End::await_suspend(Frame frame) noexcept {
    const promise_type& ended = frame.promise();
    if (!ended._parent) return std::noop_coroutine();
    ended._run->Current = ended._parent;
    return ended._parent;
}

// ---- Handles

Routine& Routine::operator=(Routine&& other) noexcept {
    if (this == &other) return *this;
    Clear();
    _frame = std::exchange(other._frame, {});
    _run = std::exchange(other._run, nullptr);
    return *this;
}

void Routine::Clear() {
    if (const Frame frame = std::exchange(_frame, {})) frame.destroy();
    if (RoutineRun* run = std::exchange(_run, nullptr)) {
        run->Stop();
        run->Release();
    }
}

bool Routine::Step() {
    if (!_run && !_frame) return false;
    if (!_run) _run = RoutineRun::Begin(*this);
    RoutineRun* run = _run;  // the routine may destroy this object
    run->AddReference();
    run->Step();
    const bool isOver = run->IsOver();
    const std::exception_ptr error = std::exchange(run->Error, {});
    run->Release();
    if (error) std::rethrow_exception(error);
    return !isOver;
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

// ---- All routines

namespace {
void LogError(const std::exception_ptr& error, const RoutineRun& run) {
    TryOrLog([&] { std::rethrow_exception(error); }, run.Owner.Get());
}

void StepAndLogError(RoutineRun& run) {
    run.Step();
    if (const std::exception_ptr error = std::exchange(run.Error, {})) LogError(error, run);
}

void StepIfDue(RoutineRun& run, bool atEndOfFrame) {
    try {
        if (!run.IsDue(atEndOfFrame)) return;
    } catch (...) {  // thrown by KeepWaiting()
        LogError(std::current_exception(), run);
        return run.Stop();
    }
    StepAndLogError(run);
}

void StepAllDue(bool atEndOfFrame) {
    RunningRoutines& running = All();
    for (std::size_t i = 0; i < running.List.size(); ++i)  // a routine that is started meanwhile is not due yet
        StepIfDue(*running.List[i], atEndOfFrame);
    std::erase_if(running.List, [](RoutineRun* run) {
        if (!run->IsOver()) return false;
        run->Release();
        return true;
    });
}
}  // namespace

void Routines::StepDue() { StepAllDue(false); }
void Routines::StepAtEndOfFrame() {
    ++All().EndOfFramePasses;
    StepAllDue(true);
}

long Routines::Count() {
    return std::count_if(All().List.begin(), All().List.end(), [](const RoutineRun* run) { return !run->IsOver(); });
}
void Routines::StopAllOf(const Component& owner) {
    RunningRoutines& running = All();
    for (std::size_t i = 0; i < running.List.size(); ++i)
        if (running.List[i]->Owner.Get() == &owner) running.List[i]->Stop();
}

void Routines::Clear() {
    std::vector<RoutineRun*> list;
    list.swap(All().List);
    for (RoutineRun* run : list) {
        run->Stop();
        run->Release();
    }
}

RoutineHandle StartRoutineOn(Component& owner, Routine routine) {
    if (!owner.IsAlive() || !owner.GetSceneObject().IsActiveInHierarchy()) {
        Log::Warning("a routine was started on an inactive object and does not run", &owner);
        return {};
    }
    if (!routine._frame) return {};
    RoutineRun* run = RoutineRun::Begin(routine);
    run->Owner = &owner;
    All().List.push_back(run);
    const RoutineHandle handle(run);
    StepAndLogError(*run);
    return handle;
}

}  // namespace Engine
