#include "diagnostics/debug/game/DebugSwitches.h"

#include "diagnostics/debug/PhysicsDebugging.h"
#include "engine/content/Content.h"
#include "engine/core/ProcessState.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "framework/core/AGame.h"
#include "framework/core/RichText.h"
#include "framework/view/screen/ScreenManager.h"

using namespace Engine;

namespace Kelmar::Testing {

namespace {

struct Switches {
    bool ShowsConsole = false, ShowsSections = false;
};
Switches& TheSwitches() {
    static constinit ProcessState<Switches> switches;
    return *switches;
}

void ShowSections() { Scenes::KeepAcrossScenes(*Instantiate(Content::Load<SceneObject>("Hud/CurrentSection"))); }

}  // namespace

bool DebugSwitches::TryTurnOn(std::string_view argument) {
    if (argument == "--casts")
        Physics::PhysicsDebugging::SetCastDrawingEnabled(true);
    else if (argument == "--console")
        TheSwitches().ShowsConsole = true;
    else if (argument == "--sections")
        TheSwitches().ShowsSections = true;
    else
        return false;
    return true;
}

// The names of the sections are drawn by the window camera. It exists as soon as the ScreenManager is registered.
void DebugSwitches::OnFirstWake() {
    if (TheSwitches().ShowsConsole) Orvik::Debug::SetDeveloperConsoleVisible(true);
    using Orvik::View::Screen::ScreenManager;
    if (TheSwitches().ShowsSections) Orvik::Core::AGame::WhenService<ScreenManager>().Then([](Ref<ScreenManager>) { ShowSections(); });
}

}  // namespace Kelmar::Testing
