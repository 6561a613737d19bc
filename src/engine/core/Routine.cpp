#include "engine/core/Routine.h"

#include <algorithm>

#include "engine/core/Guarded.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/RoutineRun.h"
#include "engine/core/Time.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {
struct Running {
    std::vector<RoutineRun*> List;  // in order of starting; ended ones are taken out after a pass
    long EndOfFramePasses = 0;
};
Running& All() {
    static constinit ProcessState<Running> running;
    return *running;
}
}  // namespace

// ---- One run

RoutineRun::RoutineRun(Routine::Frame root) : Root(root), Current(root) {}

RoutineRun* RoutineRun::Begin(Routine& routine) {
    auto* run = new RoutineRun(std::exchange(routine._frame, {}));
    run->Root.promise()._run = run;
    return run;
}

void RoutineRun::Drop() {
    if (--Holders == 0) delete this;
}

void RoutineRun::EndFrames() {
    const RoutineHandle other = std::exchange(Other, {});  // two that wait for each other would never go
    if (const Routine::Frame root = std::exchange(Root, {})) root.destroy();
}

void RoutineRun::Step() {
    if (IsOver() || IsStepping) return;
    Hold();
    IsStepping = true;
    Awaited = nullptr;
    Other = {};
    Current.resume();
    IsStepping = false;
    if (Root.done()) Failure = Root.promise()._error;
    if (Root.done() || IsStopped) EndFrames();
    Drop();
}

void RoutineRun::Stop() {
    IsStopped = true;
    if (!IsStepping) EndFrames();
}

// Whoever is asked may stop the routine in whose frame he stands.
bool RoutineRun::AskAwaited() {
    struct Asking {
        RoutineRun& Run;
        ~Asking() {
            Run.IsStepping = false;
            if (Run.IsStopped) Run.EndFrames();
        }
    } asking{*this};
    IsStepping = true;
    return Awaited->KeepWaiting();
}

bool RoutineRun::IsDue(bool atEndOfFrame) {
    if (IsOver() || IsStepping) return false;
    if (atEndOfFrame) return Kind == Waits::EndOfFrame && Since < All().EndOfFramePasses;
    if (Kind == Waits::EndOfFrame || Since >= Time::FrameNumber()) return false;
    switch (Kind) {
        case Waits::Time:
            return Time::Now() >= Until;
        case Waits::RealTime:
            return Time::UnscaledNow() >= Until;
        case Waits::Object:
            return !AskAwaited();
        case Waits::Routine:
            return !Other.IsRunning();
        default:
            return true;
    }
}

Routine::promise_type::Wait RoutineRun::WaitFor(Waits kind, double until) {
    Kind = kind;
    Until = until;
    Since = kind == Waits::EndOfFrame ? All().EndOfFramePasses : Time::FrameNumber();
    return {this, false};
}

// ---- What stands at a co_await

using RoutinePromise = Routine::promise_type;

RoutinePromise::Wait RoutinePromise::await_transform(NextFrame) { return _run->WaitFor(RoutineRun::Waits::Frame); }
RoutinePromise::Wait RoutinePromise::await_transform(EndOfFrame) { return _run->WaitFor(RoutineRun::Waits::EndOfFrame); }
RoutinePromise::Wait RoutinePromise::await_transform(Seconds seconds) {
    return _run->WaitFor(RoutineRun::Waits::Time, Time::Now() + seconds.Value);
}
RoutinePromise::Wait RoutinePromise::await_transform(RealSeconds seconds) {
    return _run->WaitFor(RoutineRun::Waits::RealTime, Time::UnscaledNow() + seconds.Value);
}
RoutinePromise::Wait RoutinePromise::await_transform(WaitObject& wait) {
    Wait result = _run->WaitFor(RoutineRun::Waits::Object);
    _run->Awaited = &wait;
    result.IsOver = !_run->IsStopped && !wait.KeepWaiting();
    return result;
}
RoutinePromise::Wait RoutinePromise::await_transform(const RoutineHandle& other) {
    Wait result = _run->WaitFor(RoutineRun::Waits::Routine);
    _run->Other = other;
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
    Drop();
    _frame = std::exchange(other._frame, {});
    _run = std::exchange(other._run, nullptr);
    return *this;
}

void Routine::Drop() {
    if (const Frame frame = std::exchange(_frame, {})) frame.destroy();
    if (RoutineRun* run = std::exchange(_run, nullptr)) {
        run->Stop();
        run->Drop();
    }
}

bool Routine::Step() {
    if (!_run && !_frame) return false;
    if (!_run) _run = RoutineRun::Begin(*this);
    RoutineRun* run = _run;  // the routine may drop this very object
    run->Hold();
    run->Step();
    const bool isOver = run->IsOver();
    const std::exception_ptr failure = std::exchange(run->Failure, {});
    run->Drop();
    if (failure) std::rethrow_exception(failure);
    return !isOver;
}

RoutineHandle::RoutineHandle(RoutineRun* run) : _run(run) {
    if (_run) _run->Hold();
}
RoutineHandle::RoutineHandle(const RoutineHandle& other) : RoutineHandle(other._run) {}
RoutineHandle& RoutineHandle::operator=(const RoutineHandle& other) {
    if (other._run) other._run->Hold();
    if (_run) _run->Drop();
    _run = other._run;
    return *this;
}
RoutineHandle::~RoutineHandle() {
    if (_run) _run->Drop();
}
bool RoutineHandle::IsRunning() const { return _run && !_run->IsOver() && !_run->IsStopped; }
void RoutineHandle::Stop() const {
    if (_run) _run->Stop();
}

// ---- All of them

namespace {
void Report(const std::exception_ptr& failure, const RoutineRun& run) {
    Guarded([&] { std::rethrow_exception(failure); }, run.Owner.Get());
}

void StepAndReport(RoutineRun& run) {
    run.Step();
    if (const std::exception_ptr failure = std::exchange(run.Failure, {})) Report(failure, run);
}

void StepIfDue(RoutineRun& run, bool atEndOfFrame) {
    try {
        if (!run.IsDue(atEndOfFrame)) return;
    } catch (...) {  // the condition it waits for failed
        Report(std::current_exception(), run);
        return run.Stop();
    }
    StepAndReport(run);
}

void StepThose(bool atEndOfFrame) {
    Running& running = All();
    for (std::size_t i = 0; i < running.List.size(); ++i)  // those started meanwhile wait for a later pass
        StepIfDue(*running.List[i], atEndOfFrame);
    std::erase_if(running.List, [](RoutineRun* run) {
        if (!run->IsOver()) return false;
        run->Drop();
        return true;
    });
}
}  // namespace

void Routines::StepDue() { StepThose(false); }
void Routines::StepAtEndOfFrame() {
    ++All().EndOfFramePasses;
    StepThose(true);
}

long Routines::Count() {
    return std::count_if(All().List.begin(), All().List.end(), [](const RoutineRun* run) { return !run->IsOver(); });
}
void Routines::StopAllOf(const Component& owner) {
    Running& running = All();
    for (std::size_t i = 0; i < running.List.size(); ++i)
        if (running.List[i]->Owner.Get() == &owner) running.List[i]->Stop();
}

void Routines::Clear() {
    std::vector<RoutineRun*> list;
    list.swap(All().List);
    for (RoutineRun* run : list) {
        run->Stop();
        run->Drop();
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
    StepAndReport(*run);
    return handle;
}

}  // namespace Engine
