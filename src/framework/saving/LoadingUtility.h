#pragma once
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving {

// Loads storages one after the other, each on its own thread. One without a file is written with its defaults then. The callback comes
// on that thread; not for a storage that is busy or gone when its turn comes.
class LoadingUtility {
public:
    static void Load(AJsonDataStorage& storage, SavedCallback callbackOnFinished = {});
    static int NumProcessesRunning();  // 0 or 1
};

}  // namespace Orvik::Saving
