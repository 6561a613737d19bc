#pragma once
#include <memory>
#include <vector>

#include "framework/core/Hooks.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving::Dirty {

// Writes changed storages at their saving time. When a storage is due, storages with a later saving time are written, too, in the same
// transaction.
//
// A background thread writes the files. Storages that become due during a write are written afterwards. When the application is paused or
// quits, the game waits until the files are written.
//
// The manager is a service that exists while at least one storage is registered.
class SavingManager : public Engine::RefTarget,
                      public virtual Engine::AnyObject,
                      public Core::AEndOfFrameHandler,
                      public virtual Core::IUpdateHandler,
                      public virtual Core::IApplicationPauseHandler,
                      public virtual Core::IApplicationQuitHandler {
public:
    static void AddDataStorage(IDataStorageDirty& storage);
    static void RemoveDataStorage(IDataStorageDirty& storage);
    static SavingManager* Instance();
    static std::vector<std::shared_ptr<Engine::JsonConverter>> ConverterCollection() {
        return GlobalSaveSerializer().Serializer.ConverterList();
    }

    const std::vector<IDataStorageDirty*>& DataStorages() const { return _dataStorages; }
    Engine::CallbackList<IDataStorageDirty&> OnDataStorageAdded, OnDataStorageRemoved;

    void OnUpdate() override;
    void OnEndOfFrame() override;
    void OnApplicationPause(bool isPaused) override;
    void OnApplicationQuit() override;

private:
    struct OneSecondTimerStamp {
        double TimeStamp;  // when the storage is due, on the clock of Time::UnscaledNow()
        IDataStorageDirty* DataStorage;
    };
    static SavingManager& GetOrCreateInstance();
    void OnSavingTimeChange(IDataStorageDirty& storage, SavingTime previous);
    void RemoveTimer(IDataStorageDirty& storage);
    // Saves all scheduled storages with this saving time or a less urgent one, and unscheduled storages whose file has been deleted.
    void SaveScheduled(SavingTime maxUrgency);
    void SaveStorages(SavingTime maxUrgency);
    void RequestSaveAtEndOfFrame() { SetEndOfFrameCallbackEnabled(true); }  // then AGame calls OnEndOfFrame(), which saves
    bool IsAnyTimerDue() const;
    void CheckForDeletedFiles();  // restores save files that were deleted while the game runs
    void RestoreDeviceIdentifier() const;

    std::vector<IDataStorageDirty*> _dataStorages;
    std::vector<OneSecondTimerStamp> _oneSecondTimers;
    double _nextFileCheck = 0;
    bool _isPaused = false;
    bool _isSavingPostponed = false;  // true if the last frame could not save: earlier files were still being written
};

}  // namespace Orvik::Saving::Dirty
