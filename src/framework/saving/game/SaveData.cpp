#include "framework/saving/game/SaveData.h"

#include <algorithm>

#include "BuildSettings.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/Application.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/items/model/ItemsDataSO.h"

using namespace Engine;
using Orvik::Saving::AJsonDataStorage;
using Orvik::Saving::ISavableObject;
using Orvik::Saving::Dirty::JsonDataStorageDirty;
using Orvik::Utils::CallbackPromise;

namespace Kelmar::Data {
namespace {

struct State {
    JsonDataStorageDirty<AppDataSO> _appDataDS{"appdata", BuildSettings::AppDataKeyPiece, false, "dat"};
    JsonDataStorageDirty<WorldProgressSO> _worldProgressDS{"worldProgress", BuildSettings::WorldProgressKeyPiece, false, "dat"};
    JsonDataStorageDirty<ItemsDataSO> _itemsDataDS{"itemsData", BuildSettings::ItemsKeyPiece, false, "dat"};
    bool _loadStarted = false, _loadCompleted = false;
    float LoadingProgress = 0;
    CallbackPromise _onLoadedPromise;
};
State& Shared() {
    static constinit ProcessState<State> state;
    return *state;
}

}  // namespace

SaveData::Storage& SaveData::AppDataDS() { return Shared()._appDataDS; }
SaveData::Storage& SaveData::WorldProgressDS() { return Shared()._worldProgressDS; }
SaveData::Storage& SaveData::ItemsDataDS() { return Shared()._itemsDataDS; }
std::array<SaveData::DataStorageItem, 3> SaveData::DATA_STORAGES() {
    return {{{AppDataDS(), 1}, {WorldProgressDS(), 1}, {ItemsDataDS(), 1}}};
}
AppDataSO& SaveData::AppData() { return Shared()._appDataDS.Data(); }
WorldProgressSO& SaveData::WorldProgress() { return Shared()._worldProgressDS.Data(); }
ItemsDataSO& SaveData::ItemsData() { return Shared()._itemsDataDS.Data(); }

float SaveData::LoadingProgress() { return Shared().LoadingProgress; }
void SaveData::SetLoadingProgress(float progress) { Shared().LoadingProgress = progress; }
bool SaveData::IsLoaded() { return Application::IsPlaying() && Shared()._loadStarted && Shared()._loadCompleted; }

Routine SaveData::LoadAsync() {
    Shared()._loadStarted = true;
    SetLoadingProgress(0);
    const std::array<DataStorageItem, 3> items = DATA_STORAGES();
    float total = 0, loaded = 0;
    for (const DataStorageItem& item : items) total += item.LoadWeight;
    for (const DataStorageItem& item : items) {
        co_await LoadDataStorage(item.Storage);
        loaded += item.LoadWeight;
        SetLoadingProgress(std::clamp(loaded / total, 0.0f, 1.0f));
        co_await NextFrame();
    }
    SetLoadingProgress(1);
    Shared()._loadCompleted = true;
    Shared()._onLoadedPromise.DispatchCallbacks(&CallbackPromise::CallAndLogErrors);
}

Routine SaveData::LoadDataStorage(AJsonDataStorage& storage) {
    const auto isDone = std::make_shared<std::atomic<bool>>(false);        // shared: the worker may set it after this routine was cancelled
    const auto hasEnded = [flag = isDone.get()] { return flag->load(); };  // g++ 12 would destroy a captured shared_ptr twice
    storage.LoadAsync([isDone](ISavableObject&) { *isDone = true; });
    co_await Until(hasEnded);
    if (storage.SaveFileExists()) co_return;
    *isDone = false;
    storage.SaveAsync([isDone](ISavableObject&) { *isDone = true; });
    co_await Until(hasEnded);
}

void SaveData::DoWhenLoaded(Callback<void()> callback, Orvik::Utils::CallbackPriority priority) {
    Shared()._onLoadedPromise.OnFulfilled(std::move(callback), priority);
}

}  // namespace Kelmar::Data
