#include "framework/saving/LoadingUtility.h"

#include <deque>
#include <mutex>
#include <optional>

#include "engine/core/Resettable.h"
#include "engine/core/ScopeExit.h"

using namespace Engine;

namespace Orvik::Saving {
namespace {

using LoadStarter = Callback<bool()>;  // starts to load a storage; returns false if the storage is busy

// The storages that wait until the running load has ended. Can be used on any thread.
class LoadQueue {
public:
    // Returns true if no load is running. The caller must then call StartNextLoad().
    bool Add(LoadStarter startLoading) {
        const std::lock_guard lock(_lock);
        _queuedAsyncProcesses.push_back(std::move(startLoading));
        const bool wasIdle = _numProcessesRunning == 0;
        _numProcessesRunning = 1;
        return wasIdle;
    }
    std::optional<LoadStarter> TakeNext() {  // if the queue is empty, returns nullopt and no load counts as running any more
        const std::lock_guard lock(_lock);
        if (_queuedAsyncProcesses.empty()) {
            _numProcessesRunning = 0;
            return std::nullopt;
        }
        LoadStarter startLoading = std::move(_queuedAsyncProcesses.front());
        _queuedAsyncProcesses.pop_front();
        return startLoading;
    }
    int NumProcessesRunning() {
        const std::lock_guard lock(_lock);
        return _numProcessesRunning;
    }

private:
    std::mutex _lock;
    std::deque<LoadStarter> _queuedAsyncProcesses;
    int _numProcessesRunning = 0;  // 0 or 1
};
LoadQueue& GetLoadQueue() {
    static constinit Resettable<LoadQueue> queue;
    return *queue;
}

// Starts the next load of the queue. Storages that are destroyed or busy are skipped.
void StartNextLoad() {
    while (const std::optional<LoadStarter> startLoading = GetLoadQueue().TakeNext()) {
        const bool isStorageDestroyed = !startLoading->IsLive();
        if (isStorageDestroyed) continue;
        const bool isStarted = (*startLoading)();  // false if the storage is busy
        if (isStarted) return;                     // StartNextLoad() is called again when this load ends
    }
}

// The steps of a load: StartLoading(), CreateFileIfMissing() and FinishLoading().
void FinishLoading(ISavableObject& object, const SavedCallback& callback) {
    const ScopeExit startNextLoad([] { StartNextLoad(); });  // even if the callback throws
    if (callback) callback(object);
}

void CreateFileIfMissing(AJsonDataStorage& storage, ISavableObject& object, const SavedCallback& callback) {
    if (storage.SaveFileExists()) {
        FinishLoading(object, callback);
        return;
    }

    // If the storage is already busy again, finish without a file.
    const bool isSaving = storage.SaveAsync([callback](ISavableObject& savedObject) { FinishLoading(savedObject, callback); });
    if (!isSaving) FinishLoading(object, callback);
}

// Loads the storage in the background. Returns false if the storage is busy.
bool StartLoading(AJsonDataStorage& storage, const SavedCallback& callback) {
    return storage.LoadAsync([&storage, callback](ISavableObject& object) { CreateFileIfMissing(storage, object, callback); });
}

}  // namespace

void LoadingUtility::Load(AJsonDataStorage& storage, SavedCallback callbackOnFinished) {
    auto startLoading = [&storage, callback = std::move(callbackOnFinished)] { return StartLoading(storage, callback); };
    const bool wasIdle = GetLoadQueue().Add({&storage, std::move(startLoading)});
    if (wasIdle) StartNextLoad();  // otherwise, the storage is loaded when the loads before it have ended
}
int LoadingUtility::NumProcessesRunning() { return GetLoadQueue().NumProcessesRunning(); }

}  // namespace Orvik::Saving
