#include "framework/saving/LoadingUtility.h"

#include <deque>
#include <mutex>

#include "engine/core/ProcessState.h"

using namespace Engine;

namespace Orvik::Saving {
namespace {

struct State {
    std::mutex Lock;
    std::deque<Callback<bool()>> _queuedAsyncProcesses;  // false: it was refused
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

struct GoOn {  // also when a caller's listener throws
    ~GoOn() { StartNext(); }
};

bool Start(AJsonDataStorage& storage, const SavedCallback& finished) {
    const auto end = [finished](ISavableObject& object) {
        const GoOn next;
        if (finished) finished(object);
    };
    return storage.LoadAsync([&storage, end](ISavableObject& object) {
        if (storage.SaveFileExists() || !storage.SaveAsync(end)) end(object);
    });
}

}  // namespace

void LoadingUtility::Load(AJsonDataStorage& storage, SavedCallback callbackOnFinished) {
    State& state = Shared();
    {
        const std::lock_guard lock(state.Lock);
        state._queuedAsyncProcesses.emplace_back(&storage,
                                                 [&storage, finished = std::move(callbackOnFinished)] { return Start(storage, finished); });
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
