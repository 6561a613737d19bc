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

// The game's three save files and the objects in them. The objects are there from the first question on, with their defaults; the
// start-up load fills them from the files, one after the other on a thread of its own. They stay the same objects for the whole run
// and are written when they say so.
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
    static Engine::Routine LoadAsync();                                                // the start-up load, once
    static Engine::Routine LoadDataStorage(Orvik::Saving::AJsonDataStorage& storage);  // a missing file is written with the defaults
    static void DoWhenLoaded(Engine::Callback<void()> callback,  // at once when it is so already; lower priorities first
                             Orvik::Utils::CallbackPriority priority = Orvik::Utils::CallbackPriority::StandardPriority);
};

struct WaitForSaveData final : Engine::WaitObject {
    bool KeepWaiting() override { return !SaveData::IsLoaded(); }
};

}  // namespace Kelmar::Data
