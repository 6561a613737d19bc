#pragma once
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving {

// Loads storages in the background, one after the other. If a storage has no file yet, a file with the default values is written. Then the
// callback is called, usually on the storage's worker thread. A storage that is busy or destroyed when its turn comes is skipped without
// calling the callback.
class LoadingUtility {
public:
    static void Load(AJsonDataStorage& storage, SavedCallback callbackOnFinished = {});
    static int NumProcessesRunning();  // 1 while storages are being loaded, otherwise 0
};

}  // namespace Orvik::Saving
