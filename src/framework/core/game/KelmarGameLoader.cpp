#include "framework/core/game/KelmarGameLoader.h"

#include "engine/core/Log.h"
#include "framework/view/screen/ScreenManager.h"

using namespace Engine;
using Orvik::View::Screen::ScreenManager;

namespace Kelmar {
namespace {

ScreenManager* Screens() { return Orvik::Core::AGame::Service<ScreenManager>(); }
Routine PreloadScreens() {
    if (ScreenManager* screens = Screens(); screens && !screens->Preloaded()) co_await screens->LoadingRoutine();
}
void OpenScreen(const std::string& screen) {
    if (ScreenManager* screens = Screens())
        screens->ChangeScreen(screen);
    else
        Log::Error("No screen manager was loaded; the screen '" + screen + "' cannot open");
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
    const ScreenManager* screens = Screens();
    return screens ? screens->GetLoadingProgress() : 0;
}

}  // namespace Kelmar
