#include "framework/saving/LoadingUtility.h"

#include <deque>
#include <mutex>

#include "engine/core/ProcessState.h"

using namespace Engine;

namespace Orvik::Saving {
namespace {

struct State {
    std::mutex Lock;
    std::deque<Callback<bool()>> _queuedAsyncProcesses;  // each starts a load; returns false if the storage is busy
    int _numProcessesRunning = 0;
};
State& Shared() {
    static constinit ProcessState<State> state;
    return *state;
}

void StartNext() {
    State& state = Shared();
    for (;;) {
        Callback<bool()> next;
        {
            const std::lock_guard lock(state.Lock);
            if (state._queuedAsyncProcesses.empty()) {
                state._numProcessesRunning = 0;
                return;
            }
            next = std::move(state._queuedAsyncProcesses.front());
            state._queuedAsyncProcesses.pop_front();
        }
        if (next.IsLive() && next()) return;
    }
}

struct StartNextOnExit {  // a destructor, so that the next load starts even if a callback throws
    ~StartNextOnExit() { StartNext(); }
};

bool StartLoading(AJsonDataStorage& storage, const SavedCallback& callback) {
    const auto finish = [callback](ISavableObject& object) {
        const StartNextOnExit startNext;
        if (callback) callback(object);
    };
    return storage.LoadAsync([&storage, finish](ISavableObject& object) {
        const bool isSaving = !storage.SaveFileExists() && storage.SaveAsync(finish);
        if (!isSaving) finish(object);
    });
}

}  // namespace

void LoadingUtility::Load(AJsonDataStorage& storage, SavedCallback callbackOnFinished) {
    State& state = Shared();
    {
        const std::lock_guard lock(state.Lock);
        state._queuedAsyncProcesses.emplace_back(
            &storage, [&storage, callback = std::move(callbackOnFinished)] { return StartLoading(storage, callback); });
        if (state._numProcessesRunning > 0) return;
        state._numProcessesRunning = 1;
    }
    StartNext();
}
int LoadingUtility::NumProcessesRunning() {
    const std::lock_guard lock(Shared().Lock);
    return Shared()._numProcessesRunning;
}

}  // namespace Orvik::Saving
