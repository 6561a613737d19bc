#include "framework/saving/game/SaveDataLoader.h"

#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"

using namespace Engine;

namespace Kelmar::Data {

void SaveDataLoader::Describe(TypeBuilder<SaveDataLoader>& type) { type.Base<Component>(); }
Routine SaveDataLoader::LoadingRoutine() {
    co_await SaveData::LoadAsync();
    if (auto* game = Cast<KelmarGame>(Orvik::Core::AGame::Instance())) game->RecordAppOpen();
}
float SaveDataLoader::GetLoadingProgress() const { return SaveData::LoadingProgress(); }

}  // namespace Kelmar::Data
