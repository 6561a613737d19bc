#include "framework/saving/LoadingUtility.h"

#include <deque>
#include <mutex>
#include <optional>

#include "engine/core/Resettable.h"

using namespace Engine;

namespace Orvik::Saving {
namespace {

struct LoadQueue {
    std::mutex Lock;
    std::deque<Callback<bool()>> _queuedAsyncProcesses;  // each callback starts to load a storage, or returns false if the storage is busy
    int _numProcessesRunning = 0;                        // 0 or 1
};
LoadQueue& GetLoadQueue() {
    static constinit Resettable<LoadQueue> queue;
    return *queue;
}

std::optional<Callback<bool()>> TakeNextLoad() {
    LoadQueue& queue = GetLoadQueue();
    const std::lock_guard lock(queue.Lock);
    if (queue._queuedAsyncProcesses.empty()) {
        queue._numProcessesRunning = 0;
        return std::nullopt;
    }

    Callback<bool()> startLoading = std::move(queue._queuedAsyncProcesses.front());
    queue._queuedAsyncProcesses.pop_front();
    return startLoading;
}

// Starts the next load of the queue. Storages that are destroyed or busy are skipped.
void StartNextLoad() {
    // Unlock the queue before the load starts: the callbacks of the load may add further loads.
    while (const std::optional<Callback<bool()>> startLoading = TakeNextLoad()) {
        const bool isStorageDestroyed = !startLoading->IsLive();
        if (isStorageDestroyed) continue;
        const bool isStarted = (*startLoading)();  // false if the storage is busy
        if (isStarted) return;                     // StartNextLoad() is called again when this load ends
    }
}

struct StartNextLoadOnExit {  // starts the next load even if the callback of this load throws
    ~StartNextLoadOnExit() { StartNextLoad(); }
};

// Loads the storage in the background and saves the storage if there is no file yet. Then calls the callback and starts the next load.
// Returns false if the storage is busy.
bool StartLoading(AJsonDataStorage& storage, const SavedCallback& callback) {
    const auto finish = [callback](ISavableObject& object) {
        const StartNextLoadOnExit startNextLoad;
        if (callback) callback(object);
    };

    // If the storage has no file yet, create the file before finishing.
    const auto onLoaded = [&storage, finish](ISavableObject& object) {
        const bool isSaving = !storage.SaveFileExists() && storage.SaveAsync(finish);
        if (!isSaving) finish(object);
    };

    return storage.LoadAsync(onLoaded);
}

}  // namespace

void LoadingUtility::Load(AJsonDataStorage& storage, SavedCallback callbackOnFinished) {
    // Storages are loaded one after the other, so each request first enters a queue.
    LoadQueue& queue = GetLoadQueue();
    {
        const std::lock_guard lock(queue.Lock);
        auto startLoading = [&storage, callback = std::move(callbackOnFinished)] { return StartLoading(storage, callback); };
        queue._queuedAsyncProcesses.emplace_back(&storage, std::move(startLoading));
        if (queue._numProcessesRunning > 0) return;  // the next load starts when the running load ends
        queue._numProcessesRunning = 1;
    }
    StartNextLoad();
}
int LoadingUtility::NumProcessesRunning() {
    const std::lock_guard lock(GetLoadQueue().Lock);
    return GetLoadQueue()._numProcessesRunning;
}

}  // namespace Orvik::Saving
