#pragma once
#include <memory>
#include <vector>

#include "framework/core/Hooks.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving::Dirty {

// Writes changed storages at their saving time. As soon as one of them is due, all are written at the end of the frame, in one
// transaction: the files on the disk always belong to the same frame.
//
// A thread writes the files, so that frames do not wait for the disk. Storages that become due meanwhile are written afterwards. Only
// when the application is paused or quits does the game wait until everything is written.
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
        double TimeStamp;  // when the storage is due, in Time::UnscaledNow()
        IDataStorageDirty* DataStorage;
    };
    void OnSavingTimeChange(IDataStorageDirty& storage, SavingTime previous);
    void RemoveTimer(IDataStorageDirty& storage);
    void SaveScheduled(SavingTime mostUrgent);  // all storages whose saving time is at most this urgent
    bool CheckForDeletedFiles();

    std::vector<IDataStorageDirty*> _dataStorages;
    std::vector<OneSecondTimerStamp> _oneSecondTimers;
    double _nextFileCheck = 0;
    bool _isPaused = false;
    bool _isSavingPostponed = false;  // the last frame could not save, as earlier files were still being written
};

}  // namespace Orvik::Saving::Dirty
