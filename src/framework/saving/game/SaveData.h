#pragma once
#include <array>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "framework/data/CallbackPromise.h"

namespace Orvik::Saving {
class AJsonDataStorage;
namespace Dirty {
class AJsonDataStorageDirty;
}
}  // namespace Orvik::Saving
namespace Data {
class AppDataSO;
class WorldProgressSO;
}  // namespace Data
namespace Kelmar::Items::_Common {
class ItemsDataSO;
}

namespace Kelmar::Data {

using AppDataSO = ::Data::AppDataSO;
using WorldProgressSO = ::Data::WorldProgressSO;
using ItemsDataSO = Items::_Common::ItemsDataSO;

// Access to the save objects of three save files. Until the files are loaded during startup, the save objects contain default values.
// References to a save object stay valid while the game runs.
//
//     SaveData::DoWhenLoaded({this, &Tracker::Begin});
//     SaveData::AppData().SetMuteMusic(true);
class SaveData {
public:
    using Storage = Orvik::Saving::Dirty::AJsonDataStorageDirty;
    struct DataStorageItem {
        Orvik::Saving::AJsonDataStorage& Storage;
        float LoadWeight;
    };

    static Storage& AppDataDS();        // the file "appdata.dat"
    static Storage& WorldProgressDS();  // the file "worldProgress.dat"
    static Storage& ItemsDataDS();      // the file "itemsData.dat"
    static std::array<DataStorageItem, 3> DATA_STORAGES();
    static AppDataSO& AppData();
    static WorldProgressSO& WorldProgress();
    static ItemsDataSO& ItemsData();

    static float LoadingProgress();  // 0 to 1
    static void SetLoadingProgress(float progress);
    static bool IsLoaded();
    static Engine::Routine LoadAsync();  // loads the three files
    // Loads one file. If the file is missing, creates it with the default values.
    static Engine::Routine LoadDataStorage(Orvik::Saving::AJsonDataStorage& storage);
    // Calls the callback when the data is loaded, or immediately if the data is already loaded. Callbacks are called in order of priority.
    static void DoWhenLoaded(Engine::Callback<void()> callback,
                             Orvik::Utils::CallbackPriority priority = Orvik::Utils::CallbackPriority::StandardPriority);
};

struct WaitForSaveData final : Engine::WaitObject {
    bool KeepWaiting() override { return !SaveData::IsLoaded(); }
};

}  // namespace Kelmar::Data
