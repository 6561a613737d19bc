#include "framework/saving/SavingManager.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/platform/Device.h"
#include "engine/platform/UnsavedWarning.h"
#include "framework/core/AGame.h"

using namespace Engine;

namespace Orvik::Saving::Dirty {
namespace {

std::shared_ptr<SavingManager>& Shared() {
    static constinit ProcessState<std::shared_ptr<SavingManager>> instance;
    return *instance;
}

bool HasLostItsFile(const IDataStorageDirty* storage) {
    const auto* file = dynamic_cast<const ADataStorage*>(storage);
    return file && file->WasFileDeleted();
}
bool IsEncrypted(const IDataStorageDirty* storage) {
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
    manager->RemoveTimer(storage);
    manager->OnDataStorageRemoved(storage);
    if (!manager->_dataStorages.empty()) return;
    Core::AGame::UnregisterService<SavingManager>(Value(manager));
    Shared() = nullptr;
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
    if (!AJsonDataStorage::TryFinishSaving()) ReportSaveResult("the disk does not answer");  // the player hears of it if it lasts
    const auto isDue = [](const OneSecondTimerStamp& timer) { return timer.TimeStamp < Time::UnscaledNow(); };
    const bool isAnyDue = std::any_of(_oneSecondTimers.begin(), _oneSecondTimers.end(), isDue);
    if (isAnyDue || CheckForDeletedFiles()) SetEndOfFrameCallbackEnabled(true);
}

// Once a second, writes the device identifier again if it was deleted, and returns true if a save file was deleted. Without this check,
// deleting the folder while the game runs would cost all progress if the game were killed before the next change.
bool SavingManager::CheckForDeletedFiles() {
    if (Time::UnscaledNow() < _nextFileCheck) return false;
    _nextFileCheck = Time::UnscaledNow() + 1;
    try {
        if (std::any_of(_dataStorages.begin(), _dataStorages.end(), &IsEncrypted)) StoreDeviceIdentifier();
    } catch (const IoError&) {}  // the next save reports the error
    return std::any_of(_dataStorages.begin(), _dataStorages.end(), &HasLostItsFile);
}

void SavingManager::OnEndOfFrame() {
    _isSavingPostponed = !AJsonDataStorage::TryFinishSaving();
    if (_isSavingPostponed) return;  // the callback stays enabled, so the next frame tries again
    SetEndOfFrameCallbackEnabled(false);
    SaveScheduled(SavingTime::EndOfFrame);
}

void SavingManager::SaveScheduled(SavingTime mostUrgent) {
    AJsonDataStorage::SaveTogether([&] {
        for (IDataStorageDirty* storage : std::vector<IDataStorageDirty*>(_dataStorages)) {
            const SavingTime time = storage->CurrentSavingTime();
            const bool isDue = time == SavingTime::None ? HasLostItsFile(storage) : time <= mostUrgent;
            if (isDue) storage->SaveEventHandle(time);
        }
    });
    if (_isPaused) AJsonDataStorage::FinishSaving();  // wait for the disk, since the system may kill a paused application
}

void SavingManager::OnApplicationPause(bool isPaused) {
    _isPaused = isPaused;
    // This frame has only begun, so storages that are due at its end are saved then. If the last frame postponed them, save them now.
    if (isPaused) SaveScheduled(_isSavingPostponed ? SavingTime::EndOfFrame : SavingTime::OneSecond);
}

void SavingManager::OnApplicationQuit() {
    const std::shared_ptr<SavingManager> self = Shared();  // removing the last storage would destroy this object
    for (IDataStorageDirty* storage : _dataStorages)       // loading must end before the content that it needs is unloaded
        if (auto* file = dynamic_cast<AJsonDataStorage*>(storage)) file->JoinWorker();
    SaveScheduled(SavingTime::EndOfFrame);
    while (!_dataStorages.empty()) RemoveDataStorage(*_dataStorages.back());
}

}  // namespace Orvik::Saving::Dirty
