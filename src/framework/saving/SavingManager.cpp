#include "framework/saving/SavingManager.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/platform/Device.h"
#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::Saving::Dirty {
namespace {

std::shared_ptr<SavingManager>& Shared() {
    static constinit ProcessState<std::shared_ptr<SavingManager>> instance;
    return *instance;
}

template <class T, class F> void EraseFirst(std::vector<T>& list, F isMeant) {
    if (const auto found = std::find_if(list.begin(), list.end(), isMeant); found != list.end()) list.erase(found);
}

bool HasLostItsFile(const IDataStorageDirty* storage) {
    const auto* file = dynamic_cast<const ADataStorage*>(storage);
    return file && file->HasLostItsFile();
}
bool IsLocked(const IDataStorageDirty* storage) {
    const auto* file = dynamic_cast<const ADataStorage*>(storage);
    return file && file->Locked();
}

}  // namespace

SavingManager* SavingManager::Instance() { return Shared().get(); }

void SavingManager::AddDataStorage(IDataStorageDirty& storage) {
    std::shared_ptr<SavingManager>& manager = Shared();
    if (!manager) {
        manager = std::make_shared<SavingManager>();
        manager->SetEndOfFrameCallbackEnabled(false);
        Core::AGame::RegisterService<SavingManager>(Value(manager));
    }
    manager->_dataStorages.push_back(&storage);
    storage.AddSavingTimeChangeListener({manager.get(), &SavingManager::OnSavingTimeChange});
    manager->OnDataStorageAdded(storage);
}

void SavingManager::RemoveDataStorage(IDataStorageDirty& storage) {
    const std::shared_ptr<SavingManager> manager = Shared();
    if (!manager) return;
    storage.RemoveSavingTimeChangeListener({manager.get(), &SavingManager::OnSavingTimeChange});
    std::erase(manager->_dataStorages, &storage);
    manager->Forget(storage);
    manager->OnDataStorageRemoved(storage);
    if (!manager->_dataStorages.empty()) return;
    Core::AGame::UnregisterService<SavingManager>(Value(manager));
    Shared() = nullptr;
}

void SavingManager::Forget(IDataStorageDirty& storage) {
    std::erase_if(_oneSecondTimers, [&](const OneSecondTimerStamp& timer) { return timer.DataStorage == &storage; });
}

void SavingManager::OnSavingTimeChange(IDataStorageDirty& storage, SavingTime) {
    const SavingTime current = storage.CurrentSavingTime();
    Forget(storage);
    if (current == SavingTime::EndOfFrame) SetEndOfFrameCallbackEnabled(true);
    if (current == SavingTime::OneSecond) _oneSecondTimers.push_back({Time::UnscaledNow() + 1, &storage});
}

void SavingManager::OnUpdate() {
    AJsonDataStorage::EndSaving(false);
    const auto isDue = [](const OneSecondTimerStamp& timer) { return timer.TimeStamp < Time::UnscaledNow(); };
    if (std::any_of(_oneSecondTimers.begin(), _oneSecondTimers.end(), isDue) || IsAnyFileLost()) SetEndOfFrameCallbackEnabled(true);
}

// Somebody may delete the folder while the game runs, and a kill may come before anything changes.
bool SavingManager::IsAnyFileLost() {
    if (Time::UnscaledNow() < _nextLook) return false;
    _nextLook = Time::UnscaledNow() + 1;
    try {
        if (std::any_of(_dataStorages.begin(), _dataStorages.end(), &IsLocked)) KeepDeviceIdentifier();
    } catch (const IoError&) {}  // the next save says it
    return std::any_of(_dataStorages.begin(), _dataStorages.end(), &HasLostItsFile);
}

void SavingManager::OnEndOfFrame() {
    _isLate = !AJsonDataStorage::EndSaving(false);
    if (_isLate) return;  // what is due waits for a later frame
    SetEndOfFrameCallbackEnabled(false);
    WriteWaiting(SavingTime::EndOfFrame);
}

void SavingManager::WriteWaiting(SavingTime most) {
    AJsonDataStorage::SaveTogether([&] {
        for (IDataStorageDirty* storage : std::vector<IDataStorageDirty*>(_dataStorages)) {
            const SavingTime time = storage->CurrentSavingTime();
            const bool isDue = time == SavingTime::None ? HasLostItsFile(storage) : time <= most;
            if (isDue) storage->SaveEventHandle(time);
        }
    });
    if (_isPaused) AJsonDataStorage::EndSaving();  // the system may end the program now
}

void SavingManager::OnApplicationPause(bool isPaused) {
    _isPaused = isPaused;
    // What is due at a frame's end is left to the frame that begins now, unless it comes from an earlier one.
    if (isPaused) WriteWaiting(_isLate ? SavingTime::EndOfFrame : SavingTime::OneSecond);
}

void SavingManager::OnApplicationQuit() {
    const std::shared_ptr<SavingManager> self = Shared();  // goes with the last storage
    for (IDataStorageDirty* storage : _dataStorages)       // one that still loads needs the content, which goes next
        if (auto* file = dynamic_cast<AJsonDataStorage*>(storage)) file->AwaitWorker();
    WriteWaiting(SavingTime::EndOfFrame);
    while (!_dataStorages.empty()) RemoveDataStorage(*_dataStorages.back());
}

}  // namespace Orvik::Saving::Dirty
