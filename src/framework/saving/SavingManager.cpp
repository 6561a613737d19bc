#include "framework/saving/SavingManager.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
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
    std::erase(_endOfFrameDataStorages, &storage);
    std::erase_if(_oneSecondTimers, [&](const OneSecondTimerStamp& timer) { return timer.DataStorage == &storage; });
}

void SavingManager::OnSavingTimeChange(IDataStorageDirty& storage, SavingTime previous) {
    const SavingTime current = storage.CurrentSavingTime();
    if (previous == SavingTime::OneSecond || current == SavingTime::None) Forget(storage);
    if (current == SavingTime::EndOfFrame) {
        _endOfFrameDataStorages.push_back(&storage);
        SetEndOfFrameCallbackEnabled(true);
    } else if (current == SavingTime::OneSecond) {
        _oneSecondTimers.push_back({Time::UnscaledNow() + 1, &storage});
    }
}

void SavingManager::OnUpdate() {
    for (std::size_t i = _oneSecondTimers.size(); i-- > 0;) {
        if (i >= _oneSecondTimers.size() || _oneSecondTimers[i].TimeStamp >= Time::UnscaledNow()) continue;
        _oneSecondTimers[i].TimeStamp = Time::UnscaledNow() + 1;  // a write that succeeds ends the timer
        _oneSecondTimers[i].DataStorage->SaveEventHandle(SavingTime::OneSecond);
    }
}

void SavingManager::OnEndOfFrame() {
    for (IDataStorageDirty* storage : std::exchange(_endOfFrameDataStorages, {})) storage->SaveEventHandle(SavingTime::EndOfFrame);
    SetEndOfFrameCallbackEnabled(!_endOfFrameDataStorages.empty());
}

void SavingManager::WriteWaiting(SavingTime most) {
    for (IDataStorageDirty* storage : std::vector<IDataStorageDirty*>(_dataStorages))
        if (storage->CurrentSavingTime() != SavingTime::None && storage->CurrentSavingTime() <= most)
            storage->SaveEventHandle(SavingTime::ApplicationPaused);
}

void SavingManager::OnApplicationPause(bool isPaused) {
    if (isPaused) WriteWaiting(SavingTime::OneSecond);  // the frame that begins now writes the others at its end
}

void SavingManager::OnApplicationQuit() {
    const std::shared_ptr<SavingManager> self = Shared();  // goes with the last storage
    WriteWaiting(SavingTime::EndOfFrame);
    while (!_dataStorages.empty()) RemoveDataStorage(*_dataStorages.back());
}

}  // namespace Orvik::Saving::Dirty
