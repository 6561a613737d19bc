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

// Access to the game's three main save files. Their save objects exist from the first access, with default values until the files are
// loaded during startup. References to a save object stay valid while the game runs. Changes are saved automatically.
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

    static Storage& AppDataDS();        // "appdata"
    static Storage& WorldProgressDS();  // "worldProgress"
    static Storage& ItemsDataDS();      // "itemsData"
    static std::array<DataStorageItem, 3> DATA_STORAGES();
    static AppDataSO& AppData();
    static WorldProgressSO& WorldProgress();
    static ItemsDataSO& ItemsData();

    static float LoadingProgress();  // 0 to 1
    static void SetLoadingProgress(float progress);
    static bool IsLoaded();
    static Engine::Routine LoadAsync();                                                // loads all files; called once, during startup
    static Engine::Routine LoadDataStorage(Orvik::Saving::AJsonDataStorage& storage);  // creates a missing file with the default values
    // Calls back at once if the data is already loaded, otherwise after loading in the order of the priorities.
    static void DoWhenLoaded(Engine::Callback<void()> callback,
                             Orvik::Utils::CallbackPriority priority = Orvik::Utils::CallbackPriority::StandardPriority);
};

struct WaitForSaveData final : Engine::WaitObject {
    bool KeepWaiting() override { return !SaveData::IsLoaded(); }
};

}  // namespace Kelmar::Data
