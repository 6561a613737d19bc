#include "engine/platform/UnsavedWarning.h"

#include <mutex>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/Time.h"

namespace Engine {
namespace {

struct State {
    std::mutex Mutex;
    bool IsErrorLogged = false;
    std::string StopReason;                              // empty unless StopSaving() has been called
    std::string LastError;                               // result of the latest attempt to save progress; empty after success
    double FirstFailureTime = 0, LatestAttemptTime = 0;  // values of Time::ReadClock()
};
State& SharedState() {
    static constinit Resettable<State> state;
    return *state;
}

// Returns false if an error has been logged before.
bool MarkErrorLogged() {
    const std::lock_guard lock(SharedState().Mutex);
    const bool isFirstError = !SharedState().IsErrorLogged;
    SharedState().IsErrorLogged = true;
    return isFirstError;
}

}  // namespace

void LogSavingError(const std::exception& error) {
    const bool isIoError = dynamic_cast<const IoError*>(&error) != nullptr;
    if (!isIoError) {
        Log::Exception(error);
        return;
    }

    // Saving is tried again and again, so do not log every error. The mutex is not locked while logging, because a log listener may call
    // this function again.
    const bool isFirstError = MarkErrorLogged();
    if (isFirstError) Log::Error(std::string("Progress cannot be saved: ") + error.what());
}

void ReportSaveResult(const std::string& errorText) {
    State& state = SharedState();
    const std::lock_guard lock(state.Mutex);
    const bool hasFailedBefore = !state.LastError.empty();
    state.LatestAttemptTime = Time::ReadClock();
    if (!hasFailedBefore) state.FirstFailureTime = state.LatestAttemptTime;
    state.LastError = errorText;
}

void StopSaving(const std::exception& reason) {
    {
        const std::lock_guard lock(SharedState().Mutex);
        if (!SharedState().StopReason.empty()) return;
        SharedState().StopReason = reason.what();
        SharedState().IsErrorLogged = false;  // so that `reason` is logged even if another error was logged before
    }
    LogSavingError(reason);
}

std::string WhySavingStopped() {
    const std::lock_guard lock(SharedState().Mutex);
    return SharedState().StopReason;
}

std::string PersistentSavingError(double seconds) {
    State& state = SharedState();
    const std::lock_guard lock(state.Mutex);
    if (!state.StopReason.empty()) return state.StopReason;
    const double failingSeconds = state.LatestAttemptTime - state.FirstFailureTime;
    return failingSeconds >= seconds ? state.LastError : "";
}

}  // namespace Engine
