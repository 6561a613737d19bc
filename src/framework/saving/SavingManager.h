#pragma once
#include <memory>
#include <vector>

#include "framework/core/Hooks.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving::Dirty {

// When the first saving time comes, at the end of this frame or of one a second later, it writes all storages that wait, also those
// that could wait longer, as one: the files always tell of the same moment. So do pause and quit, which wait for the disk; frames do not,
// and what becomes due while it is busy is written after that.
//
// It exists, as a service, while at least one storage is registered.
class SavingManager : public Engine::Living,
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
        double TimeStamp;  // of the clock, not scaled
        IDataStorageDirty* DataStorage;
    };
    void OnSavingTimeChange(IDataStorageDirty& storage, SavingTime previous);
    void Forget(IDataStorageDirty& storage);
    void WriteWaiting(SavingTime most);
    bool IsAnyFileLost();  // looks once a second

    std::vector<IDataStorageDirty*> _dataStorages;
    std::vector<OneSecondTimerStamp> _oneSecondTimers;
    double _nextLook = 0;
    bool _isPaused = false;
    bool _isLate = false;  // the last frame left to a later one what was due at its end
};

}  // namespace Orvik::Saving::Dirty
