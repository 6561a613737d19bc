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
void WaitForWorkerThread(IDataStorageDirty* storage) {
    auto* jsonStorage = dynamic_cast<AJsonDataStorage*>(storage);
    if (jsonStorage) jsonStorage->JoinWorker();
}

}  // namespace

SavingManager* SavingManager::Instance() { return GlobalInstance().get(); }

SavingManager& SavingManager::GetOrCreateInstance() {
    std::shared_ptr<SavingManager>& instance = GlobalInstance();
    if (!instance) {
        instance = std::make_shared<SavingManager>();
        instance->SetEndOfFrameCallbackEnabled(false);                 // enabled as soon as a storage has to be saved
        Core::AGame::RegisterService<SavingManager>(Value(instance));  // so that AGame calls OnUpdate() and OnEndOfFrame()
    }
    return *instance;
}

void SavingManager::AddDataStorage(IDataStorageDirty& storage) {
    SavingManager& manager = GetOrCreateInstance();
    manager._dataStorages.push_back(&storage);
    storage.AddSavingTimeChangeListener({&manager, &SavingManager::OnSavingTimeChange});
    manager.OnDataStorageAdded(storage);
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
        GlobalInstance().reset();
    }
}

void SavingManager::RemoveTimer(IDataStorageDirty& storage) {
    std::erase_if(_oneSecondTimers, [&](const OneSecondTimerStamp& timer) { return timer.DataStorage == &storage; });
}

void SavingManager::OnSavingTimeChange(IDataStorageDirty& storage, SavingTime) {
    const SavingTime current = storage.CurrentSavingTime();
    RemoveTimer(storage);
    if (current == SavingTime::EndOfFrame) RequestSaveAtEndOfFrame();
    if (current == SavingTime::OneSecond) _oneSecondTimers.push_back({Time::UnscaledNow() + 1, &storage});
}

void SavingManager::OnUpdate() {
    // Files are written in the background. A warning is shown if writing takes very long.
    const bool isWriting = !AJsonDataStorage::TryFinishSaving();
    if (isWriting) {
        const std::string earlierError = PersistentSavingError(0);  // if the last save has failed, keep reporting its error
        ReportSaveResult(earlierError.empty() ? "the disk does not answer" : earlierError);
    }

    // The save at the end of the frame also restores deleted files, so look for deleted files only if no save is due.
    if (IsAnyTimerDue())
        RequestSaveAtEndOfFrame();
    else
        CheckForDeletedFiles();
}

bool SavingManager::IsAnyTimerDue() const {
    const auto isDue = [](const OneSecondTimerStamp& timer) { return timer.TimeStamp < Time::UnscaledNow(); };
    return std::any_of(_oneSecondTimers.begin(), _oneSecondTimers.end(), isDue);
}

void SavingManager::CheckForDeletedFiles() {
    constexpr double secondsBetweenChecks = 1;
    if (Time::UnscaledNow() < _nextFileCheck) return;
    _nextFileCheck = Time::UnscaledNow() + secondsBetweenChecks;

    RestoreDeviceIdentifier();
    const bool isAnySaveDeleted = std::any_of(_dataStorages.begin(), _dataStorages.end(), &WasFileDeleted);
    if (isAnySaveDeleted) RequestSaveAtEndOfFrame();  // writes the deleted files again
}

// Encrypted saves cannot be read without the device identifier, so write its files again if they were deleted.
void SavingManager::RestoreDeviceIdentifier() const {
    const bool isAnySaveEncrypted = std::any_of(_dataStorages.begin(), _dataStorages.end(), &IsEncrypted);
    if (!isAnySaveEncrypted) return;
    try {
        StoreDeviceIdentifier();
    } catch (const IoError&) {}  // the next save reports the error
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
    AJsonDataStorage::SaveAsTransaction([&] { SaveStorages(maxUrgency); });
    if (_isPaused) AJsonDataStorage::FinishSaving();  // the system may kill a paused application, so wait until the files are written
}

void SavingManager::SaveStorages(SavingTime maxUrgency) {
    const std::vector<IDataStorageDirty*> storages = _dataStorages;  // a copy, in case saving adds or removes storages
    for (IDataStorageDirty* storage : storages)
        if (ShouldSave(*storage, maxUrgency)) storage->SaveEventHandle(storage->CurrentSavingTime());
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

    // The storages may still be loading or saving on their worker threads.
    for (IDataStorageDirty* storage : _dataStorages) WaitForWorkerThread(storage);

    // No further frame follows, so save all scheduled changes now.
    SaveScheduled(SavingTime::EndOfFrame);
    while (!_dataStorages.empty()) RemoveDataStorage(*_dataStorages.back());
}

}  // namespace Orvik::Saving::Dirty
