#include "engine/platform/UnsavedWarning.h"

#include <mutex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"

namespace Engine {
namespace {

struct State {
    std::mutex Lock;
    bool IsLogged = false;
    std::string WhyStopped, WhyFailing;
    double FailingSince = 0, LastAttempt = 0;  // in the time of Time::ReadClock()
};
State& Shared() {
    static constinit ProcessState<State> state;
    return *state;
}

}  // namespace

void LogSavingError(const std::exception& reason) {
    if (!dynamic_cast<const IoError*>(&reason)) return Log::Exception(reason);
    {
        const std::lock_guard lock(Shared().Lock);
        if (std::exchange(Shared().IsLogged, true)) return;
    }
    Log::Error(std::string("Progress cannot be saved: ") + reason.what());
}

void ReportSaveResult(const std::string& fault) {
    State& state = Shared();
    const std::lock_guard lock(state.Lock);
    state.LastAttempt = Time::ReadClock();
    if (state.WhyFailing.empty()) state.FailingSince = state.LastAttempt;
    state.WhyFailing = fault;
}

void StopSaving(const std::exception& reason) {
    {
        const std::lock_guard lock(Shared().Lock);
        if (!Shared().WhyStopped.empty()) return;
        Shared().WhyStopped = reason.what();
        Shared().IsLogged = false;  // an earlier message may have been about the preferences only
    }
    LogSavingError(reason);
}

std::string WhySavingStopped() {
    const std::lock_guard lock(Shared().Lock);
    return Shared().WhyStopped;
}

std::string PersistentSavingError(double seconds) {
    State& state = Shared();
    const std::lock_guard lock(state.Lock);
    if (!state.WhyStopped.empty()) return state.WhyStopped;
    return state.LastAttempt - state.FailingSince >= seconds ? state.WhyFailing : "";
}

}  // namespace Engine
