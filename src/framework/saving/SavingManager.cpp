#include "framework/saving/SavingManager.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/platform/Device.h"
#include "engine/platform/UnsavedWarning.h"
#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::Saving::Dirty {
namespace {

std::shared_ptr<SavingManager>& GlobalInstance() {
    static constinit Resettable<std::shared_ptr<SavingManager>> instance;
    return *instance;
}

bool WasFileDeleted(const IDataStorageDirty* storage) {
    const auto* fileStorage = dynamic_cast<const ADataStorage*>(storage);
    return fileStorage && fileStorage->WasFileDeleted();
}
bool IsEncrypted(const IDataStorageDirty* storage) {
    const auto* fileStorage = dynamic_cast<const ADataStorage*>(storage);
    return fileStorage && fileStorage->Locked();
}

}  // namespace

SavingManager* SavingManager::Instance() { return GlobalInstance().get(); }

void SavingManager::AddDataStorage(IDataStorageDirty& storage) {
    // The first storage creates the manager.
    std::shared_ptr<SavingManager>& manager = GlobalInstance();
    if (!manager) {
        manager = std::make_shared<SavingManager>();
        manager->SetEndOfFrameCallbackEnabled(false);                 // enabled as soon as a storage has to be saved
        Core::AGame::RegisterService<SavingManager>(Value(manager));  // so that AGame calls OnUpdate() and OnEndOfFrame()
    }

    manager->_dataStorages.push_back(&storage);
    storage.AddSavingTimeChangeListener({manager.get(), &SavingManager::OnSavingTimeChange});
    manager->OnDataStorageAdded(storage);
}

void SavingManager::RemoveDataStorage(IDataStorageDirty& storage) {
    const std::shared_ptr<SavingManager> manager = GlobalInstance();
    if (!manager) return;

    storage.RemoveSavingTimeChangeListener({manager.get(), &SavingManager::OnSavingTimeChange});
    std::erase(manager->_dataStorages, &storage);
    manager->RemoveTimer(storage);
    manager->OnDataStorageRemoved(storage);

    // The manager is no longer needed when the last storage has been removed.
    if (manager->_dataStorages.empty()) {
        Core::AGame::UnregisterService<SavingManager>(Value(manager));
        GlobalInstance() = nullptr;
    }
}

void SavingManager::RemoveTimer(IDataStorageDirty& storage) {
    std::erase_if(_oneSecondTimers, [&](const OneSecondTimerStamp& timer) { return timer.DataStorage == &storage; });
}

void SavingManager::OnSavingTimeChange(IDataStorageDirty& storage, SavingTime) {
    const SavingTime current = storage.CurrentSavingTime();
    RemoveTimer(storage);
    if (current == SavingTime::EndOfFrame) SetEndOfFrameCallbackEnabled(true);
    if (current == SavingTime::OneSecond) _oneSecondTimers.push_back({Time::UnscaledNow() + 1, &storage});
}

void SavingManager::OnUpdate() {
    // Files are written in the background. A warning is shown if writing takes very long.
    const bool isWriting = !AJsonDataStorage::TryFinishSaving();
    if (isWriting) ReportSaveResult("the disk does not answer");

    // Save when the changes of a storage have waited for a second.
    const auto isDue = [](const OneSecondTimerStamp& timer) { return timer.TimeStamp < Time::UnscaledNow(); };
    const bool isAnyDue = std::any_of(_oneSecondTimers.begin(), _oneSecondTimers.end(), isDue);
    if (isAnyDue)
        SetEndOfFrameCallbackEnabled(true);  // OnEndOfFrame() saves
    else
        RestoreDeletedFiles();
}

// Restores deleted save files and a deleted device identifier. Checks the files at most once a second.
void SavingManager::RestoreDeletedFiles() {
    if (Time::UnscaledNow() < _nextFileCheck) return;
    _nextFileCheck = Time::UnscaledNow() + 1;
    try {
        const bool needsIdentifier = std::any_of(_dataStorages.begin(), _dataStorages.end(), &IsEncrypted);
        if (needsIdentifier) StoreDeviceIdentifier();
    } catch (const IoError&) {}  // the next save reports the error
    const bool isAnySaveDeleted = std::any_of(_dataStorages.begin(), _dataStorages.end(), &WasFileDeleted);
    if (isAnySaveDeleted) SetEndOfFrameCallbackEnabled(true);
}

void SavingManager::OnEndOfFrame() {
    _isSavingPostponed = !AJsonDataStorage::TryFinishSaving();
    if (_isSavingPostponed) return;  // the callback stays enabled, so the next frame tries again
    SetEndOfFrameCallbackEnabled(false);
    SaveScheduled(SavingTime::EndOfFrame);
}

static bool ShouldSave(const IDataStorageDirty& storage, SavingTime maxUrgency) {
    // A greater SavingTime is more urgent. Storages that are not scheduled are saved if their file has been deleted.
    const SavingTime time = storage.CurrentSavingTime();
    const bool isScheduled = time != SavingTime::None;
    return isScheduled ? time <= maxUrgency : WasFileDeleted(&storage);
}

void SavingManager::SaveScheduled(SavingTime maxUrgency) {
    const auto saveStorages = [&] {
        const std::vector<IDataStorageDirty*> storages = _dataStorages;  // a copy, in case saving adds or removes storages
        for (IDataStorageDirty* storage : storages)
            if (ShouldSave(*storage, maxUrgency)) storage->SaveEventHandle(storage->CurrentSavingTime());
    };

    // Write all files as one batch.
    AJsonDataStorage::SaveAsTransaction(saveStorages);
    if (_isPaused) AJsonDataStorage::FinishSaving();  // the system may kill a paused application, so wait until the files are written
}

void SavingManager::OnApplicationPause(bool isPaused) {
    _isPaused = isPaused;
    if (!isPaused) return;
    // Storages that are due at the end of the frame are normally saved by OnEndOfFrame(). If the previous frame had to postpone saving,
    // they are saved now.
    SaveScheduled(_isSavingPostponed ? SavingTime::EndOfFrame : SavingTime::OneSecond);
}

void SavingManager::OnApplicationQuit() {
    const std::shared_ptr<SavingManager> self = GlobalInstance();  // keeps this object alive when the last storage is removed

    // Wait for the worker threads of the storages, which may still be loading or saving.
    for (IDataStorageDirty* storage : _dataStorages) {
        auto* jsonStorage = dynamic_cast<AJsonDataStorage*>(storage);
        if (jsonStorage) jsonStorage->JoinWorker();
    }

    // No further frame follows, so save all scheduled changes now.
    SaveScheduled(SavingTime::EndOfFrame);
    while (!_dataStorages.empty()) RemoveDataStorage(*_dataStorages.back());
}

}  // namespace Orvik::Saving::Dirty
