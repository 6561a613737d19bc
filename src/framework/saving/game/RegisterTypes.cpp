#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/GlobalReferences.h"
#include "framework/saving/game/SaveDataLoader.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/RegisterGame.h"

namespace Kelmar {

void RegisterSaveDataTypes() {
    Engine::RegisterType<::Data::AppDataSO>();
    Engine::RegisterType<::Data::WorldProgressSO>();
    Engine::RegisterType<Data::SaveDataLoader>();
    Engine::RegisterType<Data::GlobalReferences>();
}

}  // namespace Kelmar
