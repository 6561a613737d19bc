#include "framework/core/game/KelmarGameLoader.h"

#include "engine/core/Log.h"
#include "framework/view/screen/ScreenManager.h"

using namespace Engine;
using Orvik::View::Screen::ScreenManager;

namespace Kelmar {
namespace {

ScreenManager* FindScreenManager() { return Orvik::Core::AGame::Service<ScreenManager>(); }
Routine PreloadScreens() {
    ScreenManager* screens = FindScreenManager();
    if (screens && !screens->Preloaded()) co_await screens->LoadingRoutine();
}
void OpenScreen(const std::string& screenName) {
    if (ScreenManager* screens = FindScreenManager())
        screens->ChangeScreen(screenName);
    else
        Log::Error("The screen '" + screenName + "' cannot be opened, because no screen manager is registered");
}

}  // namespace

void KelmarGameLoader::Describe(TypeBuilder<KelmarGameLoader>& type) {
    type.Base<GameLoaderOrdered>().Field<&KelmarGameLoader::_InitialScreen>("_InitialScreen");
}
Routine KelmarGameLoader::OnLoadEnding() { return PreloadScreens(); }
void KelmarGameLoader::OnLoadCompleted() { OpenScreen(_InitialScreen); }

void GameLoadFinalization::Describe(TypeBuilder<GameLoadFinalization>& type) {
    type.Base<Component>().Field<&GameLoadFinalization::_InitialScreen>("_InitialScreen");
}
Routine GameLoadFinalization::LoadingRoutine() {
    co_await PreloadScreens();
    OpenScreen(_InitialScreen);
}
float GameLoadFinalization::GetLoadingProgress() const {
    const ScreenManager* screens = FindScreenManager();
    return screens ? screens->GetLoadingProgress() : 0;
}

}  // namespace Kelmar
