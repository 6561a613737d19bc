#include "framework/saving/game/SaveData.h"

#include <algorithm>

#include "BuildSettings.h"
#include "engine/core/Resettable.h"
#include "engine/platform/Application.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/items/model/ItemsDataSO.h"

using namespace Engine;
using Orvik::Saving::AJsonDataStorage;
using Orvik::Saving::ISavableObject;
using Orvik::Saving::SavedCallback;
using Orvik::Saving::Dirty::JsonDataStorageDirty;
using Orvik::Utils::CallbackPromise;

namespace Kelmar::Data {
namespace {

constexpr bool AutoLoad = false;  // LoadAsync() loads the files later

struct Statics {
    JsonDataStorageDirty<AppDataSO> _appDataDS{"appdata", BuildSettings::AppDataKeyPiece, AutoLoad, "dat"};
    JsonDataStorageDirty<WorldProgressSO> _worldProgressDS{"worldProgress", BuildSettings::WorldProgressKeyPiece, AutoLoad, "dat"};
    JsonDataStorageDirty<ItemsDataSO> _itemsDataDS{"itemsData", BuildSettings::ItemsKeyPiece, AutoLoad, "dat"};
    bool _loadStarted = false, _loadCompleted = false;
    float LoadingProgress = 0;
    CallbackPromise _onLoadedPromise;
};
Statics& GetStatics() {
    static constinit Resettable<Statics> statics;
    return *statics;
}

}  // namespace

SaveData::Storage& SaveData::AppDataDS() { return GetStatics()._appDataDS; }
SaveData::Storage& SaveData::WorldProgressDS() { return GetStatics()._worldProgressDS; }
SaveData::Storage& SaveData::ItemsDataDS() { return GetStatics()._itemsDataDS; }
std::array<SaveData::DataStorageItem, 3> SaveData::DATA_STORAGES() {
    constexpr float loadWeight = 1;  // each file is an equal part of the loading progress
    return {{{AppDataDS(), loadWeight}, {WorldProgressDS(), loadWeight}, {ItemsDataDS(), loadWeight}}};
}
AppDataSO& SaveData::AppData() { return GetStatics()._appDataDS.Data(); }
WorldProgressSO& SaveData::WorldProgress() { return GetStatics()._worldProgressDS.Data(); }
ItemsDataSO& SaveData::ItemsData() { return GetStatics()._itemsDataDS.Data(); }

float SaveData::LoadingProgress() { return GetStatics().LoadingProgress; }
void SaveData::SetLoadingProgress(float progress) { GetStatics().LoadingProgress = progress; }
bool SaveData::IsLoaded() { return Application::IsPlaying() && GetStatics()._loadStarted && GetStatics()._loadCompleted; }

Routine SaveData::LoadAsync() {
    GetStatics()._loadStarted = true;
    SetLoadingProgress(0);

    const std::array<DataStorageItem, 3> items = DATA_STORAGES();
    float totalWeight = 0;
    for (const DataStorageItem& item : items) totalWeight += item.LoadWeight;

    // Load one file after the other, and add the weight of each file to the progress.
    float loadedWeight = 0;
    for (const DataStorageItem& item : items) {
        co_await LoadDataStorage(item.Storage);
        loadedWeight += item.LoadWeight;
        SetLoadingProgress(std::clamp(loadedWeight / totalWeight, 0.0f, 1.0f));
        co_await NextFrame();
    }

    // Run the callbacks that wait for the saved data.
    SetLoadingProgress(1);
    GetStatics()._loadCompleted = true;
    GetStatics()._onLoadedPromise.DispatchCallbacks(&CallbackPromise::CallAndLogErrors);
}

// Calls LoadAsync() or SaveAsync() of the storage, and waits until the worker thread is done.
static Routine RunAndWait(AJsonDataStorage& storage, bool (AJsonDataStorage::*loadOrSaveAsync)(SavedCallback)) {
    // The callback shares the flag: the worker thread may call it after this routine has been cancelled.
    const auto isDone = std::make_shared<std::atomic<bool>>(false);
    (storage.*loadOrSaveAsync)([isDone](ISavableObject&) { *isDone = true; });

    // Capture a plain pointer: g++ 12 would destroy a captured shared_ptr twice.
    const auto getIsDone = [flag = isDone.get()] { return flag->load(); };
    co_await Until(getIsDone);
}

Routine SaveData::LoadDataStorage(AJsonDataStorage& storage) {
    co_await RunAndWait(storage, &AJsonDataStorage::LoadAsync);
    if (storage.SaveFileExists()) co_return;

    // Create the missing file.
    co_await RunAndWait(storage, &AJsonDataStorage::SaveAsync);
}

void SaveData::DoWhenLoaded(Callback<void()> callback, Orvik::Utils::CallbackPriority priority) {
    GetStatics()._onLoadedPromise.OnFulfilled(std::move(callback), priority);
}

}  // namespace Kelmar::Data
